import compression from 'compression'
import { expect, test } from 'vitest'
import { asking } from './fixtures/asking.ts'
import { jsonRoutes } from './json-routes.ts'

test('what a handler answers by itself arrives whole, also when it is packed on the way', async () => {
  const copy = 'All that an account holds. '.repeat(100)
  const ask = await asking((_, app) => {
    app.use(compression())
    jsonRoutes(app, () => null).post('/api/auth/export', { who: 'anyone' }, (_, { response }) => {
      response.type('text').send(copy)
      return {}
    })
  })
  const { answer, headers } = await ask('/api/auth/export', {})
  expect(headers.get('Content-Encoding')).not.toBeNull()
  expect(answer).toBe(copy)
})
