/*
 * Turns the stream details of a media file into cards for the title page, each with an icon, a
 * title and pairs of label and value. Values go in as they are, missing ones too.
 */
import type { ZelMediaDetailInfo } from '../../database/library/zel-media-detail-info';
import type { StreamCard } from '../../ui/title-page/stream-cards';

/** The first picture, then every sound track, then every subtitle. */
export function describeStreams({ videos, audios, subtitles }: ZelMediaDetailInfo): StreamCard[] {
  // A missing list counts as empty and gives no cards. The picture size is joined only when both
  // sides are there: 1920 and 1080 give 1920x1080, while a missing width leaves that line without
  // a value.
  return [
    ...(videos ?? []).slice(0, 1).map(
      (video): StreamCard => ({
        icon: 'assets/images/ic_video.png',
        title: '视频',
        lines: [
          ['编码格式', video.formatString],
          ['分辨率', video.width && video.height && `${video.width}x${video.height}`],
          ['视频比例', video.displayAspectRatio],
          ['颜色空间', video.colorSpace],
          ['颜色深度', video.bitDepth],
          ['帧率', video.frameRate],
        ],
      }),
    ),
    ...(audios ?? []).map(
      (audio): StreamCard => ({
        icon: 'assets/images/ic_music.png',
        title: '音频',
        lines: [
          ['编解码器', audio.codecId],
          ['声道数', audio.channel],
          ['声道类型', audio.formatString],
          // The player has no other field for it.
          ['码率', audio.frameRate],
          ['采样率', audio.samplingRate],
        ],
      }),
    ),
    ...(subtitles ?? []).map(
      (subtitle): StreamCard => ({
        icon: 'assets/images/ic_text.png',
        title: '字幕',
        lines: [
          ['编码格式', subtitle.format],
          ['语言', subtitle.language],
        ],
      }),
    ),
  ];
}
