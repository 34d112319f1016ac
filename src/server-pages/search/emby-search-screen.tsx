/*
 * Shows a search field and two tabs with the films and series that were found. Typing goes
 * straight into ServerSearchState, and a search starts from the header's action or from the field.
 * The results follow the last answered query and not the text being typed, so both tabs stay as
 * they are until a new search begins.
 */
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import SearchIcon from '~icons/ic/round-search';
import { definePage } from '../../app/page';
import { inBackground } from '../../base/in-background';
import { EmbySearchRoute } from '../../routes/routes';
import { CardGrid } from '../../ui/cards/card-grid';
import { EmptyNote } from '../../ui/empty-note';
import { SearchField } from '../../ui/forms/search-field';
import { SearchHeader } from '../../ui/forms/search-header';
import { Page } from '../../ui/page';
import { Spinner } from '../../ui/spinner';
import { Tabs } from '../../ui/tabs';
import { useGridCard } from '../server-cards';
import { serverPageServices } from '../server-page-services';
import styles from './emby-search-screen.module.css';
import { ServerSearchState } from './server-search-state';

interface SearchProps {
  state: ServerSearchState;
}

const EmbySearchView = observer(({ state }: SearchProps) => {
  const field = useRef<HTMLInputElement>(null);
  // The empty list of dependencies gives the field the focus once, when the page opens, and not
  // after each search.
  useEffect(() => field.current?.focus(), []);
  const search = () => inBackground(state.search());
  return (
    <Page
      header={
        <SearchHeader action="搜索" isMain onAction={search}>
          <SearchField
            field={field}
            value={state.text}
            hintText="请输入搜索内容"
            onChange={state.type}
            onClear={() => state.type('')}
            onSearch={search}
          />
        </SearchHeader>
      }
    >
      {/* The chosen tab outlives a search. */}
      <Tabs
        tabs={[
          ['电影', () => <Results state={state} kind="movies" />],
          ['剧集', () => <Results state={state} kind="series" />],
        ]}
      />
    </Page>
  );
});

const Results = observer(({ state, kind }: SearchProps & { kind: 'movies' | 'series' }) => {
  const { connection, services, query } = state;
  // Both lists come from the same search, so the other tab needs no request of its own.
  const items = state[kind];
  // Called before the early returns, as hooks must be, even while the connection is still null.
  // Cards are drawn only when there are items, and a search needs the connection to find them.
  const card = useGridCard({ connection: connection!, servers: services.servers });
  // Former results are hidden during a search but not thrown away: after a failed one they appear
  // again.
  if (state.isSearching) {
    return (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    );
  }
  if (items.length === 0) {
    // query is empty until a search has been answered, so the first note asks for a keyword and
    // does not claim that nothing was found.
    return (
      <EmptyNote icon={<SearchIcon />}>
        {query ? `没有找到与"${query}"相关的结果` : '请输入搜索关键词'}
      </EmptyNote>
    );
  }
  return (
    <div className={styles.grid}>
      <CardGrid items={items} card={card} isUnderBar={false} />
    </div>
  );
});

export const EmbySearchScreen = definePage(EmbySearchRoute, {
  createState: (context) => new ServerSearchState(serverPageServices(), context),
  view: EmbySearchView,
});
