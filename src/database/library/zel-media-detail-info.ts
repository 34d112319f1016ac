/*
 * Describes the shape of a probe answer once and gets both a runtime reader and a static type from
 * it, so the two cannot drift apart. Sizes, rates and depths stay texts here; a caller must
 * convert them before calculating.
 */
import { list, optional, type RecordOf, record, text } from '../../base/json-readers';

/** What the host's probe tells of a video; it writes numbers as texts. */
export const ZelMediaDetailInfo = record({
  general: optional(record({ format: text, bitRate: text })),
  videos: list(
    record({
      format: text,
      width: text,
      height: text,
      bitRate: text,
      frameRate: text,
      formatString: text,
      formatText: text,
      codecId: text,
      displayAspectRatio: text,
      colorSpace: text,
      chromaSubsampling: text,
      bitDepth: text,
    }),
  ),
  audios: list(
    record({
      format: text,
      formatString: text,
      samplingRate: text,
      frameRate: text,
      title: text,
      language: text,
      channel: text,
      codecId: text,
      commercialName: text,
    }),
  ),
  subtitles: list(record({ format: text, language: text, title: text })),
});
/**
 * Type and reader may share a name, since TypeScript keeps types and values apart.
 */
export type ZelMediaDetailInfo = RecordOf<typeof ZelMediaDetailInfo>;
