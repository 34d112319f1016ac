/*
 * Lists the kinds of source that can be added, in three titled groups, and starts the adding when
 * one is tapped. The content type in the page's arguments sets the title, narrows the kinds
 * through kindsOf, and goes on to addSource with the chosen kind. Guide below the groups depends
 * on the current user's info instead, and observes it apart from the list.
 */
import { observer } from 'mobx-react-lite';
import ChevronRight from '~icons/ic/round-chevron-right';
import { locator } from '../app/locator';
import { appRouter } from '../app/navigator';
import { definePage, type PageContext } from '../app/page';
import { CurrentUser } from '../backend/current-user';
import { inBackground } from '../base/in-background';
import { AddDeviceRoute, type ContentType, WebRoute } from '../routes/routes';
import type { SourceFamily } from '../sources/accounts/source-kind';
import { sourceKinds } from '../sources/accounts/source-kinds';
import { Page } from '../ui/page';
import { AssetPicture } from '../ui/pictures/asset-picture';
import { CachedImageWidget } from '../ui/pictures/cached-image-widget';
import styles from './add-device-page.module.css';
import { addSource } from './open-source';

type Context = PageContext<{ contentType: ContentType }>;

/**
 * The order here is the order on the page. A family that no group names would not be offered,
 * since kindsOf looks only for the families it is given.
 */
const groups: { title: string; families: SourceFamily[] }[] = [
  { title: '本地存储', families: ['phone'] },
  { title: '网盘存储', families: ['drive'] },
  { title: '网络存储', families: ['share', 'server'] },
];

/** Nobody scans a media server for songs. */
function kindsOf(families: readonly SourceFamily[], contentType: ContentType) {
  // For music, the third group asks for 'share' and 'server' but gets the 'share' kinds alone; for
  // other content it gets both. The order of sourceKinds is kept within a group.
  return sourceKinds.filter(
    ({ family }) => families.includes(family) && !(family === 'server' && contentType === 'music'),
  );
}

/** Every kind of source that can be added. */
const AddDeviceView = ({ state: { args, close } }: { state: Context }) => (
  <Page title={args.contentType === 'music' ? '添加音乐资源' : '添加资源'} onBack={() => close()}>
    <div className={styles.list}>
      {groups.map(({ title, families }) => (
        <section key={title}>
          <h2>{title}</h2>
          <div className={styles.group}>
            {kindsOf(families, args.contentType).map((kind) => (
              <button
                key={kind.type}
                type="button"
                className={styles.entry}
                onClick={() => inBackground(addSource(kind, args.contentType))}
              >
                <AssetPicture name={kind.icon} size={24} />
                <span>{kind.label}</span>
                <ChevronRight />
              </button>
            ))}
          </div>
        </section>
      ))}
      <Guide />
    </div>
  </Page>
);

/** The maker's page for beginners, when the account names one. */
const Guide = observer(() => {
  const { info } = locator.get(CurrentUser);
  // Without an info both names come out undefined, so the check below covers that case too.
  const { sourceLibraryUrl: url, sourceLibraryImage: picture } = info ?? {};
  // The button needs a picture to show and an address to open, so one without the other shows
  // nothing.
  if (!url || !picture) return null;
  return (
    <button
      type="button"
      className={styles.guide}
      aria-label="新手必看"
      onClick={() => void appRouter.push(WebRoute({ url, title: '新手必看' }))}
    >
      <CachedImageWidget imageUrl={picture} />
    </button>
  );
});

export const AddDevicePage = definePage(AddDeviceRoute, {
  // The page keeps no state of its own: the context itself is handed on, and the view reads args
  // and close from it.
  createState: (context) => context,
  view: AddDeviceView,
});
