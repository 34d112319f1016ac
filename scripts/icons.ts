import { fileURLToPath } from 'node:url';
import icons from 'unplugin-icons/vite';

const root = fileURLToPath(new URL('..', import.meta.url));
const maker = `${root}src/ui/pictures/svg-icon.tsx`;

/** Makes a component of each icon that is imported as `~icons/ic/<name>`: its shapes, drawn by us. */
export const iconComponents = () =>
  icons({
    collectionsNodeResolvePath: root,
    compiler: {
      extension: 'js',
      compiler: (svg) => `import { createSvgIcon } from ${JSON.stringify(maker)};
export default createSvgIcon(${JSON.stringify(shapesOf(svg))});`,
    },
  });

/** The colour is left out: it is the style sheet's, or that of the drawing the icon is part of. */
function shapesOf(svg: string) {
  return [...svg.matchAll(/<(path|circle)((?: [\w-]+="[^"]*")*)\/>/g)].map(
    ([, element, attributes = '']) => [
      element,
      Object.fromEntries(
        [...attributes.matchAll(/([\w-]+)="([^"]*)"/g)]
          .map(([, name = '', value = '']) => [name, value])
          .filter(([name]) => name !== 'fill'),
      ),
    ],
  );
}
