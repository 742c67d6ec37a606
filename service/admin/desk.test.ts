import { expect, test, vi } from 'vitest'
import { record } from '../../ground/input/read.ts'
import type { DeskPosts, DeskReads, Permission } from '../../protocol/index.ts'
import { openDesk } from '../../tests/open-desk.ts'
import { KEYS } from '../accounts/staff/permissions.ts'

const DAY = 86_400_000

const DOORS: Record<
  keyof DeskPosts | Exclude<keyof DeskReads, '/admin/api/me'>,
  Permission | null
> = {
  '/admin/api/account': 'users.view',
  '/admin/api/account/role': 'users.admin',
  '/admin/api/account/email': 'users.email',
  '/admin/api/account/moderate': 'users.moderate',
  '/admin/api/account/reset': 'users.reset',
  '/admin/api/account/grant': 'shop.manage',
  '/admin/api/shop': 'shop.manage',
  '/admin/api/shop/item': 'shop.manage',
  '/admin/api/shop/item/remove': 'shop.manage',
  '/admin/api/shop/system': 'shop.manage',
  '/admin/api/shop/pick': 'shop.manage',
  '/admin/api/table/stop': 'games.stop',
  '/admin/api/discord/setup': 'discord.manage',
  '/admin/api/console': null,
  '/admin/api/summary': null,
}
const READ = new Set(['/admin/api/shop', '/admin/api/summary', '/admin/api/marketing.csv'])

test('every door is closed to whoever lacks its right, and says so before it looks at anything else', async () => {
  const desk = await openDesk()
  const ann = await desk.join('Ann')
  const everything = { id: ann.id, itemId: desk.beasts.id, action: 'suspend', line: 'help' }
  const doors = Object.entries({ ...DOORS, '/admin/api/marketing.csv': 'users.email' })
  for (const [address, right] of doors) {
    const knock = (headers?: Record<string, string>) =>
      READ.has(address) ? desk.ask(address) : desk.ask(address, everything, headers && { headers })
    const stranger = { status: 403, answer: { error: 'Not for you.' } }
    desk.leave()
    expect(await knock({ 'Content-Type': 'text/plain' }), address).toMatchObject(stranger)
    // The flag alone, or a right that there isn't, opens nothing.
    await desk.sitDown(`Flag${address}`, ['everything'])
    expect(await knock(), address).toMatchObject(stranger)
    if (!right) continue
    await desk.sitDown(
      `Other${address}`,
      KEYS.filter((key) => key !== right),
    )
    const answer = { error: `You need ${right} for that.` }
    expect(await knock(), address).toMatchObject({ status: 403, answer })
  }
  expect(desk.log()).toEqual([])
  expect(desk.account(ann.id)).toBe(ann)

  await desk.sitDown('Odile')
  const sent = (headers: Record<string, string>) => desk.post('console', everything, headers)
  expect(await sent({ 'Content-Type': 'text/plain' })).toMatchObject({ status: 415 })
  expect(await sent({ Origin: 'https://elsewhere.example' })).toMatchObject({ status: 403 })
  expect(await sent({})).toMatchObject({ status: 200 })
})

