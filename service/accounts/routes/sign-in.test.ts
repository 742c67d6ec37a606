import { afterEach, expect, test, vi } from 'vitest'
import { LOGIN, openService, PASSWORD, shown } from '../fixtures/service.ts'

const MINUTE = 60_000
const ANN = 'ann@example.org'

afterEach(() => void vi.useRealTimers())

test('a new browser needs a mailed code until it is trusted', async () => {
  const service = await openService()
  await service.join(service.open(), 'Ann')
  const laptop = service.open()
  const asked = await laptop('/api/auth/login', { ...LOGIN, login: ' ANN@example.org ' })
  expect(asked.answer).toMatchObject({ needsCode: true, sentTo: 'a•••@example.org' })
  expect((await laptop('/api/auth/me')).status).toBe(401)

  const { challenge } = Object(asked.answer)
  const code = service.mailed(ANN, 'code')
  const finish = (typed: string) =>
    laptop('/api/auth/login/code', { challenge, code: typed, trustDevice: true })
  expect((await finish(code.slice(0, 5))).status).toBe(401)
  const done = await finish(`${code.slice(0, 3)} ${code.slice(3)}`)
  expect(done.answer).toMatchObject({
    account: { username: 'Ann', emailVerified: true },
    allowance: { maxGames: 3 },
  })
  expect((await finish(code)).status).toBe(401)

  await laptop('/api/auth/logout', {})
  expect((await laptop('/api/auth/me')).status).toBe(401)
  expect(shown(await laptop('/api/auth/login', LOGIN))).toMatchObject({ username: 'Ann' })
})

test('whoever is signed in is told so, also when the disk is full', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  const laptop = service.open()
  const { challenge } = Object((await laptop('/api/auth/login', LOGIN)).answer)
  await laptop('/api/auth/magic', { email: ANN })
  const { accounts } = service.auth
  if (!accounts) throw new Error('no accounts here')
  vi.spyOn(accounts, 'update').mockRejectedValue(new Error('no space left on device'))
  const ways = [
    () => home('/api/auth/login', LOGIN),
    () => laptop('/api/auth/login/code', { challenge, code: service.mailed(ANN, 'code') }),
    () => service.open()('/api/auth/magic/use', { token: service.mailed(ANN, 'signin') }),
  ]
  for (const way of ways) expect(shown(await way())).toMatchObject({ username: 'Ann' })
})

test('five wrong codes end a sign-in, and the right one comes too late', async () => {
  const service = await openService()
  await service.join(service.open(), 'Ann')
  const laptop = service.open()
  const { challenge } = Object((await laptop('/api/auth/login', LOGIN)).answer)
  const code = service.mailed(ANN, 'code')
  const wrong = code === '000000' ? '000001' : '000000'
  for (const typed of [...Array(5).fill(wrong), code]) {
    const tried = await laptop('/api/auth/login/code', { challenge, code: typed })
    expect(tried.status).toBe(401)
  }
})

test('of hundreds of guesses sent at once, however they spell the address, five are tried', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  const guesses = await Promise.all(
    Array.from({ length: 300 }, (_, index) => {
      const login = index % 2 ? ANN : 'ａｎｎ@example.org'
      const guesser = service.open(`10.1.${index >> 8}.${index & 255}`)
      return guesser('/api/auth/login', { login, password: `guess ${index}` })
    }),
  )
  const locked = guesses.filter(({ status }) => status === 429)
  expect(guesses.filter(({ status }) => status === 401)).toHaveLength(5)
  expect(locked).toHaveLength(295)
  expect(locked[0]?.headers.get('retry-after')).toBe('60')
  // Nobody learns that the two belong together, so the name is still open.
  expect((await home('/api/auth/login', LOGIN)).status).toBe(200)
  vi.advanceTimersByTime(MINUTE)
  expect((await home('/api/auth/login', { ...LOGIN, login: ANN })).status).toBe(200)
})

test('a wrong password, an unknown name and one that is too long are refused alike', async () => {
  const service = await openService()
  await service.join(service.open(), 'Ann')
  const visitor = service.open()
  const refused = await Promise.all(
    [
      { ...LOGIN, password: 'wrong' },
      { ...LOGIN, login: 'nobody' },
      { ...LOGIN, password: PASSWORD.padEnd(1025) },
      { login: ['ann'], password: { length: 1 } },
    ].map((login) => visitor('/api/auth/login', login)),
  )
  for (const { status, answer } of refused)
    expect([status, answer]).toEqual([401, refused[0]?.answer])
})

test('a page that isn’t sure learns whom a link would sign out, and nobody is asked about their own', async () => {
  const service = await openService()
  const [home, other] = [service.open(), service.open()]
  await service.join(home, 'Ann')
  await service.join(other, 'Bea')
  await home('/api/auth/magic', { email: ANN })
  const link = { token: service.mailed(ANN, 'signin'), sure: false }
  const asked = { status: 409, answer: { signsOut: 'Bea' } }
  expect(await other('/api/auth/magic/use', link)).toMatchObject(asked)
  expect((await home('/api/auth/magic/use', link)).status).toBe(200)
})

test('whoever is suspended is signed out everywhere, and told why once the password is right', async () => {
  const service = await openService()
  const home = service.open()
  const { id } = await service.join(home, 'Ann')
  const laptop = service.open()
  await laptop('/api/auth/magic', { email: ANN })
  const { challenge } = Object((await laptop('/api/auth/login', LOGIN)).answer)
  const until = Date.now() + MINUTE
  const suspended = { until, reason: 'Spam.', by: 'Bea', at: 0 }
  await service.auth.accounts?.update(id, { suspended })
  expect((await home('/api/auth/me')).status).toBe(401)
  expect((await home('/api/auth/login', { ...LOGIN, password: 'wrong' })).status).toBe(401)
  expect(await home('/api/auth/login', LOGIN)).toMatchObject({
    status: 403,
    answer: { suspended: true, error: expect.stringContaining('. Reason: Spam. If you') },
  })
  // What lies in the inbox isn’t asked, and what it opens counts for nothing.
  for (const way of [
    laptop('/api/auth/login/code', { challenge, code: service.mailed(ANN, 'code') }),
    laptop('/api/auth/magic/use', { token: service.mailed(ANN, 'signin') }),
  ]) {
    expect((await way).status).toBe(200)
    expect((await laptop('/api/auth/me')).status).toBe(401)
  }
  vi.useFakeTimers({ toFake: ['Date'], now: until })
  expect((await home('/api/auth/login', LOGIN)).status).toBe(200)
})
