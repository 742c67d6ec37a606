import { defineConfig } from 'vitest/config'

// Unit tests stand beside their file and share workers; the tests in `tests/` start whole servers and
// browsers, so they run one file after the other.
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'units',
          // Some start threads or work out slow hashes, and so wait for a busy machine.
          testTimeout: 20_000,
          // Every wing, so that a new one is tested without being named here.
          include: ['**/*.test.{ts,tsx}'],
          exclude: ['tests/**', '{node_modules,build,dist,data}/**'],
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