test('the page learns who sits there, and shows each of them only what they were given', async () => {
  const desk = await openDesk()
  await desk.join('Ann', { marketingOptIn: true })
  desk.host('keep', 'Bo', 'Cy')
  desk.host('inn', 'Di', 'Ed', 'Flo').seats.forEach((seat) => {
    seat.coGM = seat.name === 'Di'
    seat.isGM ||= seat.name === 'Flo'
  })
  expect((await desk.read('me')).answer).toMatchObject({ admin: false, signedIn: false })
  await desk.sitDown('Flag', [])
  expect((await desk.read('me')).answer).toEqual({
    admin: false,
    signedIn: true,
    username: 'Flag',
    owner: false,
    permissions: [],
    accountsOn: true,
  })

  const shown = async (permissions: readonly string[], query = '') => {
    await desk.sitDown(`With ${permissions.join(' ')} ${query}`, permissions)
    return record((await desk.read(`summary${query}`)).answer)
  }
  const nothing = {
    accounts: [],
    tables: [],
    marketingCount: null,
    requests: null,
    discord: null,
    shopItems: [],
    queue: null,
  }
  const one = await shown(['audit.view'])
  expect(one).toMatchObject({ ...nothing, mode: 'preview', me: { permissions: ['audit.view'] } })
  expect(Object.values(record(one.can))).toEqual(Array.from({ length: 8 }, () => false))
  expect(await shown(['tickets.view'])).toMatchObject({
    ...nothing,
    queue: { reports: { open: 0 } },
  })
  expect(await shown(['users.email'])).toMatchObject({ ...nothing, marketingCount: 1 })

  const all = await shown(KEYS)
  expect(all).toMatchObject({
    accounts: [
      { username: 'Ann', email: 'A****@e****.org', owns: [], suspended: null },
      {},
      {},
      {},
      {},
      {},
    ],
    tables: [
      { id: 'inn', host: 'Flo', online: 3, seats: [{ name: 'Di', tier: 'guest' }, {}, {}] },
      { id: 'keep', host: 'Bo', hasPassword: false, systemName: null },
    ],
    requests: [],
    discord: { bot: true },
  })
  expect(JSON.stringify(all)).not.toMatch(/token|@example/)
  const kept = await shown(KEYS, '?only=tables')
  expect(kept).toMatchObject({ ...nothing, tables: [{ id: 'inn' }, { id: 'keep' }] })
  expect(Object.keys(kept)).toEqual(Object.keys(all))
})

test('an account is described anew when it changes, and when something of it runs out', async () => {
  const desk = await openDesk()
  const { id } = await desk.join('Ann')
  await desk.sitDown('Odile')
  const ann = async () => record((await desk.read('summary')).answer).accounts
  expect(await ann()).toMatchObject([{ tier: 'free' }, {}])
  await desk.post('account', { id, tier: 'pro' })
  await desk.post('account/moderate', { id, action: 'suspend', length: '2d', reason: 'Spam' })
  await desk.post('account/grant', { id, itemId: desk.beasts.id, length: '4d' })
  const beasts = { name: 'Beasts', kind: 'bestiary', itemId: desk.beasts.id }
  expect(await ann()).toMatchObject([
    { tier: 'pro', suspended: { by: 'Odile' }, owns: [beasts] },
    {},
  ])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3 * DAY })
  expect(await ann()).toMatchObject([{ suspended: null, owns: [beasts] }, {}])
  vi.setSystemTime(Date.now() + 2 * DAY)
  expect(await ann()).toMatchObject([{ suspended: null, owns: [] }, {}])
})

const OWN = 'You can’t take away your own access.'
test.each<[string, object, number, object]>([
  ['nothing', {}, 400, { error: 'Nothing to change.' }],
  ['an unknown tier', { tier: 'gold' }, 200, { account: { tier: 'guest' } }],
  [
    'a set and a right',
    { permissions: ['moderator', 'Audit.View'] },
    200,
    { account: { admin: true, permissions: expect.arrayContaining(['audit.view']) } },
  ],
  [
    'a right that there isn’t',
    { tier: 'pro', permissions: ['users.view', 'fly', 'constructor'] },
    400,
    { error: 'No such permission: fly, constructor' },
  ],
  ['nothing any more', { permissions: [] }, 200, { account: { admin: false, permissions: [] } }],
  ['the flag', { admin: 'true' }, 200, { account: { admin: false } }],
  ['their own flag', { id: 'Odile', admin: false }, 400, { error: OWN }],
  [
    'the owner’s flag',
    { id: 'owner', admin: null },
    400,
    { error: 'That account owns this server.' },
  ],
  [
    'the owner’s rights',
    { id: 'owner', permissions: ['users.view'] },
    400,
    { error: 'The owner’s permissions are not a list.' },
  ],
  ['nobody', { id: 'constructor', tier: 'pro' }, 404, { error: 'No such account.' }],
])('staff who change %s are answered as they should', async (_what, change, status, answer) => {
  const desk = await openDesk()
  const people = {
    ann: await desk.join('Ann', { role: 'support', permissions: ['users.view'] }),
    owner: await desk.join('owner', { admin: true }),
    Odile: await desk.sitDown('Odile'),
  }
  const { id = 'ann', ...rest } = record(change)
  const asked = Object.entries(people).find(([name]) => name === id)?.[1].id ?? id
  expect(await desk.post('account', { id: asked, ...rest })).toMatchObject({ status, answer })
  if (status !== 200) expect(desk.account(people.ann.id)).toBe(people.ann)
})

