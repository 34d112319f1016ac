import type { ReactNode } from 'react';
import { appRouter } from '../../app/navigator';
import type { AnyPage, PageContext } from '../../app/page';

type Render<Result> = (close: (result?: Result) => void) => ReactNode;

/** The state of a sheet is its context: the caller's own state drives what it shows. */
const sheetPage: AnyPage = {
  createState: (context: PageContext<Render<unknown>>) => context,
  view: ({ state }: { state: PageContext<Render<unknown>> }) => state.args(state.close),
};

/**
 * Slides a sheet up over the page. It answers with what it is closed with; a tap outside and the
 * back key close it with nothing. `render` draws it and may be an observer's element.
 */
export function showSheet<Result = void>(render: Render<Result>): Promise<Result | undefined> {
  return appRouter.pushSheet<Result>(sheetPage, render);
}
