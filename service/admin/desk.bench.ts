// A large service, ten thousand accounts and two hundred running games: how long staff wait for the desk, and how long
// every table of this process stands still meanwhile.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import compression from 'compression'
import express from 'express'
import { Secrets } from '../../ground/secrets/secrets.ts'
import { sit } from '../../play/map/fixtures/table.ts'
import { emptyRoom } from '../../play/tables/room.ts'
import { hostOf } from '../../play/tables/seats.ts'
import { report } from '../../tools/measure.ts'
import { startVisitor } from '../../tools/visitor.ts'
import { FileAccountStore } from '../accounts/account-store.ts'
import { noAccounts } from '../accounts/no-accounts.ts'
import { Audit, KEEP } from '../accounts/staff/audit-log.ts'
import { Community } from '../community/store.ts'
import { makePayments } from '../payments/payments.ts'
import { Shop } from '../shop/store.ts'
import { Tickets } from '../support/tickets.ts'
import { mountAdmin } from './mount-admin.ts'

const ACCOUNTS = 10_000
const TABLES = 200

const dir = mkdtempSync(join(tmpdir(), 'desk-'))
const timeOf = (place: number) => new Date(Date.UTC(2026, 0, 1) + place * 60_000).toISOString()
const people = Array.from({ length: ACCOUNTS }, (_, place) => ({
  id: `account-${place}`,
  username: `Sailor ${place}`,
  email: `sailor-${place}@example.org`,
  passwordHash: 'x'.repeat(150),
  createdAt: timeOf(place),
  emailVerified: true,
  tier: 'pro',
  admin: place === 0,
  marketingOptIn: place % 3 === 0,
  owns: [{ id: 'beasts', kind: 'bestiary', name: 'Beasts of the Salt Coast', itemId: 'content-1' }],
}))
writeFileSync(join(dir, 'accounts.json'), JSON.stringify({ version: 1, accounts: people }))
const lines = Array.from({ length: KEEP }, (_, at) => {
  return { at, who: 'Sailor 0', what: 'tier', target: `Sailor ${at}`, detail: 'free -> pro' }
})
writeFileSync(join(dir, 'admin-log.json'), JSON.stringify({ lines }))

const accounts = new FileAccountStore(dir, Secrets.ephemeral())
const rooms = new Map(
  Array.from({ length: TABLES }, (_, place) => {
    const room = { ...emptyRoom(`game-${place}`), name: `The salt coast, evening ${place}` }
    for (let seat = 0; seat < 6; seat++) {
      sit(room, `Sailor ${place * 6 + seat}`, { isGM: seat === 0, socketId: `${place}-${seat}` })
    }
    return [room.id, room]
  }),
)
const shop = new Shop()
const audit = new Audit(dir)
const auth = {
  ...({ ...noAccounts(), enabled: true, mode: 'on', accounts } as const),
  accountFromRequest: () => accounts.peek('account-0'),
}
const app = express()
app.use(compression())
mountAdmin(app, auth, {
  audit,
  shop,
  stopTable: null,
  restart: null,
  discord: null,
  core: { rooms, packs: () => [], hostOf },
  tickets: new Tickets(),
  community: new Community(),
  payments: makePayments({ accounts, shop, audit, settings: null }),
})
const server = app.listen(0, '127.0.0.1')
await new Promise((listening) => server.once('listening', listening))
const address = server.address()
const url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}/admin/api`

const visitor = startVisitor()

// Its first round is what staff wait for when they come.
const whole = await visitor.longest(`${url}/summary`, undefined, { cold: true })
report('longest wait for the whole desk', whole.wait, 1000)
const pauses = {
  'the whole desk is asked for': whole,
  'its games are kept current': await visitor.longest(`${url}/summary?only=tables`),
  'an account is changed': await visitor.longest(`${url}/account`, (round) => {
    return { id: `account-${round + 1}`, tier: 'elite' }
  }),
  'accounts are searched': await visitor.longest(`${url}/console`, () => ({
    line: 'users sailor',
  })),
  'the log is searched': await visitor.longest(`${url}/console`, () => ({ line: 'audit nobody' })),
  'the marketing list is taken out': await visitor.longest(`${url}/marketing.csv`),
}
for (const [what, { pause }] of Object.entries(pauses)) {
  report(`longest pause of the tables while ${what}`, pause, 50)
}
await visitor.leave()
server.close()
accounts.flush()
rmSync(dir, { recursive: true })
