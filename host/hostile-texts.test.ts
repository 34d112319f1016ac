/*
 * Runs readers of text over long, repetitive inputs and checks both how soon they finish and what
 * they answer. Each row holds a function and not a finished value, so the reading starts inside
 * the test, while the clock runs. A quick but wrong answer fails just as a slow one does.
 */
import { expect, test } from 'vitest';
import { errorText, maskSecrets } from '../src/base/mask-secrets';
import { readServerPlace } from '../src/base/server-place';
import { ScraperMusicEntity } from '../src/database/music/scraper-music-entity';
import { timedLyrics } from '../src/music/now-playing/timed-lyrics';
import { searchSongs } from '../src/music/search/song-search';
import { EpisodeSeasonParser } from '../src/recognition/episode-season-parser';
import { TvSeriesNamingUtils } from '../src/recognition/tv-series-naming-utils';
import { readSubtitle } from './player/subtitle-text';
import { readShareAddress } from './shares/share-address';

/** Texts on which a pattern without care looks at each sign again for each sign before it. */
const many = (text: string) => text.repeat(300_000 / text.length);

const subtitle = (text: string) =>
  readSubtitle(new TextEncoder().encode(text)).map((cue) => cue.text);
/**
 * The `end` line belongs to the same cue, so finding it in the result shows that reading got past
 * the marks before it.
 */
const srt = (words: string) => subtitle(`00:00:01,0 --> 00:00:02,0\n${words}\nend\n`);
const ass = (words: string) =>
  subtitle(`${many('\n')}Dialogue: 0,0:00:01.0,0:00:02.0,,,,,,,${words}`);

test.each<[text: string, read: () => unknown, result: unknown]>([
  ['a subtitle of marks without an end', () => srt(many('{')), [`${many('{')}\nend`]],
  ['a subtitle of tags without an end', () => srt(many('<i')), [`${many('<i')}\nend`]],
  ['a subtitle of blanks', () => srt(`a${many('\t')}b`), [`a${many('\t')}b\nend`]],
  ['a subtitle of empty lines', () => ass('words'), ['words']],
  ['a subtitle of damaged drawings', () => ass(`${many('{\\p')}}m 0 0`), ['m 0 0']],
  ['an error of addresses', () => errorText(many('http://p')).length, 503],
  ['an error of logins', () => errorText(`${many('://:/')}@\n${many('://:/')}`).length, 503],
  ['a log line of logins', () => maskSecrets(`${many('://:/')}\n`), `${many('://:/')}\n`],
  ['a value in a value in a value …', () => maskSecrets(deep()).length < 1000, true],
  ['lyrics of empty lines', () => timedLyrics(`${many('\n')}la`, 0), [{ text: 'la', time: 0 }]],
  ['a name of digits', () => EpisodeSeasonParser.extractEpisodeNumber(many('0')), 0],
  ['a name of numerals', () => TvSeriesNamingUtils.isTVSeriesEpisode(many('一'), () => {}), false],
  [
    'a folder of such names',
    () => TvSeriesNamingUtils.isTVSeriesNaming(many('一'), [many('0'), many('1')]),
    true,
  ],
  ['a search for anything', () => searchSongs([song], '%%b'), []],
  ['a server of blanks', () => readServerPlace(many(' ')), { host: '', port: null }],
  ['a share with logins', () => readShareAddress(`smb://;:${many('@[x')}@nas/a`).path, '/a'],
])('%s is read in no time', async (_, read, result) => {
  // The reading may block the thread, and then no time limit of the test runner could break it
  // off; so the time is taken here and compared afterwards.
  const begin = performance.now();
  const found = await read();
  // Without care it takes a minute.
  expect(performance.now() - begin).toBeLessThan(5000);
  expect(found).toEqual(result);
});

/**
 * May stand below the table, because the row that searches it reads it only when its test runs.
 */
const song = ScraperMusicEntity.create({ path: 'local://a', title: 'a'.repeat(5000) });

/**
 * Each round encodes the whole text again and puts it behind a new `a?=`: `x`, `a?=x`, `a?=a%3Fx`
 * with its `=` as `%3D`, and so on. Every percent sign inside grows to `%25` each time, so the
 * 100,000 signs are reached after a little over two hundred levels.
 */
function deep(): string {
  let text = 'x';
  while (text.length < 100_000) text = `a?=${encodeURIComponent(text)}`;
  return text;
}
