import { KeptValue } from '../../app/kept-value';

const areThere = new KeptValue<boolean>('unanswered_files', false);

/** Files that are "unknown" only because the backend did not say what they are when it was asked. */
export const UnansweredFiles = {
  note: () => areThere.change((known) => (known ? null : true)),
  areThere: () => areThere.get(),
  forget: () => areThere.clear(),
};
