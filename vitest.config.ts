import { defineConfig } from 'vitest/config'

/** What a test waits for may take long on a busy machine, and a wait ends as soon as it is there. */
const patient = {
  expect: { poll: { timeout: 15_000 } },
  setupFiles: 'tools/patient-waits.ts',
}

// Unit tests stand beside their file and share workers. The tests in `tests/` start whole servers and browsers, so
// they come after them, a few files at a time.
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'units',
          ...patient,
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
          globalSetup: 'tools/before-program-tests.mjs',
          ...patient,
          include: ['tests/**/*.test.ts'],
          maxWorkers: '40%',
          sequence: { groupOrder: 1 },
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
})
