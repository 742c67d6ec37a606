import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { Secrets } from '../ground/secrets/secrets.ts'
import { FileAccountStore } from './accounts/account-store.ts'
import { Audit } from './accounts/staff/audit-log.ts'
import { Community } from './community/store.ts'
import { openState } from './discord/state.ts'
import { Shop } from './shop/store.ts'
import { Tickets } from './support/tickets.ts'

const dir = mkdtempSync(join(tmpdir(), 'kept-'))
const secrets = Secrets.ephemeral()
afterAll(() => rmSync(dir, { recursive: true }))

const wanted = { subject: '', body: '', email: '', username: '', accountId: null, url: '' }

/** Each store, opened and changed. */
const STORES: Record<string, () => unknown> = {
  'accounts.json': () => new FileAccountStore(dir, secrets),
  'admin-log.json': () => new Audit(dir).write('ann', 'restart'),
  'community.json': () => new Community(dir, secrets).setStatus('ann', 'Awake'),
  'discord-state.json': () => openState(dir).save(),
  'shop.json': () => new Shop(dir, secrets).setSystemAccess('starter', 'hidden'),
  'tickets.json': () => new Tickets(dir, secrets).openTicket(wanted),
}

test.each(Object.entries(STORES))(
  'a %s that holds something else is never replaced',
  async (name, change) => {
    vi.spyOn(console, 'error').mockReturnValue()
    for (const held of ['{"wares": ["a lantern"]}', '["a lantern"]']) {
      for (const sealed of [held, secrets.encrypt(held)]) {
        writeFileSync(join(dir, name), sealed)
        await Promise.resolve()
          .then(change)
          .catch(() => {})
        const kept = readdirSync(dir).map((each) => readFileSync(join(dir, each), 'utf8'))
        expect(kept).toContain(sealed)
      }
    }
  },
)

test('what is missing in a file counts as empty, and what is written from then on stays', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const put = (name: string, held: object) => writeFileSync(join(dir, name), JSON.stringify(held))

  const ann = { status: 'Awake', avatar: null, banner: null }
  put('community.json', { threads: {}, profiles: { ann } })
  const forum = new Community(dir, secrets)
  await forum.setStatus('bea', 'Asleep')
  forum.flush()
  const statuses = ['ann', 'bea'].map((id) => new Community(dir, secrets).profile(id).status)
  expect(statuses).toEqual(['Awake', 'Asleep'])

  put('shop.json', { systems: {}, orders: null })
  expect(new Shop(dir, secrets).all()).toHaveLength(8)

  put('tickets.json', {})
  const { id } = await new Tickets(dir, secrets).openTicket(wanted)
  expect(new Tickets(dir, secrets).get(id)).toMatchObject({ id })

  put('admin-log.json', { lines: 'none' })
  new Audit(dir).write('ann', 'restart')
  expect(new Audit(dir).recent()).toMatchObject([{ who: 'ann' }])

  const roles = { owner: '123456789012345678' }
  put('discord-state.json', { roles })
  expect(openState(dir).now).toMatchObject({ roles, channels: {} })
})
