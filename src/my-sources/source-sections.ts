import type { ConnectedSource, SourceKind } from '../sources/accounts/source-kind';
import { sourceKinds } from '../sources/accounts/source-kinds';

interface SourceSection {
  readonly title: string;
  readonly sources: readonly ConnectedSource[];
}

/** The phone and the drives share a heading; of the others each kind has its own. */
function headingOf({ family, heading, label }: SourceKind): string {
  if (family === 'phone') return '本地存储';
  return family === 'drive' ? '网盘存储' : (heading ?? label);
}

/** Only what has something in it. */
export function sourceSections(sources: readonly ConnectedSource[]): SourceSection[] {
  const titles = new Set(sourceKinds.map(headingOf));
  return [...titles]
    .map((title) => ({
      title,
      sources: sources.filter(({ kind }) => headingOf(kind) === title),
    }))
    .filter((section) => section.sources.length > 0);
}
