import { once } from 'node:events'
import { createServer } from 'node:http'
import { expect, test, vi } from 'vitest'
import { cancelWithPaddle, openPortal, startCheckout } from './calls.ts'

const deep = `${'['.repeat(50_000)}${']'.repeat(50_000)}`

test('whatever the processor answers, and whatever it names its records, is a refusal in words at worst', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const answers = ['', '[null]', '{"data":{"checkout":{"url":{"toString":1}}}}', deep, '{"da']
  const server = createServer((_request, response) => response.end(answers.at(-1)))
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const settings = {
    apiKey: 'key',
    webhookSecret: null,
    sandbox: true,
    prices: {},
    clientToken: null,
    apiBase: `http://127.0.0.1:${Object(server.address()).port}`,
  }
  const refused = { ok: false, error: expect.stringMatching(/\w/) }
  for (; answers.length > 0; answers.pop()) {
    const order = { priceId: 'pri_1', accountId: 'ann', orderId: 'one' }
    expect(await startCheckout(settings, order)).toEqual(refused)
  }
  // Half a sign, which no address can hold.
  expect(await cancelWithPaddle(settings, '\ud800')).toEqual(refused)
  expect(await openPortal(settings, '\ud800', undefined)).toEqual(refused)
  server.closeAllConnections()
  server.close()
})
