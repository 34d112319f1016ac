import { type NewRow, type RowOf, Table, text } from '../file/table';

/** The code under which the 115 drive hands out a file. */
export const pickCode115Table = new Table(
  'pick_code_115',
  {
    file_id: text.notNull,
    parent_id: text,
    file_name: text,
    pick_code: text,
    /** As ISO-8601 text in local time. */
    update_time: text,
  },
  { key: 'file_id' },
);
export interface PickCode115Entity extends RowOf<typeof pickCode115Table> {}

export const PickCode115Entity = {
  /** A row of these values; what is not given is null. */
  create: (values: NewRow<PickCode115Entity>): PickCode115Entity => pickCode115Table.row(values),
};
