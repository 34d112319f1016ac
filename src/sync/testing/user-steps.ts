import { giveWay } from '../../base/give-way';
import { Scope } from '../../base/scope';
import { createPlaylists, createVideoCollections } from '../../collections/kinds';
import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { FileExplorerState } from '../../explorer/file-explorer-state';
import { correctMatch } from '../../library/corrections/correct-match';
import { titleRow } from '../../library/corrections/corrected-row';
import { FavoriteCubit } from '../../library/favourites/favorite-cubit';
import { HistoryState } from '../../library/history/history-state';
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

/** Whoever holds a phone. */
export interface User {
  readonly phone: Phone;
  readonly shelves: Shelves;
  readonly wishes: LastWords;
  /** How many steps he has taken: with it names and positions are new ones. */
  readonly count: number;
  /** Closes the app and opens it again. */
  reopen(): Promise<void>;
}

/** What he wants of some things; the phone shows at once whether it was done. */
export type Wants = readonly (readonly [thing: string, value: unknown])[];

interface Step {
  /**
   * He opens the app first: a phone that looks for films without having heard of the latest removals
   * and corrections undoes them.
   */
  readonly opensFirst?: true;
  /** Left out on good days, see `Days`. */
  readonly isForBadDays?: true;
  /** All that he could do this to now. */
  choices(user: User): Promise<readonly string[]> | readonly string[];
  /** Through the page's own state. */
  take(user: User, choice: string): Promise<Wants>;
}

/** What the library page shows, in the order of the keys. */
async function films({ phone }: User): Promise<string[]> {
  const shown = await shownOn(phone);
  return (await phone.films()).filter((path) => shown.has(`kept ${path}`));
}

