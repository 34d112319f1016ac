/*
 * Describes the requests to a media server as plain data: method, path with placeholders in
 * braces, query, headers, body and the reader that turns the answer into a typed value. Nothing is
 * sent from here. The table is checked against `Operations`, while `as const` keeps its texts as
 * literal types. Some entries share a path and differ in query, method or reader: one item address
 * is read as an item by `getMedia` and as the user's data by `getUserData`. The playback
 * operations are spread in last, so one with an equal name would replace an entry above it.
 */
import type { Operations } from '../base/http/operation';
import { isJsonObject } from '../base/json';
import {
  lenientText,
  list,
  optional,
  type Reader,
  record,
  required,
  text,
} from '../base/json-readers';
import { EmbyItem, EmbyResponse, UserData } from './emby-item';
import { known, withToken } from './known-headers';
import { playbackOperations } from './playback-operations';

/**
 * `User` may be missing as a whole, and its id and the token are read leniently. An answer without
 * them therefore passes this reader, and whoever logs in must check that both are there before
 * using them, as `logInToServer` does.
 */
const Login = record({
  User: optional(record({ Id: lenientText })),
  AccessToken: lenientText,
});
/**
 * Both fields can come out as null, and a login accepts that: it hands them on unchecked, unlike
 * the id and the token. Code that shows the name of a server must be ready for none.
 */
const SystemInfo = record({ ServerName: lenientText, Version: lenientText });
/**
 * Seasons and episodes must come in a list called `Items`. An answer such as `{"Items": []}` is an
 * empty list, but one without the field is an error. This is stricter than the reader of the
 * latest items, which takes any answer that is no array for an empty list, so the two are not
 * interchangeable.
 */
const itemsOf = record({ Items: required(list(EmbyItem)) });

/** A list as it is; any other answer counts as an empty one. */
const latestItems: Reader<EmbyItem[]> = (value) =>
  Array.isArray(value) ? (list(EmbyItem)(value) ?? []) : [];

/** Some servers answer with the item, others with what they keep of it for the user. */
const userDataOf: Reader<UserData> = (value) =>
  UserData(isJsonObject(value) && isJsonObject(value.UserData) ? value.UserData : value);

