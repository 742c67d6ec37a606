/*
 * Drives the forum's routes over HTTP against stores in memory, and checks who may read, write and
 * moderate, the limits, reports, take-downs, announcements and pages. Every test gets fresh
 * stores, a stopped clock and a newly mounted app. Assigning `asker` decides who is signed in for
 * the requests that follow, so the order of assignments and calls matters. Effects that don't show
 * in an answer are read from the stores, the collected letters and the `announce` mock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { record } from '../../ground/input/read.ts'
import type { Account, AccountChanges } from '../accounts/account.ts'
import { MemoryAccountStore } from '../accounts/account-store.ts'
import { Audit } from '../accounts/staff/audit-log.ts'
import type { Mail } from '../mail/mailer.ts'
import { Tickets } from '../support/tickets.ts'
import type { DiscordDoor } from './discord-door.ts'
import { mountCommunity } from './routes.ts'
import { Community } from './store.ts'

const DAY = 24 * 3_600_000
const ONE_A_DAY =
  'Free Members can start one thread a day. Replying is unlimited. Pro and up start as many as they like.'

let accounts: MemoryAccountStore
let community: Community
let tickets: Tickets
let audit: Audit
let letters: Mail[]
let announce: DiscordDoor['announce']
let asker: Account | null
let ask: Ask

beforeEach(async () => {
  // Only the clock is faked; real timers keep running, because the requests need them. Months
  // count from 0, so this is 12 September 2026, 19:00 UTC, and it stays so until a test moves it.
  vi.useFakeTimers({ toFake: ['Date', 'performance'], now: Date.UTC(2026, 8, 12, 19) })
  vi.stubEnv('QUORVELL_ADMIN_EMAIL', 'owner@example.org')
  accounts = new MemoryAccountStore()
  community = new Community()
  tickets = new Tickets()
  announce = vi.fn(async () => true)
  asker = null
  audit = new Audit(null)
  letters = []
  const told = (letter: Mail) => void letters.push(letter)
  // `asker` is read anew at each request, so assigning it changes who is signed in without
  // mounting the app again.
  const auth = { enabled: true, accounts, accountFromRequest: () => asker, post: told }
  const publicInfo = () => ({ invite: null, connect: null, linked: null })
  const discord = { publicInfo, announce }
  ask = await asking((_, app) => mountCommunity(app, auth, { community, audit, tickets, discord }))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

/**
 * Rights are set by an update after the account is created. By default a member is on Pro with a
 * confirmed address, so neither the daily cap nor the email check gets in the way; `changes` wins
 * over both.
 */
async function member(username: string, changes: AccountChanges = {}): Promise<Account> {
  const { id } = await accounts.create({
    username,
    usernameKey: username.toLowerCase(),
    email: `${username.toLowerCase()}@example.org`,
    passwordHash: '',
    termsVersion: '',
    marketingOptIn: false,
  })
  const rights = { admin: false, emailVerified: true, tier: 'pro' } as const
  const account = await accounts.update(id, { ...rights, ...changes })
  if (!account) throw new Error('no account')
  return account
}

/**
 * The address is left unconfirmed on purpose: it shows that moderating doesn't depend on it. To
 * start a thread, this account has to be confirmed first.
 */
const moderator = () =>
  member('Odile', { admin: true, permissions: ['community.moderate'], emailVerified: false })

const post = (path: string, payload: object) => ask(`/api/community/${path}`, payload)
const read = async (path: string) => record((await ask(`/api/community${path}`)).answer)
/**
 * Returns the new thread's id. A refused start gives the text "undefined", so the failure shows up
 * later, when that id is used.
 */
const start = async (more: object = {}) => {
  const thread = { board: 'general', title: 'The salt coast', body: 'Who sails?', ...more }
  return String(record((await post('thread', thread)).answer).id)
}

