/*
 * Turns the fields of a server item into the short texts of its detail page. The functions are
 * pure and independent of each other: each takes an item or a part of it, tolerates missing fields
 * and falls back to a placeholder, an empty text or null. Lengths and positions arrive as ticks
 * and go through `millisecondsOf` before they are written.
 */
import { formatDuration } from '../../base/duration-text';
import type { EmbyItem, Person } from '../../media-servers/emby-item';
import type { MediaSource } from '../../media-servers/media-source';
import { millisecondsOf } from '../../media-servers/ticks';

/** What the page of a server's item writes about it. */

export function getRating({ CommunityRating, OfficialRating }: EmbyItem): string {
  // A rating of 0 counts as none and gives way to the official one; 7.44 is written "7.4".
  if (CommunityRating && CommunityRating > 0) return CommunityRating.toFixed(1);
  return OfficialRating || '--';
}

export function getDateStr({ PremiereDate }: EmbyItem): string {
  // Cuts the day out of the ISO text instead of parsing it, so the viewer's time zone can't shift
  // the date.
  return PremiereDate ? `${PremiereDate.slice(0, 10)} 上映` : '上映时间：未知';
}

/** Empty when it is not known, or shorter than half a minute. */
export function formatRuntime(item: EmbyItem): string {
  // Only a missing length falls through to the first file; a length of 0 is kept and ends as an
  // empty text.
  const ticks = item.RunTimeTicks ?? item.MediaSources?.[0]?.RunTimeTicks ?? 0;
  // Rounded before it is split, so the rest never reads 60: 119.6 minutes become 120 and then
  // "2小时".
  const minutes = Math.round(millisecondsOf(ticks) / 60_000);
  if (minutes <= 0) return '';
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  if (hours === 0) return `${minutes}分钟`;
  return rest === 0 ? `${hours}小时` : `${hours}小时${rest}分钟`;
}

/** What its first file is made of: "HEVC · 3840x2160 · EAC3 · MKV". */
export function formatMediaSpec({ MediaSources }: EmbyItem): string {
  const source = MediaSources?.[0];
  if (!source) return '';
  const streamOf = (type: string) =>
    source.MediaStreams?.find((stream) => stream.Type?.toLowerCase() === type);
  const video = streamOf('video');
  const size = video?.Width && video.Height ? `${video.Width}x${video.Height}` : '';
  // A container may be a list such as "mov,mp4"; its first entry stands for it.
  const container = source.Container?.split(',')[0];
  return [
    video?.Codec?.toUpperCase(),
    size,
    streamOf('audio')?.Codec?.toUpperCase(),
    container?.toUpperCase(),
  ]
    .filter(Boolean)
    .join(' · ');
}

/** Where playing goes on; null when it begins. */
export function getProgressText(item: EmbyItem): string | null {
  // An episode with a season shows only its numbers: "第2季 第5集". Without a season, or in season 0,
  // the time is added; anything else, or an episode without a number, shows the time alone.
  const ticks = item.UserData?.PlaybackPositionTicks ?? 0;
  if (ticks < 1) return null;
  const { Type, ParentIndexNumber: season, IndexNumber: episode } = item;
  const time = formatDuration(millisecondsOf(ticks));
  if (Type !== 'Episode' || !episode || episode < 1) return `已观看至：${time}`;
  return season && season >= 1
    ? `已观看至：第${season}季 第${episode}集`
    : `已观看至：第${episode}集 ${time}`;
}

/** "05:40" or "01:02:03". */
export function formatRuntimeHHSS(ticks: number | null): string {
  const milliseconds = millisecondsOf(ticks);
  if (milliseconds < 30_000) return '';
  const text = formatDuration(milliseconds);
  // Pads a single leading digit, so "1:02:03" becomes "01:02:03" and longer hours stay untouched.
  return /^\d:/.test(text) ? `0${text}` : text;
}

export function isWatched(share: number, { UserData }: EmbyItem): boolean {
  // A played item with a saved position is being watched again and doesn't count as watched until
  // its share reaches 0.95.
  return share >= 0.95 || (UserData?.Played === true && !UserData.PlaybackPositionTicks);
}

/** Who directs comes first. */
export function getPeople({ People }: EmbyItem): Person[] {
  const people = People ?? [];
  const isDirector = ({ Type }: Person) => Type === 'Director';
  // Two filters keep the server's order within each group and leave the item's own list unchanged.
  return [...people.filter(isDirector), ...people.filter((person) => !isDirector(person))];
}

export function getRole({ Role, Type }: Person): string {
  if (Role) return `饰演：${Role}`;
  return Type === 'Director' ? '导演' : '演员';
}

export function getVersionName(source: MediaSource | undefined, index: number): string {
  const { Name, Path, Container, Size } = source ?? {};
  if (Name) return Name;
  // Splits at both kinds of slash, since the path follows the server's system, not the viewer's.
  if (Path) return Path.split(/[/\\]/).at(-1)!;
  // Without a size the container isn't used either; the number, counted from 1, stands in.
  if (!Size || Size <= 0) return `版本${index + 1}`;
  const size = `${(Size / 2 ** 30).toFixed(2)} GB`;
  return Container ? `${Container} (${size})` : size;
}

export function getSeasonName({ SeasonName, Name }: EmbyItem, number: number): string {
  // The item's own name is used for season 0 only; other seasons without a `SeasonName` are
  // numbered.
  return SeasonName || (number === 0 && Name) || `第${number}季`;
}

/** The title of a card among the related ones; `series` is that of the shown episode. */
export function getDisplayTitle(item: EmbyItem, series: string | null): string {
  const { Name, Type, IndexNumber, IndexNumberEnd, ParentIndexNumber } = item;
  const two = (number: number) => `${number}`.padStart(2, '0');
  switch (Type?.toLowerCase()) {
    case 'season': {
      // With `Name` "S" and 8 children the card reads "S · 8集"; a count of 0 is left out.
      const count = item.ChildCount ?? item.RecursiveItemCount ?? 0;
      const name = Name || `第${two(IndexNumber ?? ParentIndexNumber ?? 1)}季`;
      return count >= 1 ? `${name} · ${count}集` : name;
    }
    case 'episode': {
      const prefix = series ? `${series} ` : '';
      const number = IndexNumber ?? IndexNumberEnd ?? 0;
      // Without a usable number an existing name stands alone, without the series before it.
      // Otherwise the series leads: "雾港 第03集".
      if (number < 1) return Name || `${prefix}第01集`;
      return prefix + (Name || `第${two(number)}集`);
    }
    default:
      return Name ?? '';
  }
}
