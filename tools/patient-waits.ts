// A wait ends as soon as what it waits for is there, however long that takes on a busy machine. Vitest has a setting for
// `expect.poll`, and none for these two, which else give up after a second.
import { vi } from 'vitest'

type Options = Parameters<typeof vi.waitFor>[1]

const patient = (options: Options) =>
  typeof options === 'number' ? options : { timeout: 15_000, ...options }

const { waitFor, waitUntil } = vi
vi.waitFor = (check, options) => waitFor(check, patient(options))
vi.waitUntil = (check, options) => waitUntil(check, patient(options))