/** What a user does with his films, by its name in reports. */
export const steps: Readonly<Record<string, Step>> = {
  'taps the heart of': {
    choices: films,
    async take({ phone }, path) {
      const hearts = new FavoriteCubit(phone.repository);
      await hearts.checkFavoriteStatus(path);
      const wasFavorite = hearts.isFavorite(path);
      await hearts.toggleFavorite(path);
      return [[`heart ${path}`, !wasFavorite]];
    },
  },

  'taps the heart of the song': {
    choices: async ({ phone }) =>
      (await phone.repository.getAllScraperMusic(-1)).map(({ path }) => path).sort(),
    async take({ phone }, path) {
      const wasFavorite = await phone.repository.isMusicFavorite(path);
      await new MusicFavorites(phone.repository).toggle(path);
      return [[`heart ${path}`, !wasFavorite]];
    },
  },

  'watches a part of': {
    choices: films,
    async take({ phone, count }, path) {
      const row = (await phone.repository.getScraperMediaByPath(path))!;
      const place = { position: count * 1000, duration: 5_400_000 };
      await watchHistory(phone).saveHistory({ ...ScraperMediaEntity.toMap(row), ...place });
      return [[`position ${path}`, place.position]];
    },
  },

  'clears the history': {
    choices: async ({ phone }) =>
      (await phone.repository.countScraperMediaHistoryWithMedia()) > 0 ? [''] : [],
    async take({ phone, shelves }) {
      await new HistoryState(phone.repository, phone.session).clear();
      return [...shelves.titles.keys()].map((path) => [`position ${path}`, false]);
    },
  },

  imports: {
    opensFirst: true,
    choices: ({ shelves }) => [...shelves.entries],
    async take(user, key) {
      const shown = await shownOn(user.phone);
      const unknown = (await user.phone.films()).filter((path) => !shown.has(`kept ${path}`));
      for (const path of user.shelves.inside(key)) {
        if (shown.has(`kept ${path}`)) continue;
        // It is recognised anew, or stays unknown for now.
        for (const about of ['kept', 'title']) user.wishes.leaveOpen(`${about} ${path}`);
      }
      await inExplorer(user, key, { isScraper: true, isdelete: false });
      const wants = wantInside(user, key, true);
      return wants.filter(([thing]) => !unknown.some((path) => thing === `kept ${path}`));
    },
  },

  'asks again about unknown files': {
    choices: () => [''],
    async take({ phone }) {
      await phone.media.rescanUnknownMedia();
      return [];
    },
  },

  'removes in the explorer': {
    choices: ({ shelves }) => [...shelves.entries],
    async take(user, key) {
      await inExplorer(user, key, { isScraper: false, isdelete: true });
      return wantInside(user, key, false);
    },
  },

  'removes the title of': {
    choices: films,
    async take(user, path) {
      const { repository } = user.phone;
      const same = await withSameTitle(user, path);
      await repository.removeTitle((await repository.getScraperMediaByPath(path))!);
      return same.map((each) => [`kept ${each}`, false]);
    },
  },

  'corrects the title of': {
    choices: films,
    async take(user, path) {
      const { repository, backend: api } = user.phone;
      const row = (await repository.getScraperMediaByPath(path))!;
      const files = row.mediaType === 'tv' ? await withSameTitle(user, path) : [path];
      const name = `影片${user.count}`;
      const page = { page: 1, pageSize: 100 };
      const { data } = await api.searchByPage(page, { path: name, name, language: 'zh-CN' });
      const found = data.resultList?.[0]?.mediaInfo.results ?? [];
      const title = found.find(({ media_type }) => media_type === row.mediaType)!;
      await correctMatch(row, titleRow(row, title), { api, repository });
      // Who says what a film is wants it, even if he has removed it elsewhere.
      const there = files.filter((each) => user.shelves.entries.has(each));
      return there.flatMap((each) => [
        [`kept ${each}`, true],
        [`title ${each}`, name],
      ]);
    },
  },

  'renames the share': {
    choices: async ({ phone }) =>
      (await phone.repository.getAllSmbConnections()).map(({ id }) => id!),
    async take({ phone, count }, connectionId) {
      const scope = new Scope();
      const args = { isEdit: true, connectionId, contentType: 'video' } as const;
      const close = () => scope.close();
      const form = new AddShareState(smbForm, phone, { args, scope, close });
      while (form.fields.sharePath === '') await giveWay();
      const name = `NAS ${count}`;
      form.change({ name });
      await form.submit();
      return [[`name ${connectionId}`, name]];
    },
  },

  'opens the app': {
    choices: () => ['again', 'the next day'],
    async take({ phone, reopen }, when) {
      if (when !== 'again') letDayPass(phone);
      await reopen();
      return [];
    },
  },

  refreshes: {
    opensFirst: true,
    choices: () => [''],
    async take({ phone }) {
      await refresh(phone);
      return [];
    },
  },

  'puts a new film into': {
    isForBadDays: true,
    choices: ({ shelves }) => [...shelves.entries].filter((key) => /片$|库$/.test(key)),
    async take({ shelves, wishes, count }, folder) {
      // Figures would make episodes of them.
      const name = [...String(count)].map((figure) => '春夏秋冬风花雪月山水'[Number(figure)]);
      const key = `${folder}/${name.join('')}之歌 (2020).mkv`;
      await shelves.put(key);
      wishes.copy(`folder ${folder}`, `kept ${key}`);
      return [];
    },
  },

  'deletes the file of': {
    choices: ({ shelves }) => [...shelves.entries].filter((key) => shelves.titles.has(key)),
    async take({ shelves, wishes }, key) {
      await shelves.takeAway(key);
      wishes.say(0, `kept ${key}`, false);
      return [];
    },
  },
};

function wantInside({ shelves }: User, key: string, isKept: boolean): Wants {
  const kind = (entry: string) => (shelves.titles.has(entry) ? 'kept' : 'folder');
  return shelves.inside(key).map((entry) => [`${kind(entry)} ${entry}`, isKept]);
}

/** As the phone shows it. */
async function withSameTitle({ phone }: User, path: string): Promise<string[]> {
  const shown = await shownOn(phone);
  const title = shown.get(`title ${path}`);
  return (await phone.films()).filter((other) => shown.get(`title ${other}`) === title);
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
  const scope = new Scope();
  const args = { ...how, contentType: 'video' } as const;
  const context = { scope, close: () => {}, onBack: () => {} };
  const source = phone.sources.of(shelf.type);
  const explorer = new FileExplorerState(source, shelf.connectionId, args, services, context);
  await explorer.cubit.loadFiles();
  const entryOf = (wanted?: string) => explorer.entries.find(({ name }) => name === wanted)!;
  for (const name of names.slice(0, -1)) await explorer.cubit.enterDirectory(entryOf(name).id);
  explorer.toggle(entryOf(names.at(-1)));
  await explorer.confirm();
  scope.close();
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
  const kept = host.preferenceValues;
  for (const key of kept.keys()) if (key.startsWith('sync_last_time_')) kept.delete(key);
}
