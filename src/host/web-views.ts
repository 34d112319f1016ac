import type { ChannelSource } from './facilities';
import type { WebView, WebViewEvent, WebViewOptions, WebViews } from './host';

/** Pages of other servers. The host draws them over the app's page and asks before it navigates. */
export function webViews(channels: ChannelSource): WebViews {
  const channel = channels.methodChannel('host.web_view');
  const open = new Map<number, WebViewOptions>();
  let nextId = Date.now();

  channel.setHandler(async (method, args) => {
    const { id, url } = args as { id: number; url: string };
    const options = open.get(id);
    if (method === 'allow') return (await options?.allow?.(url)) ?? options !== undefined;
    if (method !== 'event') return null;
    options?.onEvent?.((args as { event: WebViewEvent }).event);
    return null;
  });

  return {
    async open(options): Promise<WebView> {
      const id = nextId++;
      const { allow: _allow, onEvent: _onEvent, ...look } = options;
      open.set(id, options);
      await channel.invoke('open', { id, ...look });
      const tell = (method: string, args?: object) => {
        // The view is gone when the host cannot be reached, so there is nothing left to tell.
        channel.invoke(method, { id, ...args }).catch(() => {});
      };
      return {
        load: (url) => channel.invoke('load', { id, url }),
        reload: () => channel.invoke('reload', { id }),
        run: (script) => channel.invoke('run', { id, script }),
        goBack: () => channel.invoke('goBack', { id }),
        place: (frame) => tell('place', frame),
        setVisible: (visible) => tell('setVisible', { visible }),
        close: () => {
          if (open.delete(id)) tell('close');
        },
      };
    },
    clearData: () => channel.invoke('clearData'),
  };
}
