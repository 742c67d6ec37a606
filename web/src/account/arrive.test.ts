import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { arrive } from './arrive.ts'

const ann = { id: 'ann', email: 'a•••@example.org' }
const moved = { ...ann, email: 'a•••@new.example' }
const bea = { id: 'bea', email: 'b•••@example.org' }

const agree = vi.fn(() => false)
beforeEach(() => void vi.stubGlobal('confirm', agree))
afterEach(() => void vi.unstubAllGlobals())

/** Opens an address where Ann is signed in, and answers every mailed link as given. */
async function open(search: string, answer: object, captchaSiteKey: string | null = null) {
  const asked: string[] = []
  const origin = 'https://play.example'
  const location = { origin, pathname: '/', search, replace: vi.fn() }
  vi.stubGlobal('location', location)
  vi.stubGlobal('history', {
    replaceState() {
      location.search = ''
    },
  })
  vi.stubGlobal('fetch', async (address: string) => {
    if (address.endsWith('/me')) return new Response(JSON.stringify({ account: ann }))
    asked.push(address)
    return new Response(JSON.stringify(answer), { status: 'error' in answer ? 400 : 200 })
  })
  const arrival = await arrive({ enabled: true, captchaSiteKey })
  return { ...arrival, asked, location }
}

test.each([
  ['?signin=1&cancel-email=2&reset=3', { account: bea }, bea, 'Signed in from'],
  ['?signin=1', { error: 'Expired.' }, ann, 'Expired.'],
  ['?signin=1', { error: undefined }, ann, 'That link didn’t work.'],
  ['?confirm-email=1', { ok: true, account: moved }, moved, 'on its new address'],
  ['?confirm-email=1', { ok: true, account: bea }, ann, 'on its new address'],
  ['?undo-email=1', { ok: true, message: 'Back.' }, null, 'Back.'],
  ['?verify=1', { ok: true, account: moved }, moved, 'Email confirmed'],
  ['?verify=1', { ok: true, account: bea }, ann, 'Email confirmed'],
])(
  '%s, answered %j, leaves the right person signed in',
  async (search, answer, account, notice) => {
    const arrival = await open(search, answer)
    expect(arrival).toMatchObject({ account, notice: expect.stringContaining(notice), open: null })
    expect(arrival.asked).toHaveLength(1)
    expect(arrival.location.search).toBe('')
  },
)

test.each(['signin', 'undo-email'])('a %s link signs nobody out who says no', async (key) => {
  const arrival = await open(`?${key}=1`, { error: 'Somebody else.', signsOut: 'Ann' })
  expect(arrival).toMatchObject({ account: ann, notice: '', location: { search: '' } })
  expect(arrival.asked).toHaveLength(1)
})

test('the shop can lead to somebody’s billing address, and they find back to it', async () => {
  const arrival = await open('?from=%2Fshop&profile', {})
  const addressFor = 'https://play.example/shop'
  expect(arrival).toMatchObject({ open: { addressFor }, location: { search: '' } })
})

test('a new password is set where the bot check may run, and at the gate when there is none', async () => {
  const here = await open('?reset=1', {})
  expect(here).toMatchObject({ account: null, open: { reset: '1' }, location: { search: '' } })
  const { location, open: opened } = await open('?reset=1', {}, 'a key')
  expect(location.replace).toHaveBeenCalledWith('/forgotten-password?reset=1')
  expect(opened).toBeNull()
})
