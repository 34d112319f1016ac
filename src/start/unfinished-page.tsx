import type { AnyPage } from '../app/page';
import { Unfinished } from '../ui/notice';

/** Stands in for a page that is not built yet. */
export function unfinishedPage(name: string): AnyPage {
  return { createState: () => null, view: () => <Unfinished title={name} /> };
}
