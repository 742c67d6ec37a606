import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import type { Account } from '../account.ts'
import { deviceOf, publicDevices, REF_LENGTH } from '../devices/trusted-devices.ts'
import type { Frame } from '../frame.ts'
import { publicAccount } from '../public-account.ts'

export function mountDevices(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts } = frame

  routes.get('/api/auth/devices', { who: 'member' }, ({ request, account }) => ({
    devices: publicDevices(account, deviceOf(request)),
  }))

  routes.post(
    '/api/auth/devices/forget',
    { who: 'member' },
    async ({ ref, all }, { request, account }) => {
      if (all === true) {
        const saved = accounts.update(account.id, { devices: [] })
        // Whoever else has been in the account may still be.
        frame.endSessions(account.id, request)
        return { ok: true, devices: [], account: publicAccount(await frame.noted(saved, account)) }
      }
      const forgotten = typedText(ref).slice(0, REF_LENGTH)
      const devices = (account.devices ?? []).filter(
        ({ id }) => !forgotten || !id.startsWith(forgotten),
      )
      await accounts.update(account.id, { devices })
      return { ok: true, devices: publicDevices({ devices }, deviceOf(request)) }
    },
  )
}
