/*
 * Turns picture addresses into drawings. A route reads the title, collection or name out of the
 * address, a subject is made of it where one is needed, and a drawing function returns SVG text
 * for the reply. Nothing is stored: the address and the catalogue data decide what is drawn.
 */
import { pictureReply } from '../../frame/picture';
import { Reply } from '../../frame/reply';
import type { StandinServer } from '../../frame/server';
import { catalogue } from '../titles/catalogue';
import { seasonName } from '../titles/records';
import type { Title } from '../titles/title';
import type { Titles } from '../titles/titles';
import { album, backdrop, banner, logo, portrait, poster, type Subject } from './drawings';

/**
 * Keyed by the page names that the recommendations put in their banner addresses; another name
 * gets a banner without words.
 */
const BANNERS: Record<string, string> = {
  guide: '新手必看 · 三步建好片库',
  festival: '经典老片放映周',
  welcome: '新用户福利',
};

const DAY = 86_400;

/** Draws every picture that the records name, as wide as its address says: "/t/p/w500/…". */
export function servePictures(server: StandinServer, titles: Titles): void {
  // The drawing may return undefined for something it does not know, which becomes a 404.
  const draw = (path: string, drawing: (params: Record<string, string>) => string | undefined) =>
    server.route('GET', `/t/p/:size/${path}`, ({ params }) => {
      const svg = drawing(params);
      if (!svg) return new Reply(404);
      // "w500" gives 500. A size such as "original" does not match, and the resulting NaN is
      // turned into undefined, so no width is asked for.
      const width = Number(/^w(\d+)$/.exec(params.size ?? '')?.[1]) || undefined;
      return pictureReply(svg, { width, isTransparent: path.endsWith('.png'), maxAge: DAY });
    });
  const ofTitle = (kind: string, drawing: (title: Title, part: string) => string) =>
    draw(`${kind}/:name.${kind === 'logo' ? 'png' : 'jpg'}`, ({ name = '' }) => {
      // "tv-2001-3" is the type "tv", the id 2001 and the part "3". Further hyphens belong to the
      // part and are put back by the join.
      const [type = '', id, ...part] = name.split('-');
      const title = titles.byId(type, Number(id));
      return title && drawing(title, part.join('-'));
    });

  ofTitle('poster', (title) => poster(subjectOf(title)));
  ofTitle('season', (title, season) =>
    poster({ ...subjectOf(title), line: seasonName(Number(season)) }),
  );
  ofTitle('backdrop', (title) => backdrop(subjectOf(title)));
  // The episode serves as the moment: it shifts the hue by up to 25 degrees either way and reseeds
  // the scene, so stills differ but stay near the title's colours.
  ofTitle('still', (title, episode) => backdrop(subjectOf(title), 640, 360, episode));
  ofTitle('logo', (title) => logo(subjectOf(title)));
  draw('collection/:id.jpg', ({ id }) => {
    const subject = collectionOf(Number(id));
    return subject && poster(subject);
  });
  draw('collection-backdrop/:id.jpg', ({ id }) => {
    const subject = collectionOf(Number(id));
    return subject && backdrop(subject);
  });
  // The face depends on the name alone; the id in the address is not used.
  draw('person/:id/:name.jpg', ({ name = '' }) => portrait(name));
  draw('avatar/:name.jpg', ({ name = '' }) => portrait(name));
  draw('artist/:name.jpg', ({ name = '' }) => portrait(name));
  draw('album/:name.jpg', ({ name = '' }) => album(name));
  draw('banner/:name.jpg', ({ name = '' }) => banner(name, BANNERS[name] ?? ''));
}

/**
 * The id seeds the palette, so poster, backdrop and logo must get it from here to match. The type
 * is part of it because a film and a series may share a number.
 */
function subjectOf({ type, id, genres, name, original, date, country }: Title): Subject {
  const line = original === name ? '' : original;
  return { id: `${type}-${id}`, genres, name, line, note: `${date.slice(0, 4)} · ${country}` };
}

/**
 * Gathers the collection from its films in the catalogue. The first one found lends its genres,
 * and so the scene; an id without films gives undefined.
 */
function collectionOf(id: number): Subject | undefined {
  const films = catalogue
    .map(({ title }) => title)
    .filter(({ collection }) => collection?.id === id);
  const [first] = films;
  return (
    first?.collection && {
      id: `collection-${id}`,
      genres: first.genres,
      name: first.collection.name,
      line: '',
      note: `共 ${films.length} 部`,
    }
  );
}
