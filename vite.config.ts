import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { iconComponents } from './scripts/icons.ts';

export default defineConfig({
  plugins: [react(), iconComponents()],
  build: {
    target: 'es2023',
    sourcemap: false,
    chunkSizeWarningLimit: 900,
    // A style sheet that arrives later makes the browser look at all elements again.
    cssCodeSplit: false,
    // The host is near. Announcing what a page's code imports takes the page longer than it saves.
    modulePreload: {
      resolveDependencies: (_, files, { hostType }) => (hostType === 'html' ? files : []),
    },
  },
  server: { host: '127.0.0.1' },
});
