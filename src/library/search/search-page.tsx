/*
 * Shows the search page: a header with the field above tabs for all titles, films and series. The
 * header writes the typed text into SearchState and starts the search; each tab then reads the
 * same state and shows a spinner, the results or recommendations. If the state has a picker, taps
 * choose titles instead of opening them, and while any are chosen the header shows their count and
 * a bar for the collection appears. The components share everything through that one state and
 * redraw as observers.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useMemo, useRef } from 'react';
import Star from '~icons/ic/round-star-border';
import { locator } from '../../app/locator';
import { appRouter } from '../../app/navigator';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { VideoCollections } from '../../collections/kinds';
import type { ScraperMediaEntity } from '../../database/library/scraper-media-entity';
import { getTitleStr } from '../../database/library/title-names';
import { MediaDetailRoute, SearchRoute } from '../../routes/routes';
import { CardGrid } from '../../ui/cards/card-grid';
import { EmptyNote } from '../../ui/empty-note';
import { SearchField } from '../../ui/forms/search-field';
import { SearchHeader } from '../../ui/forms/search-header';
import { Page } from '../../ui/page';
import { CachedImageWidget } from '../../ui/pictures/cached-image-widget';
import { SelectionMark } from '../../ui/selection-mark';
import { Spinner } from '../../ui/spinner';
import { Tabs } from '../../ui/tabs';
import { buildMediaItemWidget, posterOf } from '../cards/media-cards';
import { CollectionBar } from '../collections/collection-bar';
import type { CollectionPicker } from '../collections/collection-picker';
import { getGenreNames } from '../genres';
import { LibraryStore } from '../library-store';
import type { MediaSearchResult } from './media-search';
import styles from './search-page.module.css';
import { SearchState } from './search-state';

/**
 * wanted is the key given to state.results and state.recommended; label is what the user reads,
 * also in the note for an empty tab.
 */
const tabs = [
  { wanted: 'all', label: '全部' },
  { wanted: 'movie', label: '电影' },
  { wanted: 'tv', label: '剧集' },
] as const;
type Tab = (typeof tabs)[number];

const SearchView = observer(({ state }: { state: SearchState }) => (
  <Page header={<Header state={state} />}>
    {/* The chosen tab outlives a search. */}
    <Tabs tabs={tabs.map((tab) => [tab.label, () => <Titles {...{ state, tab }} />])} />
    {state.picker && state.picker.selected.size > 0 && (
      <CollectionBar
        picker={state.picker}
        choice={state.choice}
        countText={(count) => `已选择 ${count} 项`}
      />
    )}
  </Page>
));

/**
 * While a search runs the spinner hides older results. After that query decides, not the text in
 * the field: an empty query means recommendations.
 */
const Titles = observer((props: { state: SearchState; tab: Tab }) => {
  if (props.state.isSearching) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  return props.state.query ? <Results {...props} /> : <Recommended {...props} />;
});

/**
 * One button does two jobs. With nothing chosen it searches; with 2 titles chosen the field gives
 * way to 已选择 2 项 and the button clears the choice.
 */
const Header = observer(({ state }: { state: SearchState }) => {
  const field = useRef<HTMLInputElement>(null);
  // Runs once, when the header first appears. The field that returns after a cancelled choice is
  // not focused by it.
  useEffect(() => field.current?.focus(), []);
  // Without a picker this stays 0, so the header remains a search field.
  const selected = state.picker?.selected.size ?? 0;
  return (
    <SearchHeader
      action={selected > 0 ? '取消' : '搜索'}
      isMain={selected === 0}
      onAction={() => {
        if (selected > 0) state.picker?.selected.clear();
        else inBackground(state.search());
      }}
    >
      {selected > 0 ? (
        <h1>已选择 {selected} 项</h1>
      ) : (
        <SearchField
          field={field}
          value={state.text}
          hintText="请输入搜索内容"
          onChange={(text) => state.type(text)}
          onClear={() => state.clear()}
          onSearch={() => inBackground(state.search())}
        />
      )}
    </SearchHeader>
  );
});

