/*
 * Wires the routes of one media server to its items, its user's marks and its answers. Items are
 * made once and found by the id that the kind's rules give them. Most routes go through forUser,
 * which checks the token, runs the handler and adapts the result; logging in, public information,
 * pictures and films use route directly. Playing reports and favourites change the marks in
 * UserItems, which later lists read again. Handlers end early by throwing a Reply, as itemOf does
 * for an unknown id.
 */
import { backdrop, portrait, poster } from '../backend/pictures/drawings';
import { pictureReply } from '../frame/picture';
import { Reply } from '../frame/reply';
import { type Call, StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { ItemAnswers } from './item-answers';
import { findItems, genresOf, latestOf, similarTo } from './item-lists';
import { makeItems, type ServedItem } from './served-items';
import { hexId, kindRules, type ServerKind, sloppy } from './server-kinds';
import { partsOf, type ServerUser, ServerUsers } from './server-users';
import { TICKS, UserItems } from './user-data';

/**
 * The user's name and password come along from ServerUser, and the whole object is handed to
 * ServerUsers as that user.
 */
interface MediaServerOptions extends ServerUser {
  readonly kind: ServerKind;
  readonly store: Store;
  /** In its largest library. */
  readonly films?: number;
}

/** An Emby, Jellyfin or Feiniu server with films and series, and one user. */
export function makeMediaServer(options: MediaServerOptions): StandinServer {
  const { kind, store, films = 250 } = options;
  const rules = kindRules[kind];
  const server = new StandinServer(() => rules.refusal(false));
  const users = new ServerUsers(store, kind, rules, options);
  const kept = new UserItems(store, kind);
  const answers = new ItemAnswers(rules, kept);
  const items = makeItems(films);
  // Keys are ids as clients send them, so the same item has another key on another kind of server.
  // People are not in here.
  const byId = new Map(items.map((item) => [rules.idOf(item.number), item]));
  begin(items, kept, store, kind);

  // Paths are written without the kind's root, which is put in front here.
  const route = (method: string, path: string, answer: (call: Call) => unknown) =>
    server.route(method, rules.root + path, answer);
  // For handlers that return plain data or nothing. They should throw a Reply and not return one,
  // because the sloppy rewriting would turn it into a plain object.
  const forUser = (method: string, path: string, answer: (call: Call) => unknown) =>
    route(method, path, (call) => {
      // This comes before the handler runs, so a call without a valid token changes nothing.
      if (!users.knows(call)) throw rules.refusal(false);
      const answered = answer(call);
      if (answered === undefined) return new Reply(204);
      // Sloppy kinds write true as 1 and a RunTimeTicks of 5 as "5". PlaybackInfo is left as it
      // is.
      return rules.isSloppy && !path.endsWith('PlaybackInfo') ? sloppy(answered) : answered;
    });
  const itemOf = ({ params }: Call, name = 'id'): ServedItem => {
    const item = byId.get(params[name] ?? '');
    if (!item) throw new Reply(404, 'Not found');
    return item;
  };
  // The total is given separately when only a part of the findings is sent, so that a client knows
  // how many more there are.
  const listed = (found: readonly ServedItem[], total = found.length) => ({
    Items: found.map((item) => answers.listed(item)),
    TotalRecordCount: total,
    StartIndex: 0,
  });

  // Answers 400 when the header lacks one of its four parts, before name and password are looked
  // at. Only DeviceId is used further; the others just have to be there.
  const logIn = (call: Call) => {
    const scheme = rules.authScheme;
    const { Client, Device, DeviceId, Version } = partsOf(call.headers.authorization, scheme);
    if (!Client || !Device || !DeviceId || !Version) return new Reply(400);
    const { Username, Pw } = call.json<Record<string, unknown>>();
    const token = users.logIn(Username, Pw, DeviceId);
    if (!token) return rules.refusal(true);
    return { User: { Name: options.username, Id: users.id }, AccessToken: token };
  };
  // This path lies outside the root, so it is registered on the server itself and not through
  // route. Status 307 makes the client repeat the POST with its body; with 302 many would send a
  // GET and lose the name and password.
  const relay = '/relay/Users/AuthenticateByName';
  route('POST', '/Users/AuthenticateByName', (call) =>
    rules.redirectsLogins ? Reply.redirect(relay, 307) : logIn(call),
  );
  server.route('POST', relay, logIn);
  // Open without a token, as clients ask before they log in. The Id is the same hash that listed
  // items carry as ServerId.
  route('GET', '/System/Info/Public', ({ address }) => ({
    LocalAddress: address,
    ServerName: kind === 'jellyfin' ? '客厅影院' : '书房影院',
    Version: rules.version,
    Id: hexId(rules.product),
  }));

  forUser('GET', '/Users/:user/Views', () =>
    listed(items.filter(({ type }) => type === 'CollectionFolder')),
  );
  // Anything with a position above 0 counts as begun, latest played first, and an item without a
  // time goes last. The total counts all of them, not just the page. Limit has to be given,
  // because a missing one becomes 0 and yields an empty page.
  forUser('GET', '/Users/:user/Items/Resume', ({ query }) => {
    const begun = items
      .filter((item) => kept.of(item).position > 0)
      .sort((one, other) => (kept.of(other).playedAt ?? 0) - (kept.of(one).playedAt ?? 0));
    return listed(begun.slice(0, Number(query.get('Limit'))), begun.length);
  });
  // This answer is a bare array, without Items and a total around it. An unknown ParentId gives an
  // empty one.
  forUser('GET', '/Users/:user/Items/Latest', ({ query }) =>
    latestOf(byId.get(query.get('ParentId') ?? ''), query).map((item) => answers.listed(item)),
  );
  /** A large library takes its time to be sorted, and is read page by page. */
  let last: { asked: string; found: readonly ServedItem[] } | null = null;
  forUser('GET', '/Users/:user/Items', ({ query }) => {
    // StartIndex is taken out before the query is turned into text, so all pages of one search
    // share the same key. A page with StartIndex=100 and Limit=50 then cuts entries 100 to 149
    // from the kept result.
    const start = Number(query.get('StartIndex'));
    query.delete('StartIndex');
    const asked = `${query}`;
    const parent = byId.get(query.get('ParentId') ?? '');
    // A start of 0 searches anew, so changed favourites show when a list is opened again but do
    // not shift its later pages. Only one search is remembered; another query in between makes the
    // next page search again. Without a known parent all items are searched.
    const found =
      start > 0 && last?.asked === asked
        ? last.found
        : findItems(parent?.children ?? items, query, {
            // On kinds with a root genreId gives a number, and the filter compares texts.
            genreId: (genre) => `${answers.genreId(genre)}`,
            isFavorite: (item) => kept.of(item).isFavorite,
          });
    last = { asked, found };
    return listed(found.slice(start, start + Number(query.get('Limit'))), found.length);
  });
  forUser('GET', '/Users/:user/Items/:id', (call) => answers.whole(itemOf(call)));
  forUser('GET', '/Shows/:id/Seasons', (call) => {
    const series = itemOf(call);
    if (series.type !== 'Series') throw new Reply(404);
    return listed(series.children);
  });
  // The season alone decides what is listed; the series id in the path is not looked at.
  forUser('GET', '/Shows/:id/Episodes', ({ query }) => {
    const season = byId.get(query.get('SeasonId') ?? '');
    if (season?.type !== 'Season') throw new Reply(404, 'No season exists with that id.');
    return listed(season.children);
  });
  forUser('GET', '/Items/:id/Similar', (call) => listed(similarTo(itemOf(call))));
  forUser('GET', '/Genres', ({ query }) => {
    const genres = genresOf(byId.get(query.get('ParentId') ?? ''));
    const Items = genres.map(({ id, name }) => ({
      Name: name,
      Id: answers.genreId(id),
      Type: 'Genre',
      ImageTags: {},
    }));
    return { Items, TotalRecordCount: Items.length };
  });

  // Builds the handler for either direction. An unknown id throws in itemOf before anything is
  // changed, and the answer reads the marks again after the change.
  const mark = (isFavorite: boolean) => (call: Call) => {
    kept.change(itemOf(call), { isFavorite });
    return answers.userData(itemOf(call));
  };
  forUser('POST', '/Users/:user/FavoriteItems/:id', mark(true));
  forUser('DELETE', '/Users/:user/FavoriteItems/:id', mark(false));
  if (kind !== 'jellyfin') forUser('POST', '/Users/:user/FavoriteItems/:id/Delete', mark(false));
  forUser('DELETE', '/Users/:user/PlayedItems/:id', (call) => {
    // Clearing the position as well takes the item out of the Resume list.
    kept.change(itemOf(call), { position: 0, isPlayed: false, playCount: 0, playedAt: null });
    return answers.userData(itemOf(call));
  });

  // The function stands below the return and is hoisted, but it uses route, forUser and itemOf, so
  // it can be called only after those constants are set.
  servePlaying();
  // Not through forUser, because some kinds show pictures to anybody. An id that is no item is
  // looked up among the people, and a name not met yet is drawn as a question mark.
  route('GET', '/Items/:id/Images/Primary', (call) => {
    if (rules.guardsFiles && !users.knows(call)) throw rules.refusal(false);
    const id = call.params.id ?? '';
    const item = byId.get(id);
    const svg = item ? pictureOf(item) : portrait(answers.people.get(id) ?? '?');
    return pictureReply(svg, { maxAge: 31_536_000 });
  });
  return server;

  function servePlaying(): void {
    forUser('POST', '/Items/:id/PlaybackInfo', (call) => {
      const item = itemOf(call);
      // Libraries, series and seasons have nothing to play, and say so with an error code in an
      // ordinary answer.
      if (item.files.length === 0) return { MediaSources: [], ErrorCode: 'NoCompatibleStream' };
      // New for each request and not kept anywhere; it goes into the answer and into the direct
      // addresses.
      const session = hexId(`${Math.random()}`);
      const MediaSources = answers.sources(item).map((source) => ({
        ...source,
        ...(kind !== 'jellyfin' && { DirectStreamUrl: directUrl(item, source, session) }),
      }));
      return { MediaSources, PlaySessionId: session };
    });

    forUser('POST', '/Sessions/Playing', (call) => {
      const item = reported(call);
      // Each start of playback counts once. The handler returns nothing, which forUser turns into
      // 204.
      kept.change(item, { playCount: kept.of(item).playCount + 1, playedAt: Date.now() });
    });
    // Progress and stop are handled alike: both hand the reported position on to UserItems.
    for (const path of ['/Sessions/Playing/Progress', '/Sessions/Playing/Stopped']) {
      forUser('POST', path, (call) => {
        const { PositionTicks } = call.json<{ PositionTicks?: number }>();
        kept.stopAt(reported(call), PositionTicks);
      });
    }

    const film = (call: Call) => {
      if (rules.guardsFiles && !users.knows(call)) throw rules.refusal(false);
      const item = itemOf(call);
      const source = call.query.get('MediaSourceId');
      // An unknown or missing source gives -1, which becomes 0, so the first file is sent. The
      // name at the end of the path does not matter.
      const index = item.files.findIndex((_, at) => answers.sourceId(item, at) === source);
      return Reply.file(item.files[Math.max(0, index)]!.real, call.headers);
    };
    // Takes the first file that has a subtitle, whatever source and index the path names. A token
    // is needed here on every kind, even where films go without, and a missing one is answered
    // with 404 like a missing subtitle.
    const subtitle = (call: Call) => {
      const file = itemOf(call).files.find((one) => one.subtitle);
      if (!file?.subtitle || !users.knows(call)) throw new Reply(404);
      return Reply.file(file.subtitle);
    };
    // Servers do not care about small and capital letters.
    for (const videos of ['/videos', '/Videos']) {
      route('GET', `${videos}/:id/:source/subtitles/:index/:name`, subtitle);
      route('GET', `${videos}/:id/:name`, film);
    }
  }

  // Playing reports name their item in the body. Passing it on as a path parameter lets itemOf do
  // the lookup and answer 404.
  function reported(call: Call): ServedItem {
    const { ItemId } = call.json<{ ItemId: string }>();
    return itemOf({ ...call, params: { id: ItemId } });
  }

  // The path leaves out the root under which the film route is registered. The first film of an
  // Emby gives /videos/60005/original.webm with MediaSourceId=mediasource_60005. The ending is
  // that of the first file for every source, while MediaSourceId picks the file.
  function directUrl(item: ServedItem, { Id }: Record<string, unknown>, session: string): string {
    const query = new URLSearchParams({ MediaSourceId: `${Id}`, PlaySessionId: session });
    return `/videos/${rules.idOf(item.number)}/original.${item.files[0]?.container}?${query}`;
  }
}

/** A few items were begun and some are loved before anybody comes. */
function begin(items: readonly ServedItem[], kept: UserItems, store: Store, kind: string): void {
  // Marks already in the store for this kind stay untouched, so a later start on the same store
  // does not reset them.
  if (store.count('server-item', kind) > 0) return;
  const films = items.filter(({ type }) => type === 'Movie');
  const episodes = items.filter(({ type }) => type === 'Episode');
  const hour = 3_600_000;
  // The four get positions at 25, 40, 55 and 70 percent and were played 1, 21, 41 and 61 hours
  // ago, so Resume lists them in this order. The hundred Classics are films too, so these indexes
  // exist even when the large library is small.
  for (const [index, item] of [films[4], episodes[2], films[7], episodes[40]].entries()) {
    const position = Math.round(item!.seconds * TICKS * (0.25 + index * 0.15));
    kept.change(item!, { position, playCount: 1, playedAt: Date.now() - (index * 20 + 1) * hour });
  }
  const series = items.filter(({ type }) => type === 'Series');
  for (const item of [films[2], films[5], films[11], series[0], series[3]]) {
    kept.change(item!, { isFavorite: true });
  }
}

function pictureOf(item: ServedItem): string {
  const { name, type } = item;
  // Libraries are drawn from their name alone, before item.title would invent a title for them.
  if (type === 'CollectionFolder') {
    return backdrop({ id: name, genres: [878, 18, 99, 9648], name, line: '', note: '' }, 640, 360);
  }
  // Seasons and episodes show their series, a season with the same poster and an episode as a wide
  // picture that also depends on its number. The original name is drawn only where it differs from
  // the shown one.
  const { id, genres, original, date } = (item.series ?? item).title;
  const titled = (item.series ?? item).name;
  const line = original === titled ? '' : original;
  const subject = { id: `${id}`, genres, name: titled, line, note: date.slice(0, 4) };
  return type === 'Episode' ? backdrop(subject, 640, 360, `${item.number}`) : poster(subject);
}
