import { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { correctMatch } from '../../library/corrections/correct-match';
import { titleRow } from '../../library/corrections/corrected-row';
import { FavoriteCubit } from '../../library/favourites/favorite-cubit';
import { HistoryState } from '../../library/history/history-state';
import { MusicFavorites } from '../../music/songs/music-favorites';
import { watchHistory } from '../../player/watch-history';
import type { LastWords } from './last-words';
import type { Phone } from './phones';
import type { Shelves } from './shelves';
import { shownOn } from './shown-things';
import { letDayPass, openExplorer, openShareForm, refresh } from './user-pages';

/** Of a folder: he has not chosen it yet. */
export const NEVER = 'never';

/** Whoever holds a phone. */
export interface User {
  readonly phone: Phone;
  readonly shelves: Shelves;
  readonly wishes: LastWords;
  /** How many steps he has taken: with it names and positions are new ones. */
  readonly count: number;
  /** Says beforehand what he wants; the phone shows afterwards whether it was done. */
  want(...wants: readonly Want[]): void;
  /** Closes the app and opens it again. */
  reopen(): Promise<void>;
}

export type Want = readonly [thing: string, value: unknown];

interface Step {
  /** Left out on good days, see `Days`. */
  readonly isForBadDays?: true;
  /** Somebody else does it, at the source itself. */
  readonly isElsewhere?: true;
  /** The server does it, also to what this phone does not show; what waits here stays if it seems to fail. */
  readonly isOfAllPhones?: true;
  /** All that he could do this to now. */
  choices(user: User): Promise<readonly string[]> | readonly string[];
  /** Through the page's own state. */
  take(user: User, choice: string): Promise<void>;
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
    async take(user, path) {
      const hearts = new FavoriteCubit(user.phone.repository);
      await hearts.checkFavoriteStatus(path);
      if (hearts.isFavorite(path)) {
        // A title loses its heart with all of its files.
        const shown = await shownOn(user.phone);
        const liked = (await withSameTitle(user, path)).filter((each) =>
          shown.has(`heart ${each}`),
        );
        for (const each of liked) user.want([`heart ${each}`, false]);
      } else user.want([`heart ${path}`, true]);
      await hearts.toggleFavorite(path);
    },
  },

  'taps the heart of the song': {
    choices: async ({ phone }) =>
      (await phone.repository.getAllScraperMusic(-1)).map(({ path }) => path).sort(),
    async take({ phone, want }, path) {
      want([`song ${path}`, !(await phone.repository.isMusicFavorite(path))]);
      await new MusicFavorites(phone.repository).toggle(path);
    },
  },

  'watches a part of': {
    choices: films,
    async take({ phone, want, count }, path) {
      const row = (await phone.repository.getScraperMediaByPath(path))!;
      const place = { position: count * 1000, duration: 5_400_000 };
      want([`position ${path}`, place.position]);
      await watchHistory(phone).saveHistory({ ...ScraperMediaEntity.toMap(row), ...place });
    },
  },

  'clears the history': {
    isOfAllPhones: true,
    choices: async ({ phone }) =>
      (await phone.repository.countScraperMediaHistoryWithMedia()) > 0 ? ['all of it'] : [],
    async take({ phone, want, shelves }) {
      want(...[...shelves.titles.keys()].map((path) => [`position ${path}`, false] as const));
      await new HistoryState(phone.repository, phone.session).clear();
    },
  },

  imports: {
    choices: ({ shelves }) => [...shelves.entries],
    async take(user, key) {
      const shown = await shownOn(user.phone);
      const unknown = (await user.phone.films()).filter((path) => !shown.has(`kept ${path}`));
      for (const path of user.shelves.inside(key)) {
        if (shown.has(`kept ${path}`)) continue;
        // It is recognised anew, or stays unknown for now.
        for (const about of ['kept', 'title']) user.wishes.leaveOpen(`${about} ${path}`);
      }
      // Other phones then look through the folder again, and find what was removed with it.
      for (const folder of user.shelves.around(key)) {
        const words = user.wishes.expected(`folder ${folder}`);
        if (words && !words.includes(false)) continue;
        for (const path of user.shelves.titlesIn(folder)) {
          if (lastWord(user, path) !== true) user.wishes.leaveOpen(`kept ${path}`);
        }
      }
      const confirm = await openExplorer(user.phone, user.shelves, key, 'import');
      wantInside(user, key, true, (path) => !unknown.includes(path));
      await confirm();
    },
  },

  'asks again about unknown files': {
    choices: () => ['all of them'],
    async take({ phone }) {
      await phone.news.hearAll();
      await phone.media.rescanUnknownMedia();
    },
  },

  'removes in the explorer': {
    choices: ({ shelves }) => [...shelves.entries],
    async take(user, key) {
      const confirm = await openExplorer(user.phone, user.shelves, key, 'remove');
      wantInside(user, key, false);
      await confirm();
    },
  },

  'removes the title of': {
    choices: films,
    async take(user, path) {
      const { repository } = user.phone;
      for (const each of await withSameTitle(user, path)) user.want([`kept ${each}`, false]);
      await repository.removeTitle((await repository.getScraperMediaByPath(path))!);
    },
  },

  'corrects the title of': {
    choices: films,
    async take(user, path) {
      const { repository, backend } = user.phone;
      const row = (await repository.getScraperMediaByPath(path))!;
      const files = row.mediaType === 'tv' ? await withSameTitle(user, path) : [path];
      const name = `影片${user.count}`;
      const page = { page: 1, pageSize: 100 };
      const { data } = await backend.searchByPage(page, { path: name, name, language: 'zh-CN' });
      const found = data.resultList?.[0]?.mediaInfo.results ?? [];
      const title = found.find(({ media_type }) => media_type === row.mediaType)!;
      const services = { repository, news: user.phone.news };
      for (const each of files) user.want([`title ${each}`, name]);
      await correctMatch(row, titleRow(row, title), services).catch(async (error) => {
        if (await repository.getScraperMediaByPath(path)) throw error;
      });
    },
  },

  'renames the share': {
    choices: async ({ phone }) =>
      (await phone.repository.getAllSmbConnections()).map(({ id }) => id!),
    async take({ phone, want, count }, connectionId) {
      const form = await openShareForm(phone, connectionId);
      const name = `NAS ${count}`;
      form.change({ name });
      want([`name ${connectionId}`, name]);
      await form.submit();
    },
  },

  'opens the app': {
    choices: () => ['again', 'on the next day'],
    async take({ phone, reopen }, when) {
      if (when !== 'again') letDayPass(phone);
      await reopen();
    },
  },

  refreshes: {
    choices: () => ['all sources'],
    async take({ phone }) {
      await refresh(phone);
    },
  },

  'puts a new film into': {
    isElsewhere: true,
    isForBadDays: true,
    choices: ({ shelves }) => [...shelves.entries].filter((key) => /片$|库$/.test(key)),
    async take(user, folder) {
      // Figures would make episodes of them.
      const name = [...String(user.count)].map((figure) => '春夏秋冬风花雪月山水'[Number(figure)]);
      const key = `${folder}/${name.join('')}之歌 (2020).mkv`;
      const word = lastWord(user, folder);
      // Phones on which the folder was removed know by its films that it was chosen again.
      const isKnown = user.shelves.titlesIn(folder).some((path) => lastWord(user, path) === true);
      await user.shelves.put(key);
      const isOpen = word === null || (word === true && !isKnown);
      if (!isOpen) user.wishes.say(0, `kept ${key}`, word === true);
    },
  },

  'deletes the file of': {
    isElsewhere: true,
    choices: ({ shelves }) => [...shelves.entries].filter((key) => shelves.titles.has(key)),
    async take({ shelves, wishes }, key) {
      await shelves.takeAway(key);
      wishes.say(0, `kept ${key}`, false);
    },
  },
};

/** Whether he wants a title or a folder in the library, or NEVER said so; null: that is open. */
function lastWord({ shelves, wishes }: User, entry: string): unknown {
  const values = wishes.expected(`${shelves.titles.has(entry) ? 'kept' : 'folder'} ${entry}`);
  return values?.length === 1 ? values[0] : null;
}

function wantInside(
  { shelves, want }: User,
  key: string,
  isKept: boolean,
  isConcerned = (_: string) => true,
): void {
  for (const entry of shelves.inside(key).filter(isConcerned)) {
    want([`${shelves.titles.has(entry) ? 'kept' : 'folder'} ${entry}`, isKept]);
  }
}

/** As the phone shows it. */
async function withSameTitle({ phone }: User, path: string): Promise<string[]> {
  const shown = await shownOn(phone);
  const title = shown.get(`title ${path}`);
  return (await phone.films()).filter((other) => shown.get(`title ${other}`) === title);
}