test('each part of one change takes its own right, and the log names them all', async () => {
  const desk = await openDesk()
  const { id } = await desk.join('Ann')
  await desk.sitDown('Bo', ['users.view', 'users.tier'])
  const both = { id, tier: 'pro', permissions: ['tickets.view', 'reports.view'] }
  expect(await desk.post('account', both)).toMatchObject({ status: 403 })
  await desk.sitDown('Odile')
  await desk.post('account', both)
  await desk.post('account/role', { id, role: 'billing' })
  expect(await desk.post('account/role', { id, role: 'toString' })).toMatchObject({ status: 400 })
  expect(desk.account(id)).toMatchObject({ role: 'billing', admin: true })
  await desk.post('account/role', { id })
  expect(desk.account(id)).toMatchObject({ role: null, admin: false, permissions: [] })
  expect(desk.log()).toEqual([
    'role Ann: none',
    'role Ann: billing',
    'account Ann: tier=pro permissions=tickets.view|reports.view role=null admin=true',
  ])
})

test('a whole address is shown once it is written down, and a password link goes to its owner alone', async () => {
  const desk = await openDesk()
  const ann = await desk.join('Ann')
  await desk.sitDown('Odile')
  expect((await desk.post('account/email', { id: ann.id })).answer).toEqual({ email: ann.email })
  expect((await desk.post('account/reset', { id: ann.id })).answer).toEqual({
    ok: true,
    sentTo: 'A•••@example.org',
  })
  expect(desk.auth.sendPasswordLink).toHaveBeenCalledExactlyOnceWith(expect.anything(), ann, {
    greeting: 'Hi Ann,',
    why: expect.stringContaining('at your request'),
  })
  expect(desk.log()).toEqual(['reset-link Ann: ', 'view-email Ann: '])
})

const BAD_DAYS = 'A number of days (1 or more), or leave it empty for until lifted.'
test.each<[string, object, number | null | string, string]>([
  [
    'a long reason',
    { length: '2w', reason: `<b>${'x'.repeat(300)}` },
    14,
    `for 2 weeks -- b${'x'.repeat(199)}`,
  ],
  ['no reason', { length: '', reason: '\u0007' }, null, 'until lifted'],
  ['a day', { days: 1 }, 1, 'for 1 days'],
  ['no days', { days: '' }, null, 'until lifted'],
  ['no time', { days: 0 }, BAD_DAYS, ''],
  ['too much time', { days: 4000 }, BAD_DAYS, ''],
  ['half a length', { length: 'soon' }, 'Say how long as a number and a letter', ''],
  ['another name', { action: 'ban' }, 'Suspend, or lift.', ''],
])('a suspension with %s', async (_what, asked, end, words) => {
  const desk = await openDesk()
  const { id } = await desk.join('Ann')
  await desk.sitDown('Odile')
  const { answer } = await desk.post('account/moderate', { id, action: 'suspend', ...asked })
  if (typeof end === 'string') {
    expect(record(answer).error).toContain(end)
    expect(desk.account(id).suspended).toBeUndefined()
    return
  }
  const { until = 0 } = desk.account(id).suspended ?? {}
  expect(until && Math.round((until - Date.now()) / DAY)).toBe(end)
  expect(desk.auth.revokeSessions).toHaveBeenCalledExactlyOnceWith(id)
  expect(desk.log()).toEqual([`suspend Ann: ${words}`.slice(0, 213)])
})

test('nobody shuts out themselves or the owner, and anybody is let in again', async () => {
  const desk = await openDesk()
  const owner = await desk.join('owner', { admin: true })
  const me = await desk.sitDown('Odile')
  const moderate = async (id: string, action: string) =>
    (await desk.post('account/moderate', { id, action })).answer
  expect(await moderate(me.id, 'suspend')).toEqual({ error: 'That one is you.' })
  expect(await moderate(owner.id, 'suspend')).toEqual({ error: 'That account owns this server.' })
  expect(await moderate(owner.id, 'lift')).toMatchObject({ account: { suspended: null } })
})