const Results = observer(({ state, tab }: { state: SearchState; tab: Tab }) => {
  // found is the key of the memo below, which compares by reference: results are chosen again only
  // when found is replaced by another object or the tab changes. Changing it in place would leave
  // the old results standing.
  const { found, query } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: chosen anew only when more was found
  const results = useMemo(() => state.results(tab.wanted), [found, tab]);
  // Kept for as long as the state is the same, so CardGrid is not given a new function at each
  // render. Both branches pass the positions on for highlighting, such as 2 and 3 when 地球 is found
  // in 流浪地球.
  const card = useMemo(
    () => (result: MediaSearchResult) =>
      state.picker ? (
        <SelectableResult {...{ result }} picker={state.picker} />
      ) : (
        buildMediaItemWidget(result.media, { highlightIndices: result.positions })
      ),
    [state],
  );
  // This return must stay below the hooks, since React needs them called in the same order at each
  // render.
  if (results.length === 0) {
    return <EmptyNote>{`没有找到与"${query}"相关的结果`}</EmptyNote>;
  }
  return (
    <div className={styles.grid}>
      <CardGrid
        items={results}
        card={card}
        isUnderBar={state.picker !== null}
        arrangement={query}
      />
    </div>
  );
});

/**
 * An observer for each result, so that a toggle is noticed by the card that reads isSelected and
 * Results need not render again for it.
 */
const SelectableResult = observer(
  ({ result, picker }: { result: MediaSearchResult; picker: CollectionPicker }) =>
    buildMediaItemWidget(result.media, {
      isAddMode: true,
      isSelected: picker.isSelected(result.media),
      highlightIndices: result.positions,
      onToggleSelection: () => picker.toggle(result.media),
    }),
);

const Recommended = observer(({ state, tab }: { state: SearchState; tab: Tab }) => {
  // Called during the render without a memo, so observables read in it are tracked and a change
  // redraws the tab.
  const titles = state.recommended(tab.wanted);
  if (titles.length > 0) {
    return (
      <div className={styles.recommended}>
        {titles.map((media) => (
          <RecommendedTitle key={media.path} {...{ media, state }} />
        ))}
      </div>
    );
  }
  return (
    <EmptyNote icon={<Star />}>
      暂无{tab.label}推荐
      <small>请在搜索框中输入关键词开始搜索</small>
    </EmptyNote>
  );
});

/**
 * With a picker a tap toggles the title and a mark shows its state; without one it opens the
 * details. A score of 7 reads 7.0, a missing one 0.
 */
const RecommendedTitle = observer(
  ({ media, state }: { media: ScraperMediaEntity; state: SearchState }) => {
    const { picker } = state;
    const poster = posterOf(media);
    const open = () => void appRouter.push(MediaDetailRoute({ mediaEntity: media }));
    return (
      <button
        type="button"
        className={styles.title}
        onClick={picker ? () => picker.toggle(media) : open}
      >
        <CachedImageWidget
          imageUrl={poster.url}
          fallbackUrl={poster.fallbackUrl}
          width={60}
          height={90}
          borderRadius={8}
          defaultAsset="assets/images/default_poster.png"
        />
        <span className={styles.texts}>
          <span className={styles.name}>{getTitleStr(media)}</span>
          <span>{getTipStr(media)}</span>
          <span className={styles.overview}>{media.overview?.trimStart()}</span>
        </span>
        <span className={styles.score}>{media.voteAverage?.toFixed(1) ?? '0'}</span>
        {picker && <SelectionMark isSelected={picker.isSelected(media)} />}
      </button>
    );
  },
);

/**
 * Everything but a movie is dated by firstAirDate, the same choice releaseDateOf makes for
 * sorting, so the two should change together. A missing date leaves only the genres after a blank.
 */
function getTipStr({ mediaType, releaseDate, firstAirDate, genreIds }: ScraperMediaEntity): string {
  const date = mediaType === 'movie' ? releaseDate : firstAirDate;
  return `${date ?? ''} ${getGenreNames(genreIds)}`;
}

export const SearchPage = definePage(SearchRoute, {
  // The stores are looked up when a page state is made, not when the module loads, so importing it
  // needs no registered services.
  createState({ args, scope, close }) {
    const services = {
      library: locator.get(LibraryStore),
      collections: locator.get(VideoCollections),
    };
    // Wrapped so that close is called without arguments, whatever SearchState may pass.
    return new SearchState(services, args, scope, () => close());
  },
  view: SearchView,
});
