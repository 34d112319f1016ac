import { readOldText } from '../../base/old-text';

/** Lyrics as they are shown: some servers send them as a JSON text, or from old files. */
export function normaliseLyrics(text: string | null): string {
  return readOldText(unquote(text?.trim() ?? ''))
    .replace(/\r\n?/g, '\n')
    .trim();
}

function unquote(text: string): string {
  if (!/^".*"$/s.test(text)) return text;
  try {
    const decoded: unknown = JSON.parse(text);
    return typeof decoded === 'string' ? decoded : text;
  } catch {
    return text;
  }
}

export function lyricsLines(lyrics: string): string[] {
  return lyrics
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
}
