import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

export default defineConfig({
  root: 'src',
  envDir: '..',
  plugins: [react(), tailwindcss()],
  worker: { format: 'es' },
  cacheDir: '../.cache/vite',
  build: { target: 'esnext', outDir: '../dist/page', emptyOutDir: true, chunkSizeWarningLimit: 2000 },
})
