import { createHmac } from 'node:crypto'
import { expect, test } from 'vitest'
import { verify } from './signature.ts'

const NOW = 1_800_000_000
const BODY = '{"name": "Jörg"}'
const h1 = createHmac('sha256', 'secret').update(`${NOW}:${BODY}`).digest('hex')
const GOOD = `ts=${NOW};h1=${h1}`

test.each([
  ['as it is sent', {}, 'ok'],
  ['in another order and with more in it', { header: ` h1 = ${h1};v=2; ts=${NOW} ` }, 'ok'],
  ['five minutes late', { now: NOW + 300 }, 'ok'],
  ['later than that', { now: NOW + 301 }, 'too old'],
  ['from the future', { now: NOW - 301 }, 'too old'],
  ['for another body', { body: BODY.replace(' ', '') }, 'the signature does not match'],
  [
    'in capitals',
    { header: GOOD.toUpperCase().replace('TS', 'ts').replace('H1', 'h1') },
    'the signature does not match',
  ],
  ['with another secret', { secret: 'guess' }, 'the signature does not match'],
  ['without a secret', { secret: null }, 'no webhook secret is configured'],
  ['without a time', { header: `h1=${h1}` }, 'the signature is not in the expected shape'],
  ['without a hash', { header: `ts=${NOW};h1=` }, 'the signature is not in the expected shape'],
  ['twice', { header: [GOOD, GOOD] }, 'no signature'],
])('a signature %s', (_, changes, expected) => {
  const { body, header, secret, now } = {
    body: BODY,
    header: GOOD,
    secret: 'secret',
    now: NOW,
    ...changes,
  }
  const verdict = verify(Buffer.from(body), header, secret, now)
  expect(verdict.ok ? 'ok' : verdict.why).toBe(expected)
})
