import {
  list,
  listOfObjects,
  optional,
  type RecordOf,
  record,
  text,
  textOrDigits,
} from '../base/json-readers';
import { looseEnvelope } from './envelope';

/** The backend's copy of one connected source. `configInfo` is the JSON text that was sent. */
export const accountInfo = record({ accountName: text, configInfo: text, appUserId: text });
export type AccountInfo = RecordOf<typeof accountInfo>;

/** All copies of one source type, e.g. "115" or "samba". */
const accountType = record({ type: text, accountInfoList: list(accountInfo) });
export type AccountType = RecordOf<typeof accountType>;

/** What the media API keeps of the user. */
export const userInfo = record({
  userId: textOrDigits,
  userName: text,
  nickName: text,
  avatar: text,
  accounts: listOfObjects(accountType),
  sourceLibraryImage: text,
  sourceLibraryUrl: text,
  shareUrl: text,
  emailContact: text,
  qqChannelNum: text,
  qqFansNum: text,
});
export type UserInfo = RecordOf<typeof userInfo>;

export const userInfoResp = record({ ...looseEnvelope, data: optional(userInfo) });
export type UserInfoResp = RecordOf<typeof userInfoResp>;
