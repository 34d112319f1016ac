/*
 * Defines the login tables and derives each row type from its table, so a column change reaches
 * the types by itself. The account's table has no save time; the drives' tables have one, which
 * renewing a login compares to see that the row is still the same. Access and refresh tokens are
 * protected columns in every table.
 */
import { integer, named, protectedText, type RowOf, Table } from '../file/table';

/** The account's login; there is one row at most, with the id 1. */
export const tokenTable = new Table(
  'TokenEntity',
  {
    id: integer.notNull,
    accessToken: protectedText.notNull,
    refreshToken: protectedText.notNull,
    expiresIn: integer.notNull,
  },
  { key: 'id' },
);
export interface TokenEntity extends RowOf<typeof tokenTable> {}

/**
 * Three tables share these columns, so a change here alters all three. The id is not null and not
 * assigned by the database: a row must bring it.
 */
const driveTokenColumns = {
  id: integer.notNull,
  accessToken: protectedText.notNull,
  refreshToken: protectedText.notNull,
  expiresIn: integer.notNull,
  /** When the row was saved, in milliseconds. */
  updateTime: integer.notNull,
};

export const refreshToken115Table = new Table('RefreshToken115Entity', driveTokenColumns, {
  key: 'id',
});
export interface RefreshToken115Entity extends RowOf<typeof refreshToken115Table> {}

export const refreshToken123Table = new Table('RefreshToken123Entity', driveTokenColumns, {
  key: 'id',
});
export interface RefreshToken123Entity extends RowOf<typeof refreshToken123Table> {}

export const refreshTokenGuangyaTable = new Table('RefreshTokenGuangyaEntity', driveTokenColumns, {
  key: 'id',
});
export interface RefreshTokenGuangyaEntity extends RowOf<typeof refreshTokenGuangyaTable> {}

/**
 * The fields are named as in the other set, but the columns are not: `updateTime` is stored as
 * `update_time`. SQL written by hand must take the column's name from the table. The id may be
 * null because the database numbers these rows.
 */
const assignedTokenColumns = {
  id: integer,
  accessToken: named('access_token', protectedText.notNull),
  refreshToken: named('refresh_token', protectedText.notNull),
  expiresIn: named('expires_in', integer.notNull),
  updateTime: named('update_time', integer.notNull),
};

export const refreshTokenBaiduTable = new Table('refresh_token_baidu', assignedTokenColumns, {
  key: 'id',
  autoIncrement: true,
});
export interface RefreshTokenBaiduEntity extends RowOf<typeof refreshTokenBaiduTable> {}

export const refreshTokenAliyunTable = new Table('refresh_token_aliyun', assignedTokenColumns, {
  key: 'id',
  autoIncrement: true,
});
export interface RefreshTokenAliyunEntity extends RowOf<typeof refreshTokenAliyunTable> {}
