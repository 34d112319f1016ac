import { type ICommonTagsResult, parseBlob } from 'music-metadata';
import type { ZelMusicDetailInfo } from '../../src/player/media-probe';
import type { SongNames } from '../../src/recognition/song-names';
import { readMediaText } from './media-info';
import type { MediaSource } from './media-source';

/** The tags of a song, its length in milliseconds, and a report for people to read. */
export async function probeMusic(source: MediaSource): Promise<ZelMusicDetailInfo> {
  const { common, format, native } = await parseBlob(asBlob(source), { skipCovers: true }).catch(
    () => ({
      common: {} as Partial<ICommonTagsResult>,
      format: { duration: undefined },
      native: {},
    }),
  );
  const report = await readMediaText(source);
  // The parser reads the texts of AIFF itself as ASCII, and only what is left of them.
  const isAscii = Object.keys(native).join() === 'AIFF';
  const tags = isAscii ? namesIn(report) : namesOf(common);
  return {
    ...tags,
    duration: format.duration ? Math.round(format.duration * 1000) : null,
    rawInform: mendReport(report, tags),
  };
}

function namesOf({ title, artist, albumartist, album }: Partial<ICommonTagsResult>): SongNames {
  return { title: title ?? null, artist: artist ?? albumartist ?? null, album: album ?? null };
}

function namesIn(report: string): SongNames {
  const read = (key: string) => {
    const line = report.split('\n').find((one) => one.startsWith(`${key} `));
    return line?.replace(/^.*? : /, '') ?? null;
  };
  return { title: read('Title'), artist: read('Performer'), album: read('Album') };
}

/**
 * The report's own reader spoils tags in UTF-16, the usual form of Chinese ones, and repeats a value
 * for each piece in which the file was read.
 */
function mendReport(report: string, tags: Record<'title' | 'artist' | 'album', string | null>) {
  const names: Record<string, string | null> = {
    Title: tags.title,
    'Track name': tags.title,
    Performer: tags.artist,
    Album: tags.album,
  };
  const [general = '', ...streams] = report.split(/\n\s*\n/);
  const mended = changeValues(general, (value, key) => names[key] ?? value);
  return changeValues([mended, ...streams].join('\n\n'), withoutRepetition);
}

function changeValues(report: string, change: (value: string, key: string) => string): string {
  const lines = report.split('\n').map((line) => {
    const start = line.indexOf(' : ') + 3;
    if (start < 3) return line;
    return line.slice(0, start) + change(line.slice(start), line.slice(0, start - 3).trimEnd());
  });
  return lines.join('\n');
}

function withoutRepetition(value: string): string {
  const parts = value.split(' / ');
  for (let count = 1; count <= parts.length / 2; count++) {
    const isRepeated = parts.length % count === 0;
    if (isRepeated && parts.every((part, index) => part === parts[index % count])) {
      return parts.slice(0, count).join(' / ');
    }
  }
  return value;
}

/** The parser asks for small slices and nothing else. */
function asBlob(source: MediaSource): Blob {
  const slice = (start: number, end: number) => ({
    arrayBuffer: async () => {
      const bytes = await source.read(end - start, start);
      return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.length);
    },
  });
  return { size: source.size, type: '', slice } as unknown as Blob;
}
