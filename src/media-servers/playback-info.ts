/*
 * Says how a server's answer about playback is read: an info holds sources, and a source holds
 * streams, so the inner records have to be defined first. Fields wrapped in `orElse` come with a
 * fallback, which spares callers a check for gaps, while the two lists are `required`. Each reader
 * shares its name with the type derived from it, so a field is added in one place.
 */
import {
  flag,
  integer,
  list,
  orElse,
  type RecordOf,
  real,
  record,
  required,
  text,
} from '../base/json-readers';

/** What a server answers when something is about to be played; read to the letter. */
const PlaybackMediaStream = record({
  Title: orElse(text, ''),
  Codec: orElse(text, ''),
  Language: orElse(text, ''),
  DisplayTitle: orElse(text, ''),
  Profile: orElse(text, ''),
  DisplayLanguage: orElse(text, ''),
  IsInterlaced: orElse(flag, false),
  IsDefault: orElse(flag, false),
  IsForced: orElse(flag, false),
  IsHearingImpaired: orElse(flag, false),
  Type: orElse(text, ''),
  Index: orElse(integer, 0),
  Height: orElse(integer, 0),
  Width: orElse(integer, 0),
  IsExternal: orElse(flag, false),
  AspectRatio: orElse(text, ''),
  DeliveryMethod: orElse(text, ''),
  DeliveryUrl: orElse(text, ''),
  IsExternalUrl: orElse(flag, false),
  IsTextSubtitleStream: orElse(flag, false),
  SupportsExternalStream: orElse(flag, false),
  Path: orElse(text, ''),
  Protocol: orElse(text, ''),
  ExtendedVideoType: orElse(text, ''),
  ExtendedVideoSubType: orElse(text, ''),
  ExtendedVideoSubTypeDescription: orElse(text, ''),
  AttachmentSize: orElse(integer, 0),
  Level: orElse(integer, 0),
  AverageFrameRate: real,
  BitDepth: orElse(integer, 0),
  PixelFormat: orElse(text, ''),
  AudioChannelLayout: orElse(text, ''),
  Channels: orElse(integer, 0),
  SampleRate: orElse(integer, 0),
});
export type PlaybackMediaStream = RecordOf<typeof PlaybackMediaStream>;

/**
 * `SupportsDirectStream` is the one flag that falls back to true: a source that says nothing about
 * it counts as directly playable.
 */
const PlaybackMediaSource = record({
  Id: orElse(text, ''),
  Container: orElse(text, ''),
  DirectStreamUrl: orElse(text, ''),
  /** False: the direct address leads to a conversion. */
  SupportsDirectStream: orElse(flag, true),
  Path: orElse(text, ''),
  TranscodingUrl: orElse(text, ''),
  Name: orElse(text, ''),
  Size: orElse(integer, 0),
  MediaStreams: required(list(PlaybackMediaStream)),
});
export type PlaybackMediaSource = RecordOf<typeof PlaybackMediaSource>;

/**
 * `PlaySessionId` is what the playback reports carry as `playSessionId`, so it has to be kept with
 * the source that is played.
 */
export const PlaybackInfo = record({
  MediaSources: required(list(PlaybackMediaSource)),
  /** Missing where nothing can be played. */
  PlaySessionId: orElse(text, ''),
});
export type PlaybackInfo = RecordOf<typeof PlaybackInfo>;
