import { defineConfig } from 'vite';
import { replaceViews } from './scripts/replace_views.ts';
import { scrambleTextTables } from './scripts/scramble_text_tables.ts';
import { startFiles } from './scripts/start_files.ts';

/** Libraries made for React run on preact. One copy of each, or hooks fail. */
export const pageResolve = {
  alias: {
    react: 'preact/compat',
    'react-dom': 'preact/compat',
    'react-dom/client': 'preact/compat/client',
    'react/jsx-runtime': 'preact/jsx-runtime',
    'react/jsx-dev-runtime': 'preact/jsx-runtime',
  },
  dedupe: ['preact', '@preact/signals-core'],
};

export const pageDependencies = [
  'preact',
  'preact/hooks',
  'preact/compat',
  'preact/jsx-runtime',
  'preact/jsx-dev-runtime',
  '@preact/signals',
  '@preact/signals-core',
  'react-virtuoso',
  'agora-rtc-sdk-ng/min',
  'birpc',
  'centrifuge/build/protobuf',
  'fflate',
  'gifenc',
  'hls.js/light',
  'mpegts.js',
  'protobufjs/minimal',
  'qrcode',
  '@noble/hashes/hmac.js',
  '@noble/hashes/legacy.js',
  '@noble/hashes/sha2.js',
  '@noble/hashes/utils.js',
];

export default defineConfig({
  base: './', // the host serves the page from a folder with a secret name
  plugins: [
    replaceViews(),
    scrambleTextTables(),
    startFiles(
      {
        first: ['src/main.tsx'],
        gateway: ['src/net/service_gateway.ts'],
        sign_in: ['src/screens/sign_in/two_mode_sign_in_page.tsx', 'src/screens/web/web_page_screen.tsx'],
        signed_in: ['src/app/account_holders.ts', 'src/screens/home/home_page.tsx'],
      },
      {
        home_tabs: [
          'src/screens/feed/feed_pager_page.tsx',
          'src/screens/series/series_grid_tab.tsx',
          'src/screens/inbox/inbox_tab.tsx',
          'src/screens/home/profile_tab_page.tsx',
        ],
        room: ['src/live_room/page/live_room_page.tsx', 'src/screens/inbox/nested_page_sheet.tsx'],
      },
    ),
  ],
  worker: { format: 'es', plugins: () => [scrambleTextTables()] },
  resolve: pageResolve,
  optimizeDeps: { include: pageDependencies },
  oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
  // Several people may work side by side, each on a port of their own.
  cacheDir: `dist/${process.env.PORT || 4400}/vite`,
  server: { watch: { ignored: ['**/dist/**', '**/.data*/**'] } },
  build: {
    outDir: 'dist/page',
    emptyOutDir: true,
    target: 'chrome120',
    modulePreload: { polyfill: false },
    // The content policy takes pictures written into the code, but no fonts.
    assetsInlineLimit: (file) => (/\.woff2?$/.test(file) ? false : undefined),
    reportCompressedSize: false,
    chunkSizeWarningLimit: 1100, // the library for calls is one file of 1 MB
  },
});
