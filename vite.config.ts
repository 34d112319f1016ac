import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

const ownIcons = fileURLToPath(new URL('src/ui/pictures/svg-icon.tsx', import.meta.url));

export default defineConfig({
  plugins: [react()],
  // Of the icon library the app takes the drawings, not its way to style them.
  resolve: { alias: { '@mui/material/SvgIcon': ownIcons } },
  build: {
    target: 'es2023',
    sourcemap: false,
    chunkSizeWarningLimit: 700,
    // A style sheet that arrives later makes the browser look at all elements again.
    cssCodeSplit: false,
    // The host is near. Announcing what a page's code imports takes the page longer than it saves.
    modulePreload: {
      resolveDependencies: (_, files, { hostType }) => (hostType === 'html' ? files : []),
    },
  },
  server: { host: '127.0.0.1' },
});
