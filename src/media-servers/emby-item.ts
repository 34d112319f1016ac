/*
 * Describes the JSON that media servers send for items, and turns it into typed records. Small
 * records for user data, people, pictures and links are put together into EmbyItem, and a page
 * reader applies that to each object in a list. Nearly all single values use lenient readers,
 * since servers differ in how they write numbers and flags. Each exported reader shares its name
 * with the type derived from it, so a field is added in one place only.
 */
import { isJsonObject } from '../base/json';
import {
  integer,
  kindOf,
  lenientInteger,
  lenientText,
  list,
  optional,
  orElse,
  type Reader,
  type RecordOf,
  real,
  record,
} from '../base/json-readers';
import { Chapter, MediaSource, MediaStream } from './media-source';
import { isoDate, serverFlag, texts } from './server-readers';

/** What the server keeps of an item for the user. Positions are in ticks of 100 ns. */
export const UserData = record({
  IsFavorite: serverFlag,
  Played: serverFlag,
  PlaybackPositionTicks: lenientInteger,
  UnplayedItemCount: lenientInteger,
  PlayCount: lenientInteger,
  LastPlayedDate: lenientText,
});
/**
 * Derived from the reader, so the type cannot drift from what is really read.
 */
export type UserData = RecordOf<typeof UserData>;

/**
 * Fields common to the two picture records below; a name added here appears in both ImagesCustom
 * and ImageTags.
 */
const pictures = {
  Primary: lenientText,
  Logo: lenientText,
  Art: lenientText,
  Backdrop: lenientText,
  Banner: lenientText,
  Thumb: lenientText,
};
const ImagesCustom = record(pictures);
/**
 * Has the shared names and further ones of its own. A reader must list a name here before code can
 * use it with a type.
 */
const ImageTags = record({
  ...pictures,
  Disc: lenientText,
  Box: lenientText,
  Screenshot: lenientText,
  Menu: lenientText,
  Chapter: lenientText,
  BoxRear: lenientText,
  Profile: lenientText,
});

export const Person = record({
  Name: lenientText,
  Id: lenientText,
  Role: lenientText,
  Type: lenientText,
  PrimaryImageTag: lenientText,
});
export type Person = RecordOf<typeof Person>;

/**
 * One shape for two lists of an item, ExternalUrls and RemoteTrailers, so a change here affects
 * both.
 */
const ExternalUrl = record({ Name: lenientText, Url: lenientText });
/**
 * Studios are read with this as well as genres.
 */
const GenreItem = record({ Name: lenientText, Id: lenientText });

