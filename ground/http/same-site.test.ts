import { expect, test } from 'vitest'
import { asking } from './fixtures/asking.ts'
import { fromThisSite, sameSiteOnly } from './same-site.ts'

const JSON_WITH_CHARSET = 'application/json; charset=utf-8'
const FORM = 'application/x-www-form-urlencoded'

test.each([
  ['/json', JSON_WITH_CHARSET, 'http://play.example:8080', 200],
  ['/json', JSON_WITH_CHARSET, '', 200],
  ['/json', JSON_WITH_CHARSET, 'http://play.example', 403],
  ['/json', JSON_WITH_CHARSET, 'null', 403],
  ['/json', FORM, 'http://evil.example', 415],
  ['/bytes', FORM, 'http://play.example:8080', 200],
  ['/bytes', FORM, 'http://evil.example', 403],
])('%s takes %s from a page of "%s" with %i', async (address, type, origin, status) => {
  const ask = await asking((_routes, app) => {
    app.use((request, _response, next) => {
      request.headers.host = 'play.example:8080'
      next()
    })
    app.post('/json', fromThisSite, (_request, response) => void response.json({ ok: true }))
    app.post('/bytes', sameSiteOnly, (_request, response) => void response.json({ ok: true }))
  })
  const asked = await ask(address, {}, { headers: { 'Content-Type': type, origin } })
  expect(asked.status).toBe(status)
  if (status !== 200) expect(asked.answer).toEqual({ error: expect.any(String) })
})
