import { defineConfig } from 'vite';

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
  'motion',
  'motion/react',
  'react-virtuoso',
];

export default defineConfig({
  resolve: pageResolve,
  optimizeDeps: { include: pageDependencies },
  oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
  build: { outDir: 'dist/page', emptyOutDir: true, target: 'es2023' },
});
