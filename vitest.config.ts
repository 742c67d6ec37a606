import { env } from 'node:process'
import { defineConfig } from 'vitest/config'

// Dates read the same for everybody who runs the tests.
Object.assign(env, { TZ: 'UTC', LC_ALL: 'C.UTF-8' })

/**
 * Each step has a limit of its own, and ends as soon as what it waits for is there. On a busy machine a whole test may
 * take long, though every step comes: its limit only ends what hangs.
 */
const patient = {
  expect: { poll: { timeout: 15_000 } },
  testTimeout: 300_000,
  hookTimeout: 300_000,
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
        },
      },
    ],
  },
})
