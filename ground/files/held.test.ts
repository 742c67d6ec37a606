import { expect, test } from 'vitest'
import { inAMoment, whenFree } from './held.ts'

/** Fails so many times. */
function failing(code: string, times: number) {
  let left = times
  return () => {
    left -= 1
    if (left >= 0) throw Object.assign(new Error(code), { code })
    return 'done'
  }
}

test.each([inAMoment, whenFree])(
  '%o tries again what another program holds, and nothing else',
  async (act) => {
    expect(await act(failing('EPERM', 2))).toBe('done')
    const full = failing('ENOSPC', 1)
    await expect(async () => act(full)).rejects.toThrow('ENOSPC')
    expect(full()).toBe('done')
  },
)
