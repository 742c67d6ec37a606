import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

const server = `http://localhost:${process.env.PORT || 31337}`

export default defineConfig({
  plugins: [react()],
  // Where the public service is, for a page that some other server sends.
  envPrefix: ['VITE_', 'QUORVELL_SERVICE'],
  build: {
    target: 'es2023',
    assetsInlineLimit: 0,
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
