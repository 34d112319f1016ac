import { type ScraperMedia, scraperMedia } from '../backend/title-lookup';
import { groupBy } from '../base/group-by';
import { rest } from '../base/rest';
import type { ScraperMediaEntity } from '../database/library/scraper-media-entity';

const BATCH = 20;
/** Between two batches of one source, in milliseconds. */
const PAUSE = 500;

interface Helper {
  getUnkownList(): Promise<ScraperMediaEntity[]>;
  scrapeAndSaveMedia(
    items: readonly ScraperMedia[],
    scraperType: string,
    options?: { connectionId?: string | null; needSaveUnknown?: boolean },
  ): Promise<void>;
}
type Row = ScraperMediaEntity;

/**
 * Asks the backend again about the files that it did not know. They go by source and connection, so
 * that each row keeps its own. A batch that fails leaves its rows as they were. The signal ends it after
 * the current one.
 */
export async function rescanUnknownMedia(helper: Helper, signal?: AbortSignal): Promise<void> {
  const say = (text: string) => console.log(`rescanUnknownMedia: ${text}`);
  try {
    const rows = await helper.getUnkownList();
    if (rows.length === 0) return say('没有找到 unknown 类型的媒体');
    say(`找到 ${rows.length} 个 unknown 类型的媒体，开始重新刮削`);
    const groups = groupBy(rows, (row) => JSON.stringify([sourceType(row), row.connectionId]));
    say(`按 scraperType 分类完成，共 ${groups.size} 种类型`);
    for (const group of groups.values()) await rescanGroup(helper, group, say, signal);
    say('所有 unknown 类型的媒体重新刮削完成');
  } catch (error) {
    say(`重新刮削失败: ${error}`);
    throw error;
  }
}

/** The rows are of one source and one connection. */
async function rescanGroup(
  helper: Helper,
  rows: readonly Row[],
  say: (text: string) => void,
  signal?: AbortSignal,
) {
  const type = sourceType(rows[0]!);
  const { connectionId } = rows[0]!;
  const batches = Math.ceil(rows.length / BATCH);
  say(`开始处理 scraperType=${type}，共 ${rows.length} 个媒体`);
  for (let number = 1; number <= batches; number++) {
    if (number > 1) await rest(PAUSE, signal);
    if (signal?.aborted) return;
    const batch = rows.slice((number - 1) * BATCH, number * BATCH);
    const name = `scraperType=${type} 第 ${number} 批`;
    say(`正在刮削 ${name}，共 ${batches} 批，当前批次 ${batch.length} 个`);
    try {
      const options = { connectionId, needSaveUnknown: false };
      await helper.scrapeAndSaveMedia(batch.map(toScanItem), type, options);
      say(`${name}刮削完成`);
    } catch (error) {
      say(`${name}刮削失败: ${error}`);
    }
  }
  say(`scraperType=${type} 处理完成`);
}

function sourceType(row: Row): string {
  return row.scraperType ?? 'unknown';
}

function toScanItem({ thirdPartId, path, mediaType, connectionId }: Row) {
  return scraperMedia({ thirdPartId, path, mediaType, connectionId });
}
