/*
 * Shows the user's connected sources in titled groups, with banners below and a menu for each
 * source. A factory creates the state, the actions and the banners for a given scope, and the
 * screen receives them ready-made. Rows pass taps on to the actions, while adding a source or
 * pulling to refresh reloads the state. The components that read observable state are observers,
 * so results of the checks appear without a reload.
 */
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import Add from '~icons/ic/round-add';
import More from '~icons/ic/round-more-vert';
import { AppEventBus } from '../app/events';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { RecommendList } from '../backend/recommend-list';
import type { RecommendItem } from '../backend/recommendations';
import { inBackground } from '../base/in-background';
import type { Scope } from '../base/scope';
import { DatabaseRepository } from '../database/database-repository';
import { host } from '../host/current';
import { AddDeviceRoute, type ContentType, WebRoute } from '../routes/routes';
import { MediaSourceAvailabilityService } from '../sources/accounts/media-source-availability-service';
import type { ConnectedSource } from '../sources/accounts/source-kind';
import { SourceRemoval } from '../sources/accounts/source-removal';
import { type Banner, Banners } from '../ui/banners';
import { ActionMenu } from '../ui/dialogs/action-menu';
import { showMenu } from '../ui/dialogs/show-menu';
import { HeaderButton } from '../ui/header-button';
import { ListFrame } from '../ui/lists/list-frame';
import { Page } from '../ui/page';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { Spinner } from '../ui/spinner';
import styles from './media-library-screen.module.css';
import { MediaLibraryState } from './media-library-state';
import { getActionOptions, SourceActions } from './source-actions';
import { sourceSections } from './source-sections';

/**
 * Made apart from the screen and handed in as a prop, so that its life follows the scope given to
 * createMediaLibrary and not the component's mounting.
 */
export interface MediaLibrary {
  readonly state: MediaLibraryState;
  readonly actions: SourceActions;
  readonly banners: readonly Banner[];
}

export function createMediaLibrary(contentType: ContentType, scope: Scope): MediaLibrary {
  const services = {
    repository: locator.get(DatabaseRepository),
    availability: locator.get(MediaSourceAvailabilityService),
    events: locator.get(AppEventBus),
  };
  const state = new MediaLibraryState(services, scope);
  // When the app comes back into view the sources are checked again without reading the list anew.
  // The scope keeps what onVisibility returns, so the listening ends with it.
  scope.add(host().app.onVisibility((visible) => visible && inBackground(state.checkAll())));
  // load is an arrow function held in a field, so it can be passed along without losing its this.
  const actions = new SourceActions(locator.get(SourceRemoval), contentType, state.load);
  // Read once, when the library is created; reloading the sources leaves the banners as they are.
  const banners = locator.get(RecommendList).itemsOf('phoneFileLibrary').map(toBanner);
  return { state, actions, banners };
}

const toBanner = ({ name, recommendUrl, actionType, actionValue }: RecommendItem): Banner => ({
  name: name ?? '',
  imageUrl: recommendUrl,
  open() {
    // Banners with another action type are shown too, but a tap on them does nothing.
    if (actionType !== 'h5') return;
    void appRouter.push(WebRoute({ title: name ?? '', url: actionValue ?? '' }));
  },
});

interface MediaLibraryScreenProps {
  contentType: ContentType;
  library: MediaLibrary;
  /** Where it is a page of its own, not a tab. */
  onBack?: () => void;
}

/** All that the user has connected. */
export const MediaLibraryScreen = ({ contentType, library, onBack }: MediaLibraryScreenProps) => {
  // The reload waits for the pushed page's promise, so that it comes after the user's visit there
  // rather than at its start.
  const add = async () => {
    await appRouter.push(AddDeviceRoute({ contentType }));
    await library.state.load();
  };
  // With onBack the screen has a visible title and a way back; as a tab it has an empty title and
  // a label instead.
  return (
    <Page
      title={onBack ? '添加音乐库' : ''}
      label={onBack ? '' : '文件库'}
      onBack={onBack ?? null}
      actions={<HeaderButton label="添加资源" icon={<Add />} onTap={() => inBackground(add())} />}
    >
      <Sources library={library} contentType={contentType} />
    </Page>
  );
};

type SourcesProps = Omit<MediaLibraryScreenProps, 'onBack'>;

const Sources = observer(({ library, contentType }: SourcesProps) => {
  const { state, banners } = library;
  const list = useRef<HTMLDivElement>(null);
  // Null means not yet read and shows the spinner. An empty list is a result of its own: it passes
  // on to the frame, which then holds the banners without any group.
  if (!state.sources) {
    return (
      <div className={styles.loading}>
        <Spinner />
      </div>
    );
  }
  // Pulling down runs the same load that the events use, so the checks are started again as well.
  return (
    <ListFrame list={list} onRefresh={state.load}>
      <div className={styles.sources}>
        {sourceSections(state.sources).map(({ title, sources }) => (
          <section key={title}>
            <h2>{title}</h2>
            <div className={styles.group}>
              {sources.map((source) => (
                <SourceRow
                  key={source.kind.type + source.id}
                  {...{ source, library, contentType }}
                />
              ))}
            </div>
          </section>
        ))}
        <Banners banners={banners} />
      </div>
    </ListFrame>
  );
});

interface SourceRowProps {
  source: ConnectedSource;
  library: MediaLibrary;
  contentType: ContentType;
}

/**
 * Being an observer itself, a row reads its mark in the observable set while rendering, and is
 * drawn again when the check of its source has an answer.
 */
const SourceRow = observer(
  ({ source, library: { state, actions }, contentType }: SourceRowProps) => {
    const { kind, name, detail } = source;
    // Either false or the text to show: a drive's login has expired, another kind of source is
    // offline. While a badge stands, the detail line below is left out.
    const badge = state.isUnusable(source) && (kind.family === 'drive' ? '已失效' : '离线');
    async function openMenu(button: HTMLElement): Promise<void> {
      // Which actions are offered depends on the source's family and on the content type, so the
      // list is made anew each time the menu opens.
      const options = getActionOptions(kind.family, contentType);
      const key = await showMenu<(typeof options)[number]['key']>(button, 'below', (close) => (
        <ActionMenu options={options} close={close} />
      ));
      // A menu that gives back no key leaves the source untouched.
      if (key) actions.run(key, source);
    }
    // React would write a false data attribute out as "false", which a selector for the bare
    // attribute still matches; undefined leaves it away altogether.
    return (
      <div className={styles.row} data-unusable={badge !== false || undefined}>
        <button type="button" className={styles.source} onClick={() => actions.open(source)}>
          <AssetPicture name={kind.icon} size={32} />
          <span className={styles.texts}>
            <span className={styles.name}>
              <span>{name}</span>
              {badge && <small>{badge}</small>}
            </span>
            {detail && !badge && <span className={styles.detail}>{detail}</span>}
          </span>
        </button>
        <button
          type="button"
          className={styles.more}
          aria-label={`${name}的更多操作`}
          onClick={({ currentTarget }) => inBackground(openMenu(currentTarget))}
        >
          <More />
        </button>
      </div>
    );
  },
);
