import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ask, asking } from '../../../ground/http/fixtures/asking.ts'
import { mountNotFound } from './answers.ts'

const PAGE = 'text/html,application/xhtml+xml'
const refused = (status: number) => Object.assign(new Error('secret'), { status })
const FAULTS: Record<string, unknown> = {
  gone: refused(404),
  late: { statusCode: '415' },
  overloaded: refused(503),
  odd: 'secret',
}

let ask: Ask
beforeEach(async () => {
  ask = await asking((_routes, app) => {
    app.get('{/api}/fault/:name', ({ params }) => {
      throw FAULTS[params.name ?? '']
    })
    app.get('/broken-off', (_request, response) => {
      response.write('half of it')
      throw new Error('secret')
    })
    mountNotFound(app)
  })
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['/api/none', PAGE, 404, { error: 'Not found.' }],
  ['/admin/api/none', PAGE, 404, { error: 'Not found.' }],
  ['/none', 'application/json', 404, { error: 'Not found.' }],
  ['/none', `application/json, ${PAGE}`, 404, expect.stringContaining('data-bounce="yes"')],
  ['/fault/gone', PAGE, 404, 'That request was refused.'],
  ['/api/fault/gone', PAGE, 404, { error: 'That request was refused.' }],
  ['/fault/late', PAGE, 415, 'That was sent in a form the server does not accept.'],
])('%s, asked for as %s, is answered %i', async (address, accept, status, answer) => {
  const log = vi.spyOn(console, 'error')
  expect(await ask(address, undefined, { headers: { accept } })).toMatchObject({ status, answer })
  expect(await ask(address, {}, { headers: { accept } })).toMatchObject({ status: 404 })
  expect(log).not.toHaveBeenCalled()
})

test('a failure of the server is told to the log, and to nobody else', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  for (const name of ['overloaded', 'odd']) {
    const page = await ask(`/fault/${name}?token=hidden`, undefined, { headers: { accept: PAGE } })
    expect(page).toMatchObject({ status: 500, answer: expect.stringContaining('Not your fault') })
    expect(page.answer).not.toContain('secret')
    expect(log.mock.lastCall?.join(' ')).toMatch(/\/fault\/\w+ .*secret/)
    expect(log.mock.lastCall?.join(' ')).not.toContain('hidden')
  }
  expect(await ask('/api/fault/odd')).toMatchObject({
    status: 500,
    answer: { error: 'Something went wrong on our end.' },
  })
  await expect(ask('/broken-off')).rejects.toThrow()
})
