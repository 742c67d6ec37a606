// A wait ends as soon as what it waits for is there, however long that takes on a busy machine. Vitest has a setting for
// `expect.poll`, and none for this one, which else gives up after a second.
import { vi } from 'vitest'

const { waitFor } = vi
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout: 15_000, ...options })
