/*
 * Joins the figures of the video library to the shared FiguresPage. The state gets its services
 * from the locator and its lifetime from the page's scope, and the view is an observer, so it
 * redraws when the state replaces its figures or sources. Opening a source pushes a list route,
 * while clearing passes through a dialog before it reaches the state.
 */
import { observer } from 'mobx-react-lite';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { VelmoraApiService } from '../../backend/velmora-api-service';
import { inBackground } from '../../base/in-background';
import { DatabaseRepository } from '../../database/database-repository';
import { ListContentRoute, MediaDataShowRoute } from '../../routes/routes';
import { ScraperMediaHelper } from '../../scanner/scraper-media-helper';
import type { FilledSource } from '../../sources/accounts/filled-sources';
import { showCommonDialog } from '../../ui/dialogs/common-dialog';
import { FiguresPage } from '../../ui/figures/figures-page';
import { LibraryStore } from '../library-store';
import { MediaDataState } from './media-data-state';

/**
 * The source's name becomes the title of the list, and its type and connection narrow the list to
 * what came from there.
 */
function openSource({ name: title, type: scraperType, connectionId }: FilledSource): void {
  const list = { mediaType: 'all', title, scraperType, connectionId, isShowBack: true };
  void appRouter.push(ListContentRoute(list));
}

/**
 * Nothing is removed until the dialog is confirmed; the dialog does not wait for the clearing.
 */
function askToClear(state: MediaDataState): void {
  showCommonDialog(
    '确定要清空所有影视库数据吗？此操作不可恢复。',
    () => inBackground(state.clear()),
    '清空影视库',
  );
}

export const MediaDataShowPage = definePage(MediaDataShowRoute, {
  createState: ({ scope }) =>
    new MediaDataState(
      {
        library: locator.get(LibraryStore),
        repository: locator.get(DatabaseRepository),
        scanner: locator.get(ScraperMediaHelper),
        api: locator.get(VelmoraApiService),
      },
      scope,
    ),
  view: observer(({ state }: { state: MediaDataState }) => (
    <FiguresPage
      title="影视数据"
      caption="影视库"
      verb="观看"
      figures={state.figures}
      sources={state.sources}
      openSource={openSource}
      clear={{ label: '清空影视库', run: () => askToClear(state) }}
      onBack={() => appRouter.pop()}
    />
  )),
});
