import type { EmbyItem } from '../../media-servers/emby-item';
import type { Chapter } from '../../media-servers/media-source';

/** Some servers mark intro and credits, others only have chapters with such names. */
const points = {
  introStart: {
    markers: ['introstart'],
    names: ['intro start', '片头', '片头开始'],
  },
  introEnd: { markers: ['introend'], names: ['intro end', '片头结束'] },
  creditsStart: {
    markers: ['credits', 'credit', 'creditsstart', 'outro'],
    names: ['credits', '片尾'],
  },
} as const;
export type ChapterPoint = keyof typeof points;

/** In microseconds, as the player counts them; 0 where there is none. */
export function findPoint(item: EmbyItem, point: ChapterPoint): number {
  const own = item.Chapters ?? [];
  const chapters = own.length > 0 ? own : (item.MediaSources?.[0]?.Chapters ?? []);
  const found = chapters.find((chapter) => isPoint(chapter, point));
  return Math.max(0, Math.round((found?.StartPositionTicks ?? 0) / 10));
}

/** What a marker says counts before a name. */
function isPoint({ MarkerType, Name }: Chapter, point: ChapterPoint): boolean {
  const { markers, names } = points[point] as {
    markers: readonly string[];
    names: readonly string[];
  };
  const marker = MarkerType?.toLowerCase() ?? '';
  if (markers.includes(marker)) return true;
  const isMarkedOtherwise = Object.values(points).some((other) =>
    (other.markers as readonly string[]).includes(marker),
  );
  return !isMarkedOtherwise && names.includes(Name?.toLowerCase() ?? '');
}
