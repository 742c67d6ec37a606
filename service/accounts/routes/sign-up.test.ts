import { expect, test } from 'vitest'
import { openService, PASSWORD, shown } from '../fixtures/service.ts'

test('somebody signs up, is signed in and trusted, and confirms by the newest link', async () => {
  const service = await openService()
  const home = service.open()
  const { email } = await service.join(home, 'Ann', { marketingOptIn: 'yes' })
  expect(shown(await home('/api/auth/me'))).toMatchObject({
    username: 'Ann',
    email: 'a•••@example.org',
    emailVerified: false,
    marketingOptIn: false,
  })
  expect(service.account('ann').devices).toHaveLength(1)

  const first = service.mailed(email, 'verify')
  await home('/api/auth/resend-verification', {})
  const token = service.mailed(email, 'verify')
  expect((await home('/api/auth/verify', { token: first })).status).toBe(400)
  const confirmed = await service.open()('/api/auth/verify', { token })
  expect(shown(confirmed)).toMatchObject({ emailVerified: true })
  expect((await home('/api/auth/verify', { token })).status).toBe(400)
  expect((await home('/api/auth/resend-verification', {})).answer).toMatchObject({ already: true })
})

test('a sign-up is refused field by field, and a taken name like a taken address', async () => {
  const service = await openService()
  await service.join(service.open(), 'Ann')
  const visitor = service.open()
  const wanted = {
    username: 'Bea',
    email: 'bea@example.org',
    password: PASSWORD,
    passwordConfirm: PASSWORD,
    acceptTerms: true,
  }
  const register = (more: object) => visitor('/api/auth/register', { ...wanted, ...more })
  const wrong = { username: 'me', email: 'bea', password: 'short', acceptTerms: 'true' }
  expect(await register(wrong)).toMatchObject({
    status: 400,
    answer: {
      fields: {
        username: expect.any(String),
        email: expect.any(String),
        password: [expect.stringContaining('at least 12')],
        acceptTerms: expect.any(String),
      },
    },
  })
  const taken = [await register({ username: 'ANN' }), await register({ email: 'Ann@example.org' })]
  expect(taken.map(({ status }) => status)).toEqual([409, 409])
  expect(taken[0]?.answer).toEqual(taken[1]?.answer)
})

test('of twenty sign-ups sent at once from one address, five are taken up', async () => {
  const service = await openService()
  const from = '10.9.9.9'
  const all = await Promise.allSettled(
    Array.from({ length: 20 }, (_, index) => service.join(service.open(from), `guest-${index}`)),
  )
  expect(all.filter(({ status }) => status === 'fulfilled')).toHaveLength(5)
  await service.join(service.open(), 'Ann')
})

test('with accounts off a page learns so, and nobody learns who might have one', async () => {
  const service = await openService({ mode: 'off' })
  const visitor = service.open()
  expect((await visitor('/api/auth/config')).answer).toMatchObject({ enabled: false, mode: 'off' })
  expect((await visitor('/api/auth/forgot', { email: 'ann@example.org' })).status).toBe(200)
  const reset = await visitor('/api/auth/reset', { token: 'made-up' })
  expect(reset.answer).toMatchObject({ error: expect.stringContaining('expired') })
  for (const address of ['/api/auth/login', '/api/auth/anything']) {
    expect(await visitor(address, {})).toMatchObject({
      status: 404,
      answer: { error: expect.stringContaining('switched on') },
    })
  }
})
