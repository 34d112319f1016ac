/*
 * Plays what a user does on a phone by driving the states behind the pages, without drawing them.
 * The explorer and the share form are opened first and finished by the caller, who can note in
 * between what the user wants. Refreshing runs to its end in one call, while letting a day pass
 * only changes stored preferences.
 */
import { giveWay } from '../../base/give-way';
import { Scope } from '../../base/scope';
import { createPlaylists, createVideoCollections } from '../../collections/kinds';
import { FileExplorerState } from '../../explorer/file-explorer-state';
import { ScanControl } from '../../library/home/scan-control';
import { AddShareState } from '../../my-sources/add-share/add-share-state';
import { smbForm } from '../../my-sources/add-share/share-form';
import { ScraperTaskService } from '../../scanner/scraper-task-service';
import type { Phone } from './phones';
import type { Shelves } from './shelves';

const purposes = {
  import: { isScraper: true, isdelete: false, contentType: 'video' },
  'import music': { isScraper: true, isdelete: false, contentType: 'music' },
  remove: { isScraper: false, isdelete: true, contentType: 'video' },
} as const;

/** Walks down to an entry and ticks it; the answer confirms. */
export async function openExplorer(
  phone: Phone,
  shelves: Shelves,
  key: string,
  purpose: keyof typeof purposes,
): Promise<() => Promise<void>> {
  // The names lead from the top of the source down to the entry. For a, b, c the walk enters a and
  // b and ticks c; a single name is ticked without entering anything.
  const { shelf, names } = shelves.wayTo(key);
  const collections = {
    video: createVideoCollections(phone.backend),
    music: createPlaylists(phone.backend),
  };
  const services = { ...phone, library: phone.repository, collections, player: null as never };
  const scope = new Scope();
  const args = purposes[purpose];
  const context = { scope, close: () => {}, onBack: () => {} };
  const source = phone.sources.of(shelf.type);
  const explorer = new FileExplorerState(source, shelf.connectionId, args, services, context);
  await explorer.cubit.loadFiles();
  // Looks at the entries as they are at the moment of the call, so each directory must have loaded
  // before the next name is sought.
  const entryOf = (wanted?: string) => explorer.entries.find(({ name }) => name === wanted)!;
  for (const name of names.slice(0, -1)) await explorer.cubit.enterDirectory(entryOf(name).id);
  explorer.toggle(entryOf(names.at(-1)));
  // The scope has to last until confirming is over. It is closed after a failure too, which still
  // reaches the caller.
  return () => explorer.confirm().finally(() => scope.close());
}

/** Adds a share, or changes the one with this id. */
export async function openShareForm(phone: Phone, id: string | null): Promise<AddShareState> {
  const scope = new Scope();
  const args = { isEdit: id !== null, connectionId: id, contentType: 'video' } as const;
  const close = () => scope.close();
  const form = new AddShareState(smbForm, phone, { args, scope, close });
  // A known share is handed out only once its path is filled in; a new one comes back at once.
  while (id !== null && form.fields.sharePath === '') await giveWay();
  return form;
}

/** A tap on the icon of the home tab. */
export async function refresh(phone: Phone): Promise<void> {
  const { repository, scanner, sources, events, session } = phone;
  const tasks = new ScraperTaskService(repository, scanner, sources.find);
  const getAutoDetectMediaOnStartup = async () => false;
  const services = { tasks, syncAll: phone.refresh, getAutoDetectMediaOnStartup };
  await new ScanControl(services, () => {}, events, session).restartScraperTasks();
}

/** At the first start of a day the phone asks for everything. */
export function letDayPass({ host }: Phone): void {
  // Call it before the app is opened again.
  const kept = host.preferenceValues;
  for (const key of kept.keys()) if (key.startsWith('sync_last_time_')) kept.delete(key);
}