test('everybody reads, and nobody is told an id, an address or who voted', async () => {
  const ann = await member('Ann', { tier: 'elite', discord: null })
  asker = ann
  const id = await start({
    board: 'requests',
    request: { kind: 'maps', licence: 'mine', link: 'HTTPS://maps.example/a b' },
  })
  await post('reply', { id, body: 'More of it tomorrow.' })
  expect(await read('')).toMatchObject({ signedIn: true, staff: false, me: { username: 'Ann' } })

  asker = null
  const answers = [
    await read(''),
    await read('/board/requests'),
    await read(`/thread/${id}`),
    await read('/person/ANN'),
  ]
  expect(answers).toMatchObject([
    { accountsOn: true, signedIn: false, me: null, staff: false, discord: { invite: null } },
    { sort: 'top', archived: false, threads: [{ id, replies: 1 }] },
    {
      author: { name: 'Ann', tier: 'elite', tierName: 'Elite', team: false, tags: [] },
      request: { kindName: 'Maps', link: 'https://maps.example/a%20b', votes: 1, voted: false },
      mine: false,
      replies: [{ body: 'More of it tomorrow.', mine: false, editedAt: null }],
    },
    { name: 'Ann', since: 'September 2026', posts: 2, status: null },
  ])
  // The answers are searched as one text, so an id is found however deep it sits. Ann's id is also
  // in the request's votes, so a leaked list of voters would fail here too.
  expect(JSON.stringify(answers)).not.toContain(ann.id)
  expect(JSON.stringify(answers)).not.toContain('@example.org')
  // Plain objects inherit a `constructor`, so a board lookup in one would find something here
  // instead of nothing.
  expect(await ask('/api/community/board/constructor')).toMatchObject({ status: 404 })
  expect(await ask('/api/community/person/Nobody')).toMatchObject({ status: 404 })
})

test('only members with a confirmed address write, and staff moderate without one', async () => {
  asker = await member('Ann')
  const id = await start()
  asker = null
  const writes = ['thread', 'reply', 'edit', 'profile', 'vote', 'withdraw', 'report']
  for (const path of [...writes, 'avatar/remove', 'banner/remove']) {
    // The payload holds no more than an id, which is too little for several of these paths. The
    // 401 therefore has to come before the payload is judged.
    expect(await post(path, { id })).toMatchObject({
      status: 401,
      answer: { error: 'Sign in to post — reading is open to everybody.' },
    })
  }
  const staffOnly = { status: 403, answer: { error: 'You need community.moderate for that.' } }
  // Moderating answers 403 even to somebody signed out, where the other writes answer 401.
  expect(await post('moderate', { id, hidden: true })).toMatchObject(staffOnly)
  asker = await member('Bo', { emailVerified: false })
  for (const path of writes) {
    expect(await post(path, { id })).toMatchObject({
      status: 403,
      answer: { error: 'Confirm your email address first — open the link we sent you.' },
    })
  }
  expect(await post('moderate', { id, hidden: true })).toMatchObject(staffOnly)
  const elsewhere = { headers: { Origin: 'https://elsewhere.example' } }
  expect(await ask('/api/community/reply', { id }, elsewhere)).toMatchObject({ status: 403 })
  asker = await moderator()
  expect(await post('moderate', { id, hidden: true })).toMatchObject({ status: 200 })
})

