// What is left to somebody who was in an account when its owner takes it back.
import { expect, test, vi } from 'vitest'
import {
  type Browser,
  LOGIN,
  openService,
  PASSWORD,
  type Service,
  shown,
} from '../fixtures/service.ts'

const ANN = 'ann@example.org'
const NEW = 'a heron waits by the mill'
const passwords = { password: NEW, passwordConfirm: NEW }

/** `inbox`: where the new address is confirmed. */
async function move({ mailed }: Service, home: Browser, email: string, inbox = home) {
  await home('/api/auth/email/change', { email, password: PASSWORD })
  return inbox('/api/auth/email/confirm', { token: mailed(email, 'confirm-email') })
}

/** Each gives the account a new lock, from a browser that may be signed in. */
const LOCKS: Record<string, (service: Service, home: Browser) => Promise<unknown>> = {
  'a reset': async (service) => {
    const token = service.mailed(ANN, 'reset')
    return service.open()('/api/auth/reset', { token, ...passwords })
  },
  'a new password': (_, home) => home('/api/auth/password', { current: PASSWORD, ...passwords }),
  'a move to another address': (service, home) => move(service, home, 'ann@new.example'),
}

test.each(Object.entries(LOCKS))('%s leaves no old key to the account', async (_, lock) => {
  const service = await openService()
  const [home, thief] = [service.open(), service.open()]
  await service.join(home, 'Ann')
  await thief('/api/auth/login', LOGIN)
  const { challenge: first } = Object((await thief('/api/auth/login', LOGIN)).answer)
  const code = service.mailed(ANN, 'code')
  await thief('/api/auth/login/code', { challenge: first, code, trustDevice: true })
  expect((await thief('/api/auth/me')).status).toBe(200)

  // All that still lies about: links in the inbox, a sign-in by code and one of an app.
  await Promise.all([
    thief('/api/auth/magic', { email: ANN }),
    thief('/api/auth/forgot', { email: ANN }),
  ])
  const { challenge } = Object((await service.open()('/api/auth/login', LOGIN)).answer)
  const { pollToken, url } = Object((await thief('/api/auth/app/start', {})).answer)
  await thief('/api/auth/app/claim', { code: new URL(url).searchParams.get('app') })
  const [signin, reset] = [service.mailed(ANN, 'signin'), service.mailed(ANN, 'reset')]
  expect(signin && reset).toBeTruthy()

  expect(await lock(service, home)).toMatchObject({ status: 200 })
  const tried = await Promise.all([
    thief('/api/auth/me'),
    thief('/api/auth/magic/use', { token: signin }),
    thief('/api/auth/reset', { token: reset, ...passwords }),
    thief('/api/auth/login/code', { challenge, code: service.mailed(ANN, 'code') }),
    thief('/api/auth/app/poll', { pollToken }),
  ])
  expect(tried.map(({ status }) => status)).toEqual([401, 400, 400, 401, 410])
})

test.each(Object.entries(LOCKS))('%s holds on a full disk too, and says so', async (_, lock) => {
  vi.spyOn(console, 'error').mockReturnValue()
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  const { accounts } = service.auth
  if (!accounts) throw new Error('no accounts here')
  const update = accounts.update.bind(accounts)
  vi.spyOn(accounts, 'update').mockImplementation(async (...change) => {
    await update(...change)
    throw new Error('no space left on device')
  })
  await home('/api/auth/forgot', { email: ANN })
  expect(await lock(service, home)).toMatchObject({ status: 200 })
  // By this letter its owner learns of a thief.
  const letter = service.mails.findLast(({ to }) => to === ANN)
  expect(letter?.subject).toMatch(/^Your Quorvell (?:password|address) was changed$/)
})

test('a new password says that it stopped a move to another address', async () => {
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  const told = async (password: string, current: string) => {
    const changed = await home('/api/auth/password', {
      current,
      password,
      passwordConfirm: password,
    })
    const letter = service.mails.findLast(({ to }) => to === ANN)?.text ?? ''
    return [
      Object(changed.answer).stoppedMove,
      letter.includes('about to move to f•••@example.org'),
    ]
  }
  await home('/api/auth/email/change', { email: 'free@example.org', password: PASSWORD })
  expect(await told(NEW, PASSWORD)).toEqual(['f•••@example.org', true])
  expect(await told(PASSWORD, NEW)).toEqual([null, false])
})

/** Each leaves a stranger in an account with Ann's address; she only ever pressed "Confirm". */
const STRANGERS: Record<string, (service: Service, stranger: Browser) => Promise<unknown>> = {
  'signed up with her address': (service, stranger) => service.join(stranger, 'Ann'),
  'had it confirmed by her': async (service, stranger) => {
    await service.join(stranger, 'Ann')
    return service.open()('/api/auth/verify', { token: service.mailed(ANN, 'verify') })
  },
  'moved there, confirmed by her': async (service, stranger) => {
    await service.join(stranger, 'Ann', { email: 'eve@example.org' })
    await move(service, stranger, ANN, service.open())
    return stranger('/api/auth/login', LOGIN)
  },
}

