import { afterEach, expect, test, vi } from 'vitest'
import { filled, post } from './requests.ts'

afterEach(() => vi.unstubAllGlobals())

const answering = (body: string, status: number) => async () => new Response(body, { status })

test.each([
  ['an answer', answering('{"ok":true,"id":"T-7KQ2M"}', 200), { ok: true, id: 'T-7KQ2M' }],
  [
    'a refusal',
    answering('{"error":"Slow down.","upgrade":true}', 429),
    { error: 'Slow down.', upgrade: true, status: 429 },
  ],
  [
    'a refusal without a word',
    answering('{}', 403),
    { error: 'Something went wrong.', status: 403 },
  ],
  [
    'a gateway’s page',
    answering('<h1>Bad gateway</h1>', 502),
    { error: 'Something went wrong.', status: 502 },
  ],
  [
    'a page in place of an answer',
    answering('<h1>Hello</h1>', 200),
    { error: 'Something went wrong.', status: 200 },
  ],
  [
    'no server',
    () => Promise.reject(new TypeError()),
    { error: expect.stringContaining('can’t be reached') },
  ],
])('%s reaches the page with something to show', async (_what, fetch, answer) => {
  vi.stubGlobal('fetch', fetch)
  expect(await post('/api/support', { body: 'The lantern went out.' })).toEqual(answer)
})

test('what somebody typed stays one part of an address', () => {
  const address = filled('/api/thread/:id/posts', { id: 'a/b?c', sort: 'new & old' })
  expect(address).toBe('/api/thread/a%2Fb%3Fc/posts?sort=new+%26+old')
})
