import { defineConfig } from 'vitest/config'

// Unit tests stand beside their file and share workers; the tests in `tests/` start whole servers and
// browsers, so they run one file after the other.
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'units',
          include: ['{protocol,engine,server,systems,tools,desktop,web/src}/**/*.test.{ts,tsx}'],
        },
      },
      {
        test: {
          name: 'program',
          include: ['tests/**/*.test.ts'],
          fileParallelism: false,
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
