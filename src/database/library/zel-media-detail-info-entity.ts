import { type RowOf, Table, text } from '../file/table';

/** What the host's probe found in a media file, as the JSON text that it answered. */
export const zelMediaDetailInfoTable = new Table(
  'zel_media_detail_info',
  { path: text.notNull, detailInfoJson: text.notNull },
  { key: 'path' },
);
export interface ZelMediaDetailInfoEntity extends RowOf<typeof zelMediaDetailInfoTable> {}