/** A library, folder, film, series, season or episode. */
export const EmbyItem = record({
  Name: lenientText,
  OriginalTitle: lenientText,
  ServerId: lenientText,
  Id: lenientText,
  Etag: lenientText,
  PlaylistItemId: lenientText,
  DateCreated: isoDate,
  ExtraType: lenientText,
  CanDelete: serverFlag,
  CanDownload: serverFlag,
  HasSubtitles: serverFlag,
  PreferredMetadataLanguage: lenientText,
  PreferredMetadataCountryCode: lenientText,
  SupportsSync: serverFlag,
  Container: lenientText,
  SortName: lenientText,
  ForcedSortName: lenientText,
  PremiereDate: isoDate,
  ExternalUrls: list(ExternalUrl),
  MediaSources: list(MediaSource),
  CriticRating: lenientInteger,
  GameSystemId: lenientInteger,
  GameSystem: lenientText,
  ProductionLocations: texts,
  Path: lenientText,
  OfficialRating: lenientText,
  CustomRating: lenientText,
  ChannelId: lenientText,
  ChannelName: lenientText,
  Overview: lenientText,
  Taglines: texts,
  Genres: texts,
  CommunityRating: real,
  RunTimeTicks: lenientInteger,
  PlayAccess: lenientText,
  AspectRatio: lenientText,
  ProductionYear: lenientInteger,
  Number: lenientText,
  ChannelNumber: lenientText,
  IndexNumber: lenientInteger,
  IndexNumberEnd: lenientInteger,
  ParentIndexNumber: lenientInteger,
  RemoteTrailers: list(ExternalUrl),
  ProviderIds: optional(ImageTags),
  IsFolder: serverFlag,
  ParentId: lenientText,
  Type: lenientText,
  People: list(Person),
  Studios: list(GenreItem),
  GenreItems: list(GenreItem),
  ParentLogoItemId: lenientText,
  ParentBackdropItemId: lenientText,
  ParentBackdropImageTags: texts,
  LocalTrailerCount: lenientInteger,
  UserData: optional(UserData),
  RecursiveItemCount: lenientInteger,
  ChildCount: lenientInteger,
  SeriesName: lenientText,
  SeriesId: lenientText,
  SeasonId: lenientText,
  SpecialFeatureCount: lenientInteger,
  DisplayPreferencesId: lenientText,
  Tags: texts,
  PrimaryImageAspectRatio: real,
  CollectionType: lenientText,
  DisplayOrder: lenientText,
  SeriesPrimaryImageTag: lenientText,
  SeasonName: lenientText,
  MediaStreams: list(MediaStream),
  PartCount: lenientInteger,
  ImageTags: optional(ImageTags),
  BackdropImageTags: texts,
  ParentLogoImageTag: lenientText,
  ParentArtItemId: lenientText,
  ParentArtImageTag: lenientText,
  SeriesThumbImageTag: lenientText,
  SeriesStudio: lenientText,
  ParentThumbItemId: lenientText,
  ParentThumbImageTag: lenientText,
  ParentPrimaryImageItemId: lenientText,
  ParentPrimaryImageTag: lenientText,
  Chapters: list(Chapter),
  MediaType: lenientText,
  EndDate: isoDate,
  LockedFields: texts,
  LockData: serverFlag,
  Width: lenientInteger,
  Height: lenientInteger,
  CameraMake: lenientText,
  CameraModel: lenientText,
  Software: lenientText,
  ExposureTime: lenientInteger,
  FocalLength: lenientInteger,
  ImageOrientation: lenientText,
  Aperture: lenientInteger,
  ShutterSpeed: lenientInteger,
  Latitude: lenientInteger,
  Longitude: lenientInteger,
  Altitude: lenientInteger,
  SeriesTimerId: lenientText,
  ChannelPrimaryImageTag: lenientText,
  StartDate: isoDate,
  CompletionPercentage: lenientInteger,
  IsRepeat: serverFlag,
  IsNew: serverFlag,
  EpisodeTitle: lenientText,
  IsMovie: serverFlag,
  IsSports: serverFlag,
  IsSeries: serverFlag,
  IsLive: serverFlag,
  IsNews: serverFlag,
  IsKids: serverFlag,
  IsPremiere: serverFlag,
  TimerId: lenientText,
  CurrentProgram: lenientText,
  MovieCount: lenientInteger,
  SeriesCount: lenientInteger,
  ImagesCustom: optional(ImagesCustom),
});
/**
 * As a value EmbyItem reads JSON and has write for the way back; as a type it is the result of
 * reading.
 */
export type EmbyItem = RecordOf<typeof EmbyItem>;

/**
 * Used in place of list(EmbyItem) because one odd entry should not cost the user the whole page.
 * The leniency covers the list and the kind of its entries only: an object whose own list is
 * malformed, such as Genres given as a string, still makes EmbyItem throw, and that error leaves
 * this reader too.
 */
const items: Reader<EmbyItem[]> = (value) => {
  if (!Array.isArray(value)) {
    console.warn(`Warning: Items is not a List, got: ${kindOf(value)}`);
    // Callers get an empty page instead of an error, so they can go through Items without a check.
    return [];
  }
  // flatMap lets an entry vanish by returning an empty array: an object, 7 and another object give
  // two items in their old order.
  return value.flatMap((item) => {
    if (isJsonObject(item)) return [EmbyItem(item)];
    // Logs the kind of the value and not the value itself.
    console.warn(`Warning: Invalid item type in Items array: ${kindOf(item)}`);
    return [];
  });
};

/** One page of a list. */
export const EmbyResponse = record({ Items: items, TotalRecordCount: orElse(integer, 0) });
/**
 * TotalRecordCount falls back to 0 when the server sends none, so it can be 0 while Items has
 * entries. Code that pages by the total must allow for that.
 */
export type EmbyResponse = RecordOf<typeof EmbyResponse>;