/** What Emby, Jellyfin and Feiniu servers are asked; each kind has a root of its own before it. */
export const serverOperations = {
  logIn: {
    method: 'POST',
    path: '/Users/AuthenticateByName',
    body: record({ Username: text, Pw: text }),
    headers: known,
    answer: Login,
  },
  getSystemInfo: {
    method: 'GET',
    path: '/System/Info/Public',
    headers: known,
    answer: SystemInfo,
  },
  getViews: {
    method: 'GET',
    path: '/Users/{userId}/Views',
    query: [
      'MediaTypes=Video',
      'Fields=BasicSyncInfo,CanDelete,PrimaryImageAspectRatio,ProductionYear',
    ],
    headers: known,
    answer: EmbyResponse,
  },
  getResumeMedia: {
    method: 'GET',
    path: '/Users/{userId}/Items/Resume',
    query: [
      'Limit=20',
      'Fields=BasicSyncInfo,CanDelete,Container,PrimaryImageAspectRatio,ProductionYear,EndDate,CriticRating,OfficialRating,CommunityRating,Status',
      'ImageTypeLimit=1',
      'EnableImageTypes=Primary,Backdrop,Thumb',
      'MediaTypes=Video',
    ],
    headers: known,
    answer: EmbyResponse,
  },
  getLatestMedia: {
    method: 'GET',
    path: '/Users/{userId}/Items/Latest',
    query: [
      'Limit=20',
      'Fields=BasicSyncInfo,CanDelete,Container,PrimaryImageAspectRatio,ProductionYear,Status,EndDate,CriticRating,OfficialRating,CommunityRating',
      'ImageTypeLimit=1',
      'EnableImageTypes=Primary,Backdrop,Thumb',
      'EnableUserData=true',
      'IncludeItemTypes',
      'ParentId',
    ],
    headers: known,
    answer: latestItems,
  },
  getItem: {
    method: 'GET',
    path: '/Users/{userId}/Items',
    query: [
      'Limit=100',
      'ImageTypeLimit=1',
      'EnableImageTypes=Logo,Backdrop,Primary,Thumb,Banner',
      'Recursive=true',
      'IncludeItemTypes',
      'StartIndex',
      'ParentId',
      'GenreIds',
      'SortBy',
      'Fields=BasicSyncInfo,CanDelete,CanDownload,Container,PrimaryImageAspectRatio,ProductionYear,CommunityRating,OfficialRating,Status,CriticRating,EndDate,Path',
      'SortOrder',
      'EnableUserData=true',
      'Filters',
      'Years?',
    ],
    headers: known,
    answer: EmbyResponse,
  },
  searchMedia: {
    method: 'GET',
    path: '/Users/{userId}/Items',
    query: [
      'Limit=50',
      'StartIndex=0',
      'ImageTypeLimit=1',
      'IncludeItemTypes',
      'SortBy=SortName',
      'SortOrder=Ascending',
      'Recursive=true',
      'Fields=BasicSyncInfo,CanDelete,PrimaryImageAspectRatio,ProductionYear,Status,EndDate,CommunityRating',
      'EnableImageTypes=Primary,Backdrop,Thumb',
      'GroupProgramsBySeries=true',
      'EnableTotalRecordCount=true',
      'SearchTerm?',
      'NameStartsWith?',
    ],
    headers: known,
    answer: EmbyResponse,
  },
  getMedia: {
    method: 'GET',
    path: '/Users/{userId}/Items/{itemId}',
    headers: known,
    answer: EmbyItem,
  },
  getUserData: {
    method: 'GET',
    path: '/Users/{userId}/Items/{itemId}',
    headers: known,
    answer: userDataOf,
  },
  addFavorite: {
    method: 'POST',
    path: '/Users/{userId}/FavoriteItems/{itemId}',
    headers: known,
    answer: UserData,
  },
  removeFavorite: {
    method: 'POST',
    path: '/Users/{userId}/FavoriteItems/{itemId}/Delete',
    headers: known,
    answer: UserData,
  },
  /** The form that Jellyfin knows. */
  deleteFavorite: {
    method: 'DELETE',
    path: '/Users/{userId}/FavoriteItems/{itemId}',
    headers: known,
    answer: UserData,
  },
  /** The item counts as never played, and has no position any more. */
  deletePlayed: {
    method: 'DELETE',
    path: '/Users/{userId}/PlayedItems/{itemId}',
    headers: known,
    format: 'none',
    // Whatever comes back is ignored, and the caller gets null as data, which says nothing about
    // success; that has to be judged by the response. The favourite operations answer with the
    // user's data, this one does not, so the new state of the item has to be read separately, for
    // instance with `getUserData`.
    answer: () => null,
  },
  getSeasons: {
    method: 'GET',
    path: '/Shows/{seriesId}/Seasons',
    query: [
      'UserId',
      'Fields=BasicSyncInfo,CanDelete,Container,PrimaryImageAspectRatio',
      'EnableTotalRecordCount=false',
    ],
    headers: withToken,
    answer: itemsOf,
  },
  getEpisodes: {
    method: 'GET',
    path: '/Shows/{seriesId}/Episodes',
    query: [
      'UserId',
      'SeasonId',
      'Fields=Overview,PrimaryImageAspectRatio',
      'EnableTotalRecordCount=false',
    ],
    headers: withToken,
    answer: itemsOf,
  },
  getSimilar: {
    method: 'GET',
    path: '/Items/{itemId}/Similar',
    query: [
      'Fields=BasicSyncInfo,CanDelete,PrimaryImageAspectRatio,ProductionYear,Status,EndDate,CommunityRating',
      'ImageTypeLimit=1',
      'UserId',
      'Limit=20',
    ],
    headers: withToken,
    answer: EmbyResponse,
  },
  getGenres: {
    method: 'GET',
    path: '/Genres',
    query: [
      'EnableImageTypes=Primary,Backdrop,Thumb',
      'Fields=BasicSyncInfo,CanDelete,PrimaryImageAspectRatio',
      'ImageTypeLimit=1',
      'UserId',
      'Limit=50',
      'Recursive=true',
      'StartIndex=0',
      'SortBy=SortName',
      'SortOrder=Ascending',
      'ParentId?',
    ],
    headers: known,
    answer: EmbyResponse,
  },
  ...playbackOperations,
} as const satisfies Operations;
