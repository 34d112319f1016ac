import { makeObservable, observableRef } from 'mobx';
import type { SourceEntry, SourceFolder } from '../sources/source-driver';

/**
 * The entries that the user has ticked. Marks survive a change of folder; they hold the folder too,
 * because some sources tell entries apart by name alone.
 */
export class EntrySelection {
  /** A new set for each change: ten thousand observable marks would make "全选" wait. */
  marks: ReadonlySet<string> = new Set();

  constructor() {
    makeObservable(this, { marks: observableRef });
  }

  get count(): number {
    return this.marks.size;
  }

  has(folder: SourceFolder, entry: SourceEntry): boolean {
    return this.marks.has(markOf(folder, entry));
  }

  toggle(folder: SourceFolder, entry: SourceEntry): void {
    const marks = new Set(this.marks);
    const mark = markOf(folder, entry);
    if (!marks.delete(mark)) marks.add(mark);
    this.marks = marks;
  }

  addAll(folder: SourceFolder, entries: readonly SourceEntry[]): void {
    const marks = new Set(this.marks);
    for (const entry of entries) marks.add(markOf(folder, entry));
    this.marks = marks;
  }

  clear(): void {
    this.marks = new Set();
  }
}

function markOf(folder: SourceFolder, entry: SourceEntry): string {
  return JSON.stringify([folder.thirdPartId, entry.id]);
}
