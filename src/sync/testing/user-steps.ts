import { giveWay } from '../../base/give-way';
import { Scope } from '../../base/scope';
import { createPlaylists, createVideoCollections } from '../../collections/kinds';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { FileExplorerState } from '../../explorer/file-explorer-state';
import { correctMatch } from '../../library/corrections/correct-match';
import { titleRow } from '../../library/corrections/corrected-row';
import { FavoriteCubit } from '../../library/favourites/favorite-cubit';
import { ScanControl } from '../../library/home/scan-control';
import { MusicFavorites } from '../../music/songs/music-favorites';
import { AddShareState } from '../../my-sources/add-share/add-share-state';
import { smbForm } from '../../my-sources/add-share/share-form';
import { watchHistory } from '../../player/watch-history';
import { ScraperTaskService } from '../../scanner/scraper-task-service';
import type { LastWords } from './last-words';
import type { Phone } from './phones';
import type { Shelves } from './shelves';
import { shownOn } from './shown-things';

/** Whoever holds a phone, and what is known of his wishes. */
export interface User {
  readonly phone: Phone;
  readonly shelves: Shelves;
  /** How many steps he has taken: each position and each name is a new one. */
  readonly count: number;
  /** He is heard to say something of a thing. */
  say(thing: string, value: unknown): void;
  readonly wishes: Pick<LastWords, 'leaveOpen'>;
  /** Closes the app and opens it again. */
  reopen(): Promise<void>;
}

interface Step {
  /** All that he could do this to now. */
  choices(user: User): Promise<readonly string[]> | readonly string[];
  /** Through the page's own state. */
  take(user: User, choice: string): Promise<void>;
}

const OTHER_TITLES = ['大都会', '谜中谜', '铁扇公主'];

/** What a user does with his films, by its name in reports. */
export const steps: Readonly<Record<string, Step>> = {
  'taps the heart of': {
    choices: ({ phone }) => phone.films(),
    async take({ phone, say }, path) {
      const hearts = new FavoriteCubit(phone.repository);
      await hearts.checkFavoriteStatus(path);
      say(`heart ${path}`, !hearts.isFavorite(path));
      await hearts.toggleFavorite(path);
    },
  },

  'taps the heart of the song': {
    choices: async ({ phone }) =>
      (await phone.repository.getAllScraperMusic(-1)).map(({ path }) => path).sort(),
    async take({ phone, say }, path) {
      say(`heart ${path}`, await new MusicFavorites(phone.repository).toggle(path));
    },
  },

  'watches a part of': {
    choices: ({ phone }) => phone.films(),
    async take({ phone, say, count }, path) {
      const row = (await phone.repository.getScraperMediaByPath(path))!;
      const position = count * 1000;
      const played = { ...ScraperMediaEntity.toMap(row), position, duration: 5_400_000 };
      await watchHistory(phone).saveHistory(played);
      say(`position ${path}`, position);
    },
  },

  imports: {
    choices: ({ shelves }) => [...shelves.entries],
    async take(user, key) {
      const known = new Set(await user.phone.films());
      await inExplorer(user, key, { isScraper: true, isdelete: false });
      for (const inside of user.shelves.inside(key)) {
        user.say(`kept ${inside}`, true);
        // What this phone has not seen yet is recognised anew.
        if (!known.has(inside)) user.wishes.leaveOpen(`title ${inside}`);
      }
    },
  },

  'removes in the explorer': {
    choices: ({ shelves }) => [...shelves.entries],
    async take(user, key) {
      await inExplorer(user, key, { isScraper: false, isdelete: true });
      for (const inside of user.shelves.inside(key)) drop(user, inside);
    },
  },

  'removes the title of': {
    choices: ({ phone }) => phone.films(),
    async take(user, path) {
      const { repository } = user.phone;
      const shown = await shownOn(user.phone);
      const isSame = (other: string) => shown.get(`title ${other}`) === shown.get(`title ${path}`);
      for (const other of (await user.phone.films()).filter(isSame)) drop(user, other);
      await repository.removeTitle((await repository.getScraperMediaByPath(path))!);
    },
  },

  'corrects the title of': {
    choices: ({ phone }) => phone.films(),
    async take({ phone, say, count }, path) {
      const { repository, backend: api } = phone;
      const row = (await repository.getScraperMediaByPath(path))!;
      const name = OTHER_TITLES[count % OTHER_TITLES.length]!;
      const page = { page: 1, pageSize: 100 };
      const { data } = await api.searchByPage(page, { path: name, name, language: 'zh-CN' });
      const found = data.resultList![0]!.mediaInfo.results![0]!;
      await correctMatch(row, titleRow(row, found), { api, repository });
      say(`title ${path}`, name);
      say(`kept ${path}`, true);
    },
  },

  'renames the share': {
    choices: ({ shelves }) => shelves.shelves.flatMap(({ connectionId }) => connectionId || []),
    async take({ phone, say, count }, connectionId) {
      const page = new Scope();
      const args = { isEdit: true, connectionId, contentType: 'video' } as const;
      const form = new AddShareState(smbForm, phone, {
        args,
        scope: page,
        close: () => page.close(),
      });
      while (form.fields.sharePath === '') await giveWay();
      const name = `NAS ${count}`;
      form.change({ name });
      await form.submit();
      say(`name ${connectionId}`, name);
    },
  },

  opens: {
    choices: () => ['the app', 'the app on the next day'],
    async take({ phone, reopen }, choice) {
      if (choice.endsWith('day')) letDayPass(phone);
      await reopen();
    },
  },

  refreshes: {
    choices: () => ['all sources'],
    async take({ phone }) {
      const { repository, scanner, sources, events, session } = phone;
      const tasks = new ScraperTaskService(repository, scanner, sources.find);
      const services = {
        tasks,
        syncAll: phone.refresh,
        getAutoDetectMediaOnStartup: async () => false,
      };
      await new ScanControl(services, () => {}, events, session).restartScraperTasks();
    },
  },
};

/** What is said of a film goes with it; whether it is there again when the film is, is left open. */
function drop({ say, wishes }: User, key: string): void {
  say(`kept ${key}`, false);
  for (const about of ['heart', 'position', 'title']) wishes.leaveOpen(`${about} ${key}`);
}

/** Walks down to an entry, ticks it and confirms. */
async function inExplorer(
  { phone, shelves }: User,
  key: string,
  how: { isScraper: boolean; isdelete: boolean },
): Promise<void> {
  const { shelf, names } = shelves.wayTo(key);
  const collections = {
    video: createVideoCollections(phone.backend),
    music: createPlaylists(phone.backend),
  };
  const services = { ...phone, library: phone.repository, collections, player: null as never };
  const page = new Scope();
  const args = { ...how, contentType: 'video' } as const;
  const context = { scope: page, close: () => {}, onBack: () => {} };
  const source = phone.sources.of(shelf.type);
  const explorer = new FileExplorerState(source, shelf.connectionId, args, services, context);
  await explorer.cubit.loadFiles();
  for (const name of names.slice(0, -1)) {
    await explorer.cubit.enterDirectory(explorer.entries.find((entry) => entry.name === name)!.id);
  }
  explorer.toggle(explorer.entries.find(({ name }) => name === names.at(-1))!);
  await explorer.confirm();
  page.close();
}

/** At the first start of a day the phone asks for everything. */
export function letDayPass({ host }: Phone): void {
  const kept = host.preferenceValues;
  for (const key of kept.keys()) if (key.startsWith('sync_last_time_')) kept.delete(key);
}
