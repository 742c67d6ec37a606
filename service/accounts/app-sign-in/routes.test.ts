import { expect, test } from 'vitest'
import { openService } from '../fixtures/service.ts'
import { Pairings } from './pairings.ts'

test('the app is signed in once a person agrees in the browser, and then stays so by itself', async () => {
  const service = await openService()
  const [app, browser] = [service.open(), service.open()]
  const { pollToken, url } = Object((await app('/api/auth/app/start', { page: 'sign-up' })).answer)
  const address = new URL(url)
  expect(address.pathname).toBe('/sign-up')
  const code = address.searchParams.get('app')
  expect((await browser('/api/auth/app/claim', { code })).status).toBe(401)
  await service.join(browser, 'Ann')
  const poll = () => app('/api/auth/app/poll', { pollToken })
  expect((await poll()).answer).toEqual({ ok: true, state: 'waiting' })
  expect((await browser('/api/auth/app/claim', { code })).status).toBe(200)
  expect((await browser('/api/auth/app/claim', { code })).status).toBe(400)
  // The code was seen on a screen, and collects nothing.
  expect((await service.open()('/api/auth/app/poll', { pollToken: code })).status).toBe(410)
  expect((await poll()).answer).toMatchObject({ state: 'ready', account: { username: 'Ann' } })
  expect((await poll()).status).toBe(410)
  await browser('/api/auth/logout', {})
  expect((await app('/api/auth/me')).status).toBe(200)
})

test('a pairing ends after ten minutes or four hundred polls, and takes no other with it', () => {
  let now = 0
  const pairings = new Pairings(() => now)
  const old = pairings.start()
  now = 600_000
  const young = pairings.start()
  expect(pairings.collect(old.pollToken).state).toBe('waiting')
  now += 1
  expect(pairings.claim(old.code, 'ann').ok).toBe(false)
  const polls = Array.from({ length: 401 }, () => pairings.collect(young.pollToken).state)
  expect(new Set(polls.slice(0, 400))).toEqual(new Set(['waiting']))
  expect(polls[400]).toBe('expired')
  expect(pairings.claim(young.code, 'ann').ok).toBe(false)
})
