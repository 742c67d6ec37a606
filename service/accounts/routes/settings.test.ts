import { afterEach, expect, test, vi } from 'vitest'
import { isRecord } from '../../../ground/input/read.ts'
import { openService, PASSWORD, shown } from '../fixtures/service.ts'

const ADDRESS = {
  name: 'Ann\nMill',
  line1: '1 Bridge Lane',
  line2: '',
  city: 'Lantern',
  region: '',
  postcode: 7,
  country: 'Norway',
}

afterEach(() => void vi.unstubAllEnvs())

test('whoever owns the service by their address is told so before they move to another', async () => {
  const service = await openService()
  const home = service.open()
  const { id } = await service.join(home, 'Olga')
  await service.auth.accounts?.update(id, { emailVerified: true })
  expect(shown(await home('/api/auth/me'))).not.toHaveProperty('ownsByEmail')
  vi.stubEnv('QUORVELL_ADMIN_EMAIL', 'Olga@example.org')
  expect(shown(await home('/api/auth/me'))).toMatchObject({ ownsByEmail: true })
})

test('a postal address is kept, told by its country alone, and shown again for the password', async () => {
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  const missing = await home('/api/auth/address', {
    address: { ...ADDRESS, name: '\t', country: '' },
  })
  expect(missing.answer).toEqual({ error: 'Please give a name to address it to, a country.' })
  const kept = await home('/api/auth/address', { address: ADDRESS })
  expect(kept.answer).toEqual({ ok: true, hasAddress: true, where: 'Norway' })
  expect(JSON.stringify((await home('/api/auth/me')).answer)).not.toContain('Bridge Lane')
  expect((await home('/api/auth/address/view', { password: PASSWORD })).answer).toEqual({
    address: { ...ADDRESS, name: 'Ann Mill', postcode: '7' },
  })
  await home('/api/auth/address/remove', {})
  expect(shown(await home('/api/auth/me'))).toMatchObject({ hasAddress: false })
})

test('passwords can’t be guessed from inside an account, and one lock leaves the others open', async () => {
  const service = await openService()
  const home = service.open()
  await service.join(home, 'Ann')
  const guesses = await Promise.all(
    Array.from({ length: 9 }, () => home('/api/auth/email', { password: 'wrong' })),
  )
  expect(guesses.map(({ status }) => status).sort()).toEqual([
    ...Array(5).fill(403),
    ...Array(4).fill(429),
  ])
  expect((await home('/api/auth/email', { password: PASSWORD })).status).toBe(429)
  expect((await home('/api/auth/address/view', { password: PASSWORD })).status).toBe(200)
})

test('whoever leaves takes everything home, but nothing that opens the account, and is gone', async () => {
  const service = await openService()
  const owner = service.open()
  await service.join(owner, 'Owner')
  const home = service.open()
  const { id, passwordHash } = await service.join(home, 'Ann')
  await home('/api/auth/address', { address: ADDRESS })
  const copy = await home('/api/auth/export', {})
  expect(copy.headers.get('content-disposition')).toBe('attachment; filename="quorvell-Ann.json"')
  const { account } = isRecord(copy.answer) ? copy.answer : { account: null }
  expect(account).toMatchObject({ email: 'ann@example.org', address: { line1: '1 Bridge Lane' } })
  const text = JSON.stringify(copy.answer)
  const [device] = service.account('ann').devices ?? []
  for (const secret of [id, passwordHash, device?.id]) expect(text).not.toContain(secret)

  const leave = (confirm: string, password = PASSWORD) =>
    home('/api/auth/delete', { password, confirm })
  expect((await leave('Ann', 'wrong')).status).toBe(403)
  expect((await leave('ann')).answer).toMatchObject({ error: expect.stringContaining('Ann,') })

  // A membership that can't be stopped would go on costing money.
  const accounts = service.auth.accounts
  service.auth.stopRenewal = async () => 'The renewal could not be stopped.'
  expect((await leave('Ann')).answer).toEqual({ error: 'The renewal could not be stopped.' })
  service.auth.stopRenewal = async () => null
  expect((await leave(' Ann ')).status).toBe(200)
  expect(accounts?.all()).toHaveLength(1)
  expect((await home('/api/auth/me')).status).toBe(401)

  const stay = await owner('/api/auth/delete', { password: PASSWORD, confirm: 'Owner' })
  expect(stay.answer).toMatchObject({ error: expect.stringContaining('owns the server') })
})

test('forgetting all devices ends every other session too', async () => {
  const service = await openService()
  const [home, other] = [service.open(), service.open()]
  const { email } = await service.join(home, 'Ann')
  await home('/api/auth/verify', { token: service.mailed(email, 'verify') })
  await other('/api/auth/magic', { email })
  const token = service.mailed(email, 'signin')
  await other('/api/auth/magic/use', { token, trustDevice: true })
  const { devices } = Object((await home('/api/auth/devices')).answer)
  expect(devices).toMatchObject([{ thisOne: false }, { thisOne: true }])
  const { ref } = devices[0]
  expect((await home('/api/auth/devices/forget', { ref: '' })).answer).toEqual({
    ok: true,
    devices,
  })
  const left = await home('/api/auth/devices/forget', { ref })
  expect(left.answer).toEqual({ ok: true, devices: [devices[1]] })
  expect((await other('/api/auth/me')).status).toBe(200)
  expect((await home('/api/auth/devices/forget', { all: true })).answer).toMatchObject({
    devices: [],
  })
  expect((await other('/api/auth/me')).status).toBe(401)
  expect((await home('/api/auth/me')).status).toBe(200)
})
