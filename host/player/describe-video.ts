/*
 * Turns the tracks of a media probe into texts for display. `describeVideo` sorts them by kind and
 * hands each to its own describer, which builds on the small formatters at the end; `mediaTag`
 * then shortens such a result to one line. Missing values mostly become null, so that a caller can
 * tell them from a text.
 */
import type { ZelMediaDetailInfo } from '../../src/database/library/zel-media-detail-info';
import { generalOf, type Track, tracksOf } from './media-info';

type Videos = NonNullable<ZelMediaDetailInfo['videos']>;
type Audios = NonNullable<ZelMediaDetailInfo['audios']>;
type Subtitles = NonNullable<ZelMediaDetailInfo['subtitles']>;

/** What the probe answers about a video: texts as a card on the phone shows them. */
export function describeVideo(tracks: readonly Track[]): ZelMediaDetailInfo {
  const general = generalOf(tracks);
  return {
    general: { format: text(general.Format), bitRate: bitRate(general.OverallBitRate) },
    videos: tracksOf(tracks, 'Video').map(describePicture),
    audios: tracksOf(tracks, 'Audio').map(describeSound),
    subtitles: tracksOf(tracks, 'Text').map(describeSubtitle),
  };
}

/** One short text about picture and sound: "1920x1080 HEVC AAC". */
export function mediaTag({ videos, audios }: ZelMediaDetailInfo): string {
  const [video] = videos ?? [];
  const [audio] = audios ?? [];
  const size = video?.width && video.height ? `${video.width}x${video.height}` : null;
  // Parts that are missing leave no gap: without a size the tag is just "HEVC AAC".
  return [size, video?.format, audio?.format].filter(Boolean).join(' ');
}

/**
 * With format "HEVC", profile "Main 10" and level "5.1", `formatString` is "HEVC Main 10 L5.1". A
 * profile without a letter is left out, and its level with it.
 */
function describePicture(track: Track): Videos[number] {
  // "High L4.1" tells something; some formats only number their profiles.
  const profile = /[a-z]/i.test(String(track.Format_Profile ?? ''))
    ? [track.Format_Profile, track.Format_Level && `L${track.Format_Level}`]
    : [];
  return {
    format: text(track.Format),
    width: text(track.Width),
    height: text(track.Height),
    bitRate: bitRate(track.BitRate),
    frameRate: track.FrameRate ? `${round(track.FrameRate, 3)} fps` : null,
    formatString: text([track.Format, ...profile].filter(Boolean).join(' ')),
    formatText: text(track.HDR_Format),
    codecId: text(track.CodecID),
    displayAspectRatio: aspectRatio(Number(track.DisplayAspectRatio)),
    colorSpace: text(track.ColorSpace),
    chromaSubsampling: text(track.ChromaSubsampling),
    bitDepth: track.BitDepth ? `${track.BitDepth} bit` : null,
  };
}

function describeSound(track: Track): Audios[number] {
  // A missing or unreadable count becomes 0, which yields null in both fields made from it.
  const channels = Number(track.Channels) || 0;
  // The channel count is the index into the list: 1 and 2 have names, and 6 lies past its end and
  // falls back to surround sound. A rate of 44100 reads "44.1 kHz".
  return {
    format: soundFormat(track),
    formatString: channels ? (['', '单声道', '立体声'][channels] ?? '环绕声') : null,
    samplingRate: track.SamplingRate ? `${round(Number(track.SamplingRate) / 1000, 1)} kHz` : null,
    // The card that shows this field calls it the bit rate.
    frameRate: bitRate(track.BitRate),
    title: text(track.Title),
    language: languageName(track.Language),
    channel: channels ? String(channels) : null,
    codecId: text([soundFormat(track), track.Format_AdditionalFeatures].filter(Boolean).join(' ')),
    commercialName: text(track.Format_Commercial_IfAny),
  };
}

/** The library calls some formats by the name of their family. */
function soundFormat(track: Track): string | null {
  const name = String(track.Format_Commercial_IfAny ?? '');
  // `silenceReason` looks these names up in its own list, so MP3 has to come out under exactly
  // this name.
  if (track.Format === 'MPEG Audio' && track.Format_Profile === 'Layer 3') return 'MP3';
  if (track.Format === 'DTS' && name.startsWith('DTS-HD')) return 'DTS-HD';
  return text(track.Format);
}

function describeSubtitle(track: Track): Subtitles[number] {
  return {
    format: track.CodecID === 'S_TEXT/UTF8' ? 'SRT' : text(track.Format),
    language: languageName(track.Language),
    title: text(track.Title),
  };
}

const languages = new Intl.DisplayNames('zh', { type: 'language' });

/** "zh" is 中文; what is no code stays as it is written. */
function languageName(code: string | number | undefined): string | null {
  if (!code) return null;
  try {
    // `of` throws a RangeError for text that is not formed like a language code, and returns a
    // well-formed code it does not know as it is.
    return languages.of(String(code)) ?? String(code);
  } catch {
    return String(code);
  }
}

const RATIOS = {
  '9:16': 9 / 16,
  '4:3': 4 / 3,
  '16:9': 16 / 9,
  '1.85:1': 1.85,
  '2.35:1': 2.35,
  '2.39:1': 2.39,
};

function aspectRatio(value: number): string | null {
  // A missing ratio arrives here as NaN, which is caught together with 0.
  if (!value) return null;
  // The tolerance is less than half the gap between 2.35 and 2.39, so at most one name fits. 2.4
  // becomes "2.39:1", while 1.5 matches none and becomes "1.5:1".
  const known = Object.entries(RATIOS).find(([, ratio]) => Math.abs(ratio - value) < 0.015);
  return known?.[0] ?? `${round(value, 2)}:1`;
}

function bitRate(value: string | number | undefined): string | null {
  const perSecond = Number(value);
  if (!perSecond) return null;
  // 4560000 gives "4.6 Mb/s" and 128000 gives "128 kb/s".
  return perSecond >= 1e6
    ? `${round(perSecond / 1e6, 1)} Mb/s`
    : `${round(perSecond / 1e3, 0)} kb/s`;
}

function round(value: string | number, digits: number): number {
  // Going back to a number drops the zeros that `toFixed` pads with: "25.000" becomes 25.
  return Number(Number(value).toFixed(digits));
}

function text(value: string | number | undefined): string | null {
  // The number 0 is kept as "0"; only an absent or empty value becomes null.
  return value === undefined || value === '' ? null : String(value);
}