test('what is hidden is gone for everybody but staff', async () => {
  const ann = await member('Ann')
  asker = ann
  const id = await start()
  await post('reply', { id, body: 'A secret' })
  // The reply's id is taken from the store, which keeps hidden replies as well.
  const replyId = community.thread(id)?.replies[0]?.id
  const odile = await moderator()
  asker = odile
  await post('moderate', { id, replyId, hidden: true })
  expect(await read(`/thread/${id}`)).toMatchObject({
    replies: [{ hidden: true, body: 'A secret' }],
  })

  asker = ann
  const seen = await read(`/thread/${id}`)
  // A hidden reply leaves a stub with its id for members, without its words, while the board's
  // count of replies leaves it out.
  expect(seen).toMatchObject({ replies: [{ id: replyId, removed: true }] })
  expect(JSON.stringify(seen)).not.toContain('secret')
  expect(await read('/board/general')).toMatchObject({ threads: [{ replies: 0 }] })

  asker = odile
  await post('moderate', { id, hidden: true })
  expect(await read('/board/general')).toMatchObject({ threads: [{ id, hidden: true }] })
  asker = ann
  expect(await read('/board/general')).toMatchObject({ threads: [] })
  expect(await ask(`/api/community/thread/${id}`)).toMatchObject({ status: 404 })
  // The page itself still answers 200, as the page route doesn't ask who is looking. It must
  // therefore keep the title out and tell search engines to stay away.
  const page = await ask(`/community/t/${id}`)
  expect(page.status).toBe(200)
  expect(page.answer).toContain('<meta name="robots" content="noindex">')
  expect(page.answer).not.toContain('salt coast')
})

test('a Free Member starts one thread a day, and replies without end', async () => {
  asker = await member('Ann', { tier: 'free' })
  const first = Date.now()
  const id = await start()
  // The day is 24 hours from the last start, not a calendar day: at 18:59:59.999 on the 13th the
  // date has changed, yet the start is still refused.
  vi.setSystemTime(first + DAY - 1)
  const second = { board: 'general', title: 'Another', body: 'One' }
  expect(await post('thread', second)).toMatchObject({
    status: 429,
    answer: { error: ONE_A_DAY, nextAt: new Date(first + DAY).toISOString(), upgrade: true },
  })
  expect(await read('')).toMatchObject({ me: { unlimited: false, startedToday: 1 } })
  expect(await post('reply', { id, body: 'Still here.' })).toMatchObject({ status: 200 })
  vi.setSystemTime(first + DAY + 1)
  expect(await post('thread', second)).toMatchObject({ status: 200 })
  // The clock had been ahead, and is put right.
  vi.setSystemTime(first - 30 * DAY)
  // Both earlier threads are now dated in the future, and neither may use up the day's start.
  expect(await post('thread', second)).toMatchObject({ status: 200 })
})

test('limits count threads that were started, and every reply and edit that was sent', async () => {
  asker = await member('Ann')
  const thread = { board: 'general', title: 'One more', body: 'Yes' }
  // Too short a title is refused and doesn't count: of the five sent at once afterwards, three
  // still get through.
  expect(await post('thread', { ...thread, title: 'No' })).toMatchObject({ status: 400 })
  const sent = await Promise.all(Array.from({ length: 5 }, () => post('thread', thread)))
  expect(sent.map(({ status }) => status).sort()).toEqual([200, 200, 200, 429, 429])
  const { id } = record(sent.find(({ status }) => status === 200)?.answer)
  // Even rounds send an empty reply and get 400, odd rounds send a good edit and get 200. Replies
  // and edits share one allowance and refused ones count, so these eight use it up and the ninth
  // gets 429.
  for (let count = 0; count < 8; count++) {
    const [path, status] = count % 2 ? ['edit', 200] : ['reply', 400]
    const body = count % 2 ? 'Better words' : ''
    expect(await post(String(path), { id, body })).toMatchObject({ status })
  }
  expect(await post('reply', { id, body: 'Ninth' })).toMatchObject({
    status: 429,
    answer: { error: 'Slow down a little.' },
  })
  // Just over a minute on the faked clock frees the allowance again.
  vi.advanceTimersByTime(60_001)
  expect(await post('reply', { id, body: 'Ninth' })).toMatchObject({ status: 200 })
})

