import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'
import { TARGETS } from './oldest-browsers.mjs'

const server = `http://localhost:${process.env.PORT || 31337}`

/** The page asks for it first of all, and should wait for nothing more than itself. */
const oldBrowser = {
  name: 'old browser',
  transformIndexHtml: (page: string) =>
    page.replace(
      ' src="/old-browser.js">',
      () => `>${readFileSync(join(import.meta.dirname, 'public/old-browser.js'), 'utf8')}`,
    ),
}

export default defineConfig({
  plugins: [react(), oldBrowser],
  // Where the public service is, for a page that some other server sends.
  envPrefix: ['VITE_', 'QUORVELL_SERVICE'],
  build: {
    target: TARGETS,
    assetsInlineLimit: 0,
    // In kB. A third of that is sent: the table comes as one file, and fast.
    chunkSizeWarningLimit: 600,
    rolldownOptions: {
      output: {
        // The service's own pages name the fonts too, so those keep their names.
        assetFileNames: ({ names }) =>
          names[0]?.endsWith('.woff2') ? 'assets/[name][extname]' : 'assets/[name]-[hash][extname]',
      },
    },
  },
  server: {
    port: 5173,
    proxy: {
      // With the address the page was asked from: the server takes a backup from no other site's page.
      '/api': { target: server },
      '/relay': server,
      '/socket.io': { target: server, ws: true },
    },
  },
})
