// A full forum, five thousand threads of ten replies each: how long somebody waits for it, and how long every table of
// this process stands still meanwhile.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import express from 'express'
import { Secrets } from '../../ground/secrets/secrets.ts'
import { report } from '../../tools/measure.ts'
import { startVisitor } from '../../tools/visitor.ts'
import type { Account } from '../accounts/account.ts'
import { MemoryAccountStore } from '../accounts/account-store.ts'
import { Audit } from '../accounts/staff/audit-log.ts'
import type { Thread } from './records.ts'
import { mountCommunity } from './routes.ts'
import { Community } from './store.ts'

const WORDS =
  'The lantern went out over the salt coast, and nobody knew whose turn it was. '.repeat(12)

const dir = mkdtempSync(join(tmpdir(), 'forum-'))
const accounts = new MemoryAccountStore()
const people: Account[] = []
for (let place = 0; place < 500; place++) {
  const username = `Sailor${place}`
  const wanted = { username, usernameKey: username.toLowerCase(), email: `${place}@example.org` }
  const rest = { passwordHash: '', termsVersion: '', marketingOptIn: false }
  const { id } = await accounts.create({ ...wanted, ...rest })
  const account = await accounts.update(id, { emailVerified: true, admin: false })
  if (account) people.push(account)
}

const timeOf = (place: number) => new Date(Date.UTC(2026, 0, 1) + place * 60_000).toISOString()
function post(place: number) {
  const { id = null, username = '' } = people[place % people.length] ?? {}
  const about = { authorId: id, author: username, createdAt: timeOf(place), hidden: false }
  return { id: `post-${place}`, body: WORDS, ...about }
}
const threads = Array.from({ length: 5000 }, (_, place): Thread => {
  const replies = Array.from({ length: 10 }, (_, reply) => post(place * 11 + reply + 1))
  const flags = { pinned: false, locked: false, archived: false }
  const more = {
    board: 'requests',
    title: `Wish ${place}`,
    lastAt: timeOf((place * 7919) % 5000),
  } as const
  const votes = people
    .slice(place % 450)
    .slice(0, 50)
    .map(({ id }) => id)
  const about = { kind: 'book', licence: 'open', link: '', status: 'open', staffNote: '' } as const
  return { ...post(place * 11), ...more, ...flags, replies, request: { ...about, votes } }
})
writeFileSync(join(dir, 'community.json'), JSON.stringify({ threads, profiles: {} }))

let asked = 0
const auth = {
  enabled: true,
  accounts,
  // Each asks once before its body and once after; the limits are by account.
  accountFromRequest: () => people[Math.floor(asked++ / 20) % people.length] ?? null,
  post() {},
}
const community = new Community(dir, Secrets.ephemeral())
const app = express()
mountCommunity(app, auth, { community, audit: new Audit(null), tickets: null, discord: null })
const server = app.listen(0, '127.0.0.1')
await new Promise((listening) => server.once('listening', listening))
const address = server.address()
const url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}/api/community`

const visitor = startVisitor()

const vote = await visitor.longest(`${url}/vote`, (round) => {
  // Somebody else's comes first, so this one waits for two writes.
  const [first] = people
  if (first) void community.vote(first, `post-${(100 + round) * 11}`)
  return { id: threads[round]?.id }
})
report('longest wait for a vote that comes just after another', vote.wait, 1000)
report('longest pause of the tables meanwhile', vote.pause, 50)
const board = await visitor.longest(`${url}/board/requests`)
report('longest wait for a board', board.wait, 100)
report('longest pause of the tables meanwhile', board.pause, 50)
const front = await visitor.longest(url)
report('longest wait for the list of boards', front.wait, 100)
await visitor.leave()
server.close()
community.flush()
rmSync(dir, { recursive: true })