test('a report reaches the queue with what was said, and nobody else hears of it', async () => {
  asker = await member('Ann')
  const id = await start({ body: 'Something unkind' })
  const ann = asker
  asker = await member('Bo')
  // A report on a reply that doesn't exist must file nothing: the list below has to hold exactly
  // one ticket.
  expect(await post('report', { id, replyId: 'nothing1' })).toMatchObject({ status: 404 })
  const report = { id, reason: 'Unkind', detail: 'See the last word' }
  expect(await post('report', report)).toMatchObject({ status: 200, answer: { ok: true } })
  expect(tickets.list({ kind: 'report' })).toMatchObject([
    {
      subject: 'Forum: Unkind',
      body: `Thread “The salt coast” (${id}):\n\nSomething unkind\n\nSee the last word`,
      from: { accountId: asker.id, username: 'Bo', email: '' },
      about: { name: 'Ann', accountId: ann.id },
      game: { id: `forum:${id}`, name: 'Community forums' },
    },
  ])
})

test('the team takes a picture down, which is written down and told to its owner alone', async () => {
  const ann = await member('Ann')
  // Both pictures get the same record, so the avatar still standing afterwards shows that only the
  // banner was cleared.
  const about = { file: `${'0'.repeat(20)}.png`, type: 'image/png', at: '' }
  await community.setAvatar(ann.id, about)
  await community.setBanner(ann.id, about)
  const take = {
    username: 'Ann',
    which: 'banner',
    reason: 'It shows <b>a map</b> of\nsomebody else’s.',
  }
  asker = ann
  expect(await post('take-down', take)).toMatchObject({ status: 403 })
  expect(await read('/person/ann')).not.toHaveProperty('pictures')

  asker = await moderator()
  expect(await read('/person/ann')).toMatchObject({ pictures: ['avatar', 'banner'] })
  expect(await post('take-down', take)).toMatchObject({ status: 200 })
  // The second try finds no banner and gets 404. It must leave no trace either, as the log and the
  // letters are each expected to hold a single entry.
  expect(await post('take-down', take)).toMatchObject({ status: 404 })
  expect(community.profile(ann.id)).toMatchObject({ avatar: about, banner: null })
  // In the log the angle brackets are dropped and the line break becomes a space, so `<b>a
  // map</b>` reads "ba map/b".
  const detail = 'banner: It shows ba map/b of somebody else’s.'
  expect(audit.recent()).toMatchObject([{ who: 'Odile', what: 'take-down', target: 'Ann', detail }])
  expect(letters).toMatchObject([{ to: 'ann@example.org', text: expect.stringContaining('a map') }])
})

test('the team’s news is told on Discord, and stands in the forum also when that fails', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Only the first announcement fails. The thread must be stored all the same, and the failure
  // goes to the console, which is silenced above.
  vi.mocked(announce).mockRejectedValueOnce(new Error('out of reach'))
  asker = await moderator()
  // Starting a thread needs a confirmed address, also for staff.
  asker = await accounts.update(asker.id, { emailVerified: true })
  const id = await start({ board: 'announcements', title: 'The ferry sails' })
  expect(community.thread(id)).toMatchObject({ title: 'The ferry sails' })
  const told = { id, title: 'The ferry sails', body: 'Who sails?', author: 'Odile' }
  expect(announce).toHaveBeenCalledExactlyOnceWith(told)
  // A thread on the general board must not be announced, so the count of calls stays at one.
  await start()
  expect(announce).toHaveBeenCalledTimes(1)
  expect(console.error).toHaveBeenCalledWith(
    "  Discord: couldn't post the announcement: out of reach",
  )
})

test('a page exists for each board and thread, and for nothing else', async () => {
  asker = await member('Ann')
  const id = await start({ title: '</title><script>' })
  // Boards are reached by their slug, with or without a slash after `/community`. The title above
  // holds markup, which has to come out escaped in the page's head.
  const pages = ['/community', '/community/', '/community/looking-for-group', `/community/t/${id}`]
  for (const page of pages) expect(await ask(page)).toMatchObject({ status: 200 })
  expect((await ask(`/community/t/${id}`)).answer).toContain(
    '<title>&lt;/title&gt;&lt;script&gt; — Quorvell forums</title>',
  )
  for (const page of ['/community/lfg', '/community/t/nothing1']) {
    expect(await ask(page)).toMatchObject({ status: 404 })
  }
})
