import { expect, test, vi } from 'vitest'
import { asking } from '../../ground/http/fixtures/asking.ts'
import { mountSupport } from './routes.ts'

test('an address of twenty thousand dots keeps nobody waiting', async () => {
  const openTicket = vi.fn()
  const ask = await asking((_, app) => {
    mountSupport(app, { accountFromRequest: () => null }, { openTicket })
  })
  const letter = { body: 'The lantern went out.', email: `ann@${'.'.repeat(20_000)}@` }
  const before = process.cpuUsage()
  for (let sent = 0; sent < 10; sent++) {
    expect(await ask('/api/support', letter)).toMatchObject({ status: 400 })
  }
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(800)
  expect(openTicket).not.toHaveBeenCalled()
})