test('the marketing list holds who asked for it, and no spreadsheet runs what is in it', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const list = async () => {
    const { answer, headers } = await desk.read('marketing.csv')
    expect(headers.get('Content-Disposition')).toMatch(/=quorvell-marketing-\d{4}-\d\d-\d\d\.csv$/)
    return String(answer).split('\r\n')
  }
  const header = 'username,email,membership,joined,asked_for_email_on'
  expect(await list()).toEqual([header, ''])
  const wants = { marketingOptIn: true, marketingUpdatedAt: '2026-09-12T19:30:00.000Z' }
  await desk.join('Ann', { ...wants, email: '=1+2@example.org' })
  await desk.join('Bo', { ...wants, tier: 'pro', email: '"a,b"@example.org' })
  await desk.join('Cy', { ...wants, emailVerified: false })
  await desk.join('Di')
  const today = new Date().toISOString().slice(0, 10)
  expect(await list()).toEqual([
    header,
    `Ann,'=1+2@example.org,Free Member,${today},2026-09-12`,
    `Bo,"""a,b""@example.org",Pro,${today},2026-09-12`,
    '',
  ])
  expect(desk.log()).toEqual(['export-marketing 2 addresses: ', 'export-marketing 0 addresses: '])
})

test('the shop is changed from the desk, and its orders name people without their addresses', async () => {
  const desk = await openDesk()
  const { id } = await desk.join('Ann')
  await desk.sitDown('Odile')
  const form = {
    kind: 'content',
    name: 'Salt Coast',
    description: '',
    price: '4.99',
    interval: 'month',
    grants: { contentKind: 'module' },
    published: true,
  }
  const { item } = record((await desk.post('shop/item', form)).answer)
  const itemId = record(item).id
  expect(await desk.post('shop/item', { ...form, name: ' ' })).toMatchObject({ status: 400 })
  await desk.post('shop/item', { id: itemId, published: false })
  await desk.post('shop/pick', { month: '2026-09', itemId })
  await desk.post('account/grant', { id, itemId })
  await desk.post('shop/item/remove', { id: itemId })
  expect(await desk.post('shop/item/remove', { id: 'toString' })).toMatchObject({ status: 400 })
  expect(await desk.post('shop/system', { id: 'chess', access: 'free' })).toMatchObject({
    status: 404,
  })
  await desk.accounts.remove(id)
  const { answer } = await desk.read('shop')
  expect(answer).toMatchObject({
    provider: 'paddle',
    kinds: { tier: { name: 'Membership' } },
    picks: [{ month: '2026-09', name: 'Salt Coast' }],
    orders: [{ username: '(gone)', itemName: 'Salt Coast', status: 'given-by-admin' }],
  })
  expect(JSON.stringify(answer)).not.toMatch(/accountId|@example/)
  expect(desk.log()).toEqual([
    'shop-remove Salt Coast: ',
    'give Ann: Salt Coast for good',
    `pick 2026-09: ${itemId}`,
    'shop-edit Salt Coast: draft',
    'shop-add Salt Coast: on sale',
  ])
})

test('a game is stopped with a reason, and Discord’s refusal doesn’t read like a success', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  desk.host('keep', 'Bo')
  const stop = { id: 'keep', reason: ' Spam ' }
  expect((await desk.post('table/stop', stop)).answer).toEqual({ ok: true, disconnected: 2 })
  expect(desk.parts.stopTable).toHaveBeenCalledWith('keep', { by: 'Odile', reason: 'Spam' })
  expect(await desk.post('table/stop', stop)).toMatchObject({ status: 404 })

  desk.runSetup.mockRejectedValueOnce(new Error('Missing Access'))
  expect(await desk.post('discord/setup')).toMatchObject({
    status: 502,
    answer: { error: 'Discord said no: Missing Access' },
  })
  desk.runSetup.mockResolvedValueOnce({ error: 'No bot.' })
  expect(await desk.post('discord/setup')).toMatchObject({ status: 400 })
  desk.runSetup.mockResolvedValueOnce({ ok: true, done: ['Made a role.'], warnings: [] })
  expect(await desk.post('discord/setup')).toMatchObject({ status: 200 })
  expect(desk.log()).toEqual(['discord-setup discord: 1 change(s)', 'stop-game keep: Spam'])

  const bare = await openDesk({ stopTable: null, discord: null })
  await bare.sitDown('Odile')
  for (const address of ['table/stop', 'discord/setup']) {
    expect(await bare.post(address, stop)).toMatchObject({ status: 503 })
  }
})
