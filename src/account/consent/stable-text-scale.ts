/**
 * Runs in the consent page: its text keeps one size, whatever the phone's settings and the page's
 * own styles say. Running it again changes nothing.
 */
export const applyStableWebTextScale = `(() => {
  try {
    const byId = (id) => document.getElementById(id);
    const create = (name) => document.head.appendChild(document.createElement(name));

    const viewportId = '__velmora_webdialog_viewport_fix__';
    let viewport = byId(viewportId) || document.querySelector('meta[name="viewport"]');
    if (!viewport) {
      viewport = create('meta');
      viewport.name = 'viewport';
    }
    viewport.id = viewportId;
    viewport.content = 'width=device-width, initial-scale=1.0, maximum-scale=1.0, user-scalable=no';

    const styleId = '__velmora_webdialog_textscale_fix__';
    const style = byId(styleId) || create('style');
    style.id = styleId;
    style.textContent =
      'html, body { margin: 0 !important; padding: 4px 8px !important; -webkit-text-size-adjust: 100% !important; text-size-adjust: 100% !important; }' +
      'body * { font-size: 15px !important; line-height: 1.5 !important; }' +
      'img, table, div, p, span { max-width: 100% !important; box-sizing: border-box !important; }';
  } catch (error) {}
})()`;
