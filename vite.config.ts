import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  root: 'src/app',
  envDir: '../..',
  plugins: [react(), tailwindcss()],
  worker: { format: 'es' },
  cacheDir: '../../.cache/vite',
  server: { fs: { allow: [import.meta.dirname] } },
  build: {
    target: 'esnext',
    outDir: '../../dist/page',
    emptyOutDir: true,
    chunkSizeWarningLimit: 2000,
    license: { fileName: 'licences.md' },
  },
})
