import { isGarbled, readOldText } from '../base/old-text';

export interface SongNames {
  readonly title: string | null;
  readonly artist: string | null;
  readonly album: string | null;
}

/** What a song's tags were meant to say; null for what is no text. */
export function readSongNames({ title, artist, album }: SongNames): SongNames {
  const beside = [title, artist, album].join('\n');
  const read = (name: string | null) => {
    if (name === null) return null;
    // Some readers leave what follows the end of a text.
    const text = readOldText(name.replace(/\0.*$/s, ''), beside);
    return isGarbled(text) ? null : text;
  };
  return { title: read(title), artist: read(artist), album: read(album) };
}