test.each(Object.entries(STRANGERS))(
  'a stranger who %s is out once the owner comes',
  async (_, settle) => {
    const service = await openService()
    const [stranger, owner] = [service.open(), service.open()]
    await settle(service, stranger)
    expect((await stranger('/api/auth/me')).status).toBe(200)
    await owner('/api/auth/magic', { email: ANN })
    const token = service.mailed(ANN, 'signin')
    expect((await owner('/api/auth/magic/use', { token, trustDevice: true })).status).toBe(200)
    expect((await owner('/api/auth/magic/use', { token })).status).toBe(400)
    expect((await stranger('/api/auth/me')).status).toBe(401)
    expect((await stranger('/api/auth/login', LOGIN)).answer).toMatchObject({ needsCode: true })
    expect((await owner('/api/auth/me')).answer).toMatchObject({ account: { emailVerified: true } })
    // A second link is no first proof any more, and throws nobody out.
    await owner('/api/auth/magic', { email: ANN })
    await service.open()('/api/auth/magic/use', { token: service.mailed(ANN, 'signin') })
    expect((await owner('/api/auth/me')).status).toBe(200)
  },
)

test('whoever confirmed their address where they are signed in stays there, whatever link they use elsewhere', async () => {
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  await home('/api/auth/verify', { token: service.mailed(ANN, 'verify') })
  await home('/api/auth/magic', { email: ANN })
  await service.open()('/api/auth/magic/use', { token: service.mailed(ANN, 'signin') })
  expect((await home('/api/auth/me')).status).toBe(200)
})

test('the old address takes an account back: nobody stays signed in and no password opens it', async () => {
  const service = await openService()
  const [home, other] = [service.open(), service.open()]
  await service.join(home, 'Ann')
  await service.join(other, 'Bea')
  const email = 'thief@example.org'
  const change = { email, password: PASSWORD }
  expect((await home('/api/auth/email/change', change)).status).toBe(200)
  await other('/api/auth/email/confirm', { token: service.mailed(email, 'confirm-email') })
  expect(service.account('ann').email).toBe(email)
  const cancel = { token: service.mailed(ANN, 'cancel-email') }
  expect((await other('/api/auth/email/cancel', cancel)).status).toBe(400)

  const token = service.mailed(ANN, 'undo-email')
  expect(await other('/api/auth/email/undo', { token })).toMatchObject({
    answer: { message: expect.stringContaining('back on a•••@example.org') },
  })
  expect(service.account('ann')).toMatchObject({ email: ANN, devices: [] })
  expect((await other('/api/auth/email/undo', { token })).status).toBe(400)
  for (const browser of [home, other]) {
    expect((await browser('/api/auth/me')).status).toBe(401)
  }
  expect((await home('/api/auth/login', LOGIN)).status).toBe(401)
  const reset = { token: service.mailed(ANN, 'reset'), ...passwords }
  expect((await home('/api/auth/reset', reset)).status).toBe(200)
  // The browser that set it is trusted, and still has to type it.
  expect((await home('/api/auth/me')).status).toBe(401)
  expect((await home('/api/auth/login', { ...LOGIN, password: NEW })).status).toBe(200)
})

test('only the latest move can be undone, and no address is taken from another account', async () => {
  const service = await openService()
  const [home, other] = [service.open(), service.open()]
  await service.join(home, 'Ann', { email: 'first@example.org' })
  await move(service, home, ANN)
  await move(service, home, 'ann@new.example')
  const first = { token: service.mailed('first@example.org', 'undo-email') }
  expect((await home('/api/auth/email/undo', first)).status).toBe(400)
  await service.join(other, 'Bea', { email: ANN })
  const undo = { token: service.mailed(ANN, 'undo-email') }
  expect((await home('/api/auth/email/undo', undo)).status).toBe(409)
  expect((await other('/api/auth/me')).status).toBe(200)
})

test('a move can be stopped, and one to a taken address is answered like any other and changes nothing', async () => {
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  await service.join(service.open(), 'Bea')
  const move = async (email: string) => {
    const told = await home('/api/auth/email/change', { email, password: PASSWORD })
    return JSON.stringify(told).replaceAll(email, '…')
  }
  const taken = await move('bea@example.org')
  expect(shown(await home('/api/auth/me')).pendingEmail).toBeNull()
  expect(service.mailed(ANN, 'cancel-email')).toBe('')
  expect(taken).toBe(await move('free@example.org'))
  expect(service.mailed('bea@example.org', 'confirm-email')).toBe('')
  const cancel = { token: service.mailed(ANN, 'cancel-email') }
  expect((await service.open()('/api/auth/email/cancel', cancel)).status).toBe(200)
  const confirm = { token: service.mailed('free@example.org', 'confirm-email') }
  expect((await home('/api/auth/email/confirm', confirm)).status).toBe(400)
})
