/*
 * Serves the policy documents of the app as HTML pages, chosen by the policyType in the query. The
 * texts are constants in a table, and page turns one into headings and paragraphs on each request.
 * The texts link to one another through the same route, so a key in the table and the type named
 * in a link must stay equal.
 */
import { Reply } from '../frame/reply';
import type { StandinServer } from '../frame/server';

interface Document {
  title: string;
  /** Paragraphs; one that begins with "# " is a heading. */
  text: string;
}

/**
 * The address has no host, so it works wherever the page was loaded from. page inserts the text as
 * it stands, which lets this markup reach the browser as a link.
 */
const link = (type: string, name: string) =>
  `<a href="/privacypolicy/api/getLastPolicy?policyType=${type}">《${name}》</a>`;

/**
 * The keys are the values that the app sends as policyType.
 */
const documents: Record<string, Document> = {
  velmora_private_popup: {
    title: '用户协议和隐私保护',
    text: `欢迎使用维莫拉播放器。请在使用前阅读${link('velmora_user_service', '用户协议')}和${link('velmora_private', '隐私条款')}。

为了向你提供服务，我们会在你同意后处理以下信息：

一、手机号码，用于登录和找回你的账号。

二、你主动选择扫描的文件夹里的文件名称，用于匹配影片资料。我们不会上传影片本身。

三、播放记录、收藏和合集，用于在你的多台设备之间同步。

你可以随时在“关于”页面注销账号，与账号有关的数据会一并删除。

点击“同意”即表示你已阅读并接受上述内容；点击“不同意”将退出应用。`,
  },
  velmora_private: {
    title: '隐私条款',
    text: `更新日期：2026年1月1日

# 一、我们处理哪些信息

登录时：手机号码和短信验证码，或微信授权返回的标识。

使用片库时：你选择的文件夹中视频和音乐文件的名称与路径，用来查找片名、海报、简介和演职员资料。文件内容始终留在你自己的设备、网盘或服务器上。

同步时：播放进度、收藏、合集，以及你添加的片源的连接资料，让新设备登录后即可继续观看。

登录设备：设备名称、设备标识和最近登录时间，供你查看和移除。

# 二、我们如何保护这些信息

数据经加密连接传输，仅用于上面列出的功能。我们不出售你的个人信息，也不会用它投放个性化广告。

# 三、权限

存储权限用于读取本机视频；相机权限用于扫描电视端登录二维码。拒绝授权不影响其他功能。

# 四、你的权利

你可以查看和修改昵称，清空播放记录，删除片源，移除登录设备，或注销账号。注销后，服务器上的数据会立即删除且无法恢复。

# 五、联系我们

如有疑问，请写信至“关于”页面中的邮箱，我们会在十五个工作日内答复。`,
  },
  velmora_user_service: {
    title: '用户协议',
    text: `更新日期：2026年1月1日

# 一、服务内容

维莫拉播放器帮助你整理和播放你自己的视频与音乐。它可以连接手机存储、局域网共享、网盘和媒体服务器，并为其中的文件匹配资料。

# 二、你的账号

账号由你本人使用。请妥善保管手机和验证码；发现异常登录时，可在“登录设备管理”中移除该设备。

# 三、使用规范

你应当对自己添加的内容拥有合法的使用权。请勿利用本服务传播侵权或违法内容。

# 四、资料的准确性

影片资料根据文件名称自动匹配，可能出现偏差。你可以随时手动修改。

# 五、服务的变更与终止

我们可能更新功能，并在重要变更前通知你。你可以随时停止使用并注销账号。

# 六、责任

我们尽力保持服务稳定，但不对网络、网盘或第三方服务器造成的中断负责。`,
  },
};

/** The maker's policy documents, as pages. */
export function servePolicies(server: StandinServer): void {
  server.route('GET', '/privacypolicy/api/getLastPolicy', ({ query }) => {
    // A type without an entry ends in the 404 below, as does a request that names none.
    const document = documents[query.get('policyType') ?? ''];
    return document ? Reply.text(page(document), 'text/html') : new Reply(404, '没有这份文件');
  });
}

export function page({ title, text }: Document): string {
  // Blank lines separate the blocks, so a heading needs one after it, or the text that follows
  // would become part of the heading.
  const paragraphs = text.split('\n\n').map((paragraph) => {
    const heading = paragraph.startsWith('# ');
    return heading ? `<h2>${paragraph.slice(2)}</h2>` : `<p>${paragraph}</p>`;
  });
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
body { max-width: 42em; margin: 0 auto; padding: 20px; color: #343434;
  font: 16px/1.75 system-ui, "PingFang SC", "Noto Sans CJK SC", sans-serif; }
h2 { margin: 1.6em 0 .4em; font-size: 1.1em; }
p { margin: .6em 0; }
a { color: #ff6b35; text-decoration: none; }
</style>
</head>
<body>
${paragraphs.join('\n')}
</body>
</html>`;
}
