/*
 * Turns the subtitle streams that lie outside the film into entries with a label, a format and an
 * address for the player. The format comes from the codec or, failing that, from the path, and it
 * also decides the ending of an address built here.
 */
import type { EmbyConnectionEntity } from '../../database/connections/emby-connection-entity';
import { serverFileAddress } from '../../media-servers/emby-playback-helper';
import { MediaServerCompat } from '../../media-servers/media-server-compat';
import type { PlaybackMediaSource, PlaybackMediaStream } from '../../media-servers/playback-info';

/**
 * File endings with the codecs they stand for, in lower case because formatOf lowers the codec
 * before comparing.
 */
const formats: Record<string, readonly string[]> = {
  ass: ['ass'],
  ssa: ['ssa'],
  vtt: ['webvtt', 'vtt'],
  sup: ['pgssub', 'pgs', 'hdmv_pgs_subtitle'],
  sub: ['dvdsub', 'dvd_subtitle', 'vobsub'],
  srt: ['subrip', 'srt', 'mov_text', 'text'],
};

/** Subtitles that lie beside the film; the player finds the others in it. */
export function serverSubtitles(
  source: PlaybackMediaSource,
  connection: EmbyConnectionEntity,
  itemId: string,
) {
  if (!connection.accessToken) return [];
  const { isJellyfin } = MediaServerCompat.fromConnection(connection);
  // Jellyfin refuses pictures of letters under any other name.
  const ending = (format: string) => (isJellyfin && format === 'sup' ? 'pgssub' : format);
  return source.MediaStreams.filter(isExternal).map((stream, index) => {
    const format = formatOf(stream);
    // The server's own address comes first; a blank one counts as none.
    const path = stream.DeliveryUrl.trim() || pathOf(stream, source, itemId, ending(format));
    const texts = [stream.Title, stream.DisplayTitle, stream.Language];
    // The number counts the external subtitles from 1 and is not the stream's Index.
    const label = texts.map((text) => text.trim()).find(Boolean) ?? `字幕${index + 1}`;
    // Dots in the label become spaces, so the only dot is the one before the ending.
    return {
      id: `${stream.Index}`,
      fileName: `${label.replaceAll('.', ' ')}.${format}`,
      format,
      language: stream.Language,
      path: stream.Path,
      url: serverFileAddress(path, connection),
    };
  });
}

function isExternal({ Type, IsExternal, DeliveryMethod }: PlaybackMediaStream): boolean {
  const isBeside = IsExternal || DeliveryMethod.toLowerCase() === 'external';
  return Type.toLowerCase() === 'subtitle' && isBeside;
}

function formatOf({ Codec, Path }: PlaybackMediaStream): string {
  const codec = Codec.toLowerCase();
  const known = Object.keys(formats).find((format) => formats[format]!.includes(codec));
  // "/a/film.zh.ASS" gives "ass"; a path without a dot is taken whole.
  const ending = Path.slice(Path.lastIndexOf('.') + 1).toLowerCase();
  return known ?? (ending in formats ? ending : 'srt');
}

function pathOf(
  { Index }: PlaybackMediaStream,
  { Id }: PlaybackMediaSource,
  itemId: string,
  ending: string,
): string {
  const [item, source] = [itemId, Id].map(encodeURIComponent);
  return `/videos/${item}/${source}/subtitles/${Index}/stream.${ending}`;
}
