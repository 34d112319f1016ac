import type { Operations } from '../base/http/operation';
import { id, integer, list, optional, type RecordOf, record, text } from '../base/json-readers';
import { baseResponseInfo, looseEnvelope } from './envelope';

/** How long was watched on one day, in seconds. */
const sevenDayRecord = record({
  id,
  userId: id,
  type: text,
  time: integer,
  date: text,
  createTime: text,
  updateTime: text,
});
export type SevenDayRecord = RecordOf<typeof sevenDayRecord>;

/** When and how long a child may watch. It is stored as the JSON text of this record. */
export const userSettingConfig = record({
  onOff: integer,
  /** In minutes. */
  dayLimitTime: integer,
  dayLimit1Begin: integer,
  dayLimit1End: integer,
  dayLimit2Begin: integer,
  dayLimit2End: integer,
});
export type UserSettingConfig = RecordOf<typeof userSettingConfig>;

const config = '/mediaplay/userSettingConfig';

/** Settings and watching times of a mode; "child" is the only one. */
export const childModeOperations = {
  getSevenDayRecords: {
    method: 'GET',
    path: '/mediaplay/api/play/sevenDayRecords',
    query: ['type'],
    answer: record({ ...looseEnvelope, data: list(sevenDayRecord) }),
  },
  getUserSettingConfig: {
    method: 'POST',
    repeatable: true,
    path: `${config}/get`,
    query: ['configType'],
    answer: record({ ...looseEnvelope, data: optional(userSettingConfig) }),
  },
  addOrUpdateUserSettingConfig: {
    method: 'POST',
    path: `${config}/addOrUpdate`,
    query: ['configType', 'configValue'],
    answer: baseResponseInfo,
  },
} as const satisfies Operations;
