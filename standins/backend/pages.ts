/*
 * Serves the app's text pages, the banners that lead to them, each user's settings, and the skip
 * points of a film or episode. The page table feeds both the page route and the titles in the
 * recommendations. Settings go through the store under the user and the configType; skip points
 * are worked out from the duration in the request.
 */
import { Reply } from '../frame/reply';
import type { StandinServer } from '../frame/server';
import type { Store } from '../frame/store';
import { refusal, success } from './envelope';
import type { MediaApi } from './media-api';
import { page } from './policies';
import type { Titles } from './titles/titles';

/**
 * A key here is also the last part of the page's address and, for recommended pages, the name of
 * the banner picture.
 */
const pages: Record<string, { title: string; text: string }> = {
  guide: {
    title: '新手必看',
    text: `# 一、添加片源

在“添加”页选择手机存储、局域网共享、网盘或媒体服务器。

# 二、选择文件夹

打开片源，勾选放影片的文件夹，点击“整理”。应用会按文件名匹配海报和简介。

# 三、给文件取个好名字

电影：片名 (年份).mkv。剧集：片名/第一季/01.mkv。名字越规整，匹配越准确。`,
  },
  share: { title: '维莫拉播放器', text: '把散落各处的影片，整理成你自己的放映厅。' },
  festival: {
    title: '经典老片放映周',
    text: `从《月球旅行记》到《小城之春》，这些影片的版权早已归于大众。

# 怎么看

把影片文件放进任意片源，整理之后，它们就会带着海报出现在你的片库里。`,
  },
  welcome: { title: '新用户福利', text: '登录满七天，即可领取一份精选海报壁纸。' },
};

/** What the maker's editors choose for the app's pages, the child mode, and skip points. */
export function servePages(
  api: MediaApi,
  server: StandinServer,
  store: Store,
  titles: Titles,
): void {
  // Registered on the server itself, not through the media API, so a page opens without credential
  // or token.
  server.route('GET', '/pages/:name', ({ params }) => {
    const found = pages[params.name ?? ''];
    return found ? Reply.text(page(found), 'text/html') : new Reply(404, '没有这个页面');
  });

  api.forUser('GET', '/mediaplay/recommend/list', (_, { address }) => {
    const item = (name: string, endtime: string | null = null) => ({
      name: pages[name]?.title,
      recommendUrl: `${address}/t/p/original/banner/${name}.jpg`,
      actionType: 'h5',
      actionValue: `${address}/pages/${name}`,
      endtime,
    });
    return success([
      { position: 'phoneFileLibrary', items: [item('festival'), item('guide')] },
      { position: 'phoneMine', items: [item('guide')] },
      { position: 'phoneWelfareCenter', items: [item('welcome', '2027-12-31')] },
    ]);
  });

  // A setting that was never stored is a success with null, not a refusal.
  api.forUser('POST', '/mediaplay/userSettingConfig/get', ({ userId }, { query }) =>
    success(store.get('setting', userId, query.get('configType') ?? '') ?? null),
  );
  api.forUser('POST', '/mediaplay/userSettingConfig/addOrUpdate', ({ userId }, { query }) => {
    try {
      // Parsed before anything is stored. A missing value is read as empty text, which is not
      // JSON, so it ends in the refusal and the old setting stays.
      const value: unknown = JSON.parse(query.get('configValue') ?? '');
      store.put('setting', userId, query.get('configType') ?? '', value);
      return success();
    } catch {
      return refusal('设置格式错误');
    }
  });

  api.forUser('GET', '/mediaplay/media/getMediaTimestamp', (_, { query }) => {
    const type = query.get('mediaType') ?? '';
    const duration = Number(query.get('duration') ?? 0);
    // A missing duration counts as 0 and is refused, as there would be nothing to take shares of.
    if (!titles.byId(type, Number(query.get('mediaId'))) || duration <= 0) {
      return refusal('暂无片头片尾信息', 404);
    }
    // Shares of the whole, so that short test films have them too.
    const at = (share: number) => Math.round(duration * share);
    // The duration is in milliseconds, as it is used for end_ms unchanged. For 100000, a series
    // gets an intro from 2000 to 5000 and credits from 95000; a film gets no intro. A season or
    // episode of 0 is told as null.
    return success({
      tmdb_id: Number(query.get('mediaId')),
      type,
      season: Number(query.get('season')) || null,
      episode: Number(query.get('episode')) || null,
      intro: type === 'tv' ? [{ start_ms: at(0.02), end_ms: at(0.05) }] : [],
      recap: [],
      credits: [{ start_ms: at(0.95), end_ms: duration }],
      preview: [],
    });
  });
}
