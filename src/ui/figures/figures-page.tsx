/*
 * Draws a page of statistics: a large ring for the whole, a small one for each part, the sources
 * and a button to clear. `FiguresPage` shows a spinner until the figures are there and then hands
 * everything to `Body`. All percentages go through `shareOf`, which keeps them between 0 and 1.
 * `latestText` makes a line of text from moments in time, in the form that suits `latest`.
 */
import ChevronRight from '~icons/ic/round-chevron-right';
import { EmptyNote } from '../empty-note';
import { Page } from '../page';
import { AssetPicture } from '../pictures/asset-picture';
import { Ring } from '../ring';
import { Spinner } from '../spinner';
import styles from './figures-page.module.css';

interface Part {
  /**
   * Also the React key among the parts, so no two parts may share it.
   */
  readonly label: string;
  readonly count: number;
  /** How many of them were watched or heard. */
  readonly used: number;
}

/** What a library holds, and how much of it the user knows. */
export interface Figures {
  /**
   * Fills the large ring and the two percentages under it; it is taken as given, not summed from
   * `parts`.
   */
  readonly whole: Part;
  readonly parts: readonly Part[];
  /** When something came last. */
  readonly latest: string;
}

/**
 * Name and icon together are the React key of a row, so two sources may share one of them but not
 * both.
 */
interface Source {
  readonly name: string;
  readonly icon: string;
}

interface FiguresPageProps<S extends Source> {
  title: string;
  caption: string;
  /** Null until they are known. */
  figures: Figures | null;
  /** What was done with a film or a song: "观看". */
  verb: string;
  /**
   * When empty, the heading goes away together with the list.
   */
  sources: readonly S[];
  /**
   * Gets the very object from `sources`, in the caller's own type, which is why the page is
   * generic.
   */
  openSource: (source: S) => void;
  clear: { readonly label: string; readonly run: () => void };
  onBack: () => void;
}

export const FiguresPage = <S extends Source>(props: FiguresPageProps<S>) => (
  <Page title={props.title} onBack={props.onBack}>
    {props.figures ? (
      <Body {...props} figures={props.figures} />
    ) : (
      <EmptyNote>
        <Spinner />
      </EmptyNote>
    )}
  </Page>
);

const Body = <S extends Source>(props: FiguresPageProps<S> & { figures: Figures }) => {
  const { figures, verb, sources, openSource, clear } = props;
  const { whole, parts, latest } = figures;
  // The same count with the rest as `used`, so that `percent` serves both sides. With 12 used of
  // 10 the rest is -2, which `shareOf` turns into 0 while the whole shows 100.
  const unused = { ...whole, used: whole.count - whole.used };
  return (
    <div className={styles.body}>
      <h2>{props.caption}</h2>
      <section className={styles.card}>
        <Ring share={shareOf(whole)} size={200} stroke={15} sweep={270}>
          <b className={styles.total}>{whole.count}</b>
          <small>{whole.label}</small>
        </Ring>
        <p className={styles.shares}>
          <span>
            未{verb} {percent(unused)}%
          </span>
          <span>
            {percent(whole)}% 已{verb}
          </span>
        </p>
        <div className={styles.parts}>
          {parts.map((part) => (
            <div key={part.label}>
              <Ring share={shareOf(part)} size={100} stroke={8}>
                <b>{Math.trunc(shareOf(part) * 100)}%</b>
                <small>已{verb}</small>
              </Ring>
              <b>{part.count}</b>
              <small>{part.label}</small>
            </div>
          ))}
        </div>
        <p className={styles.latest}>{latest}</p>
      </section>
      {sources.length > 0 && (
        <>
          <h2>文件源</h2>
          <section className={styles.sources}>
            {sources.map((source) => (
              <button
                key={`${source.icon} ${source.name}`}
                type="button"
                onClick={() => openSource(source)}
              >
                <AssetPicture name={source.icon} size={24} />
                <span>{source.name}</span>
                <ChevronRight />
              </button>
            ))}
          </section>
        </>
      )}
      <button type="button" className={styles.clear} onClick={clear.run}>
        {clear.label}
      </button>
    </div>
  );
};

/** Two files of one title count twice, and its being watched once: the share stays a share. */
function shareOf({ used, count }: Part): number {
  // A count of 0 would divide to NaN, so it answers 0. 3 used of 2 gives 1.
  return count < 1 ? 0 : Math.min(1, Math.max(0, used / count));
}

function percent(part: Part): number {
  // Rounds to the nearest, so 2 of 3 reads 67; the small rings cut the fraction off and read 66.
  return Math.round(shareOf(part) * 100);
}

/** The newest of these moments, in milliseconds. */
export function latestText(createdAt: Iterable<number | null>): string {
  // A missing moment counts as 0, so an empty list and one of nothing but nulls both end in the
  // text for no data.
  let latest = 0;
  for (const time of createdAt) latest = Math.max(latest, time ?? 0);
  if (latest < 1) return '暂无数据';
  const date = new Date(latest);
  const two = (value: number) => String(value).padStart(2, '0');
  // Months count from 0, hence the 1 added: March is 2 and becomes "03". Date and time are those
  // of the device's time zone.
  const day = `${date.getFullYear()}年${two(date.getMonth() + 1)}月${two(date.getDate())}日`;
  return `${day} ${two(date.getHours())}:${two(date.getMinutes())}`;
}
