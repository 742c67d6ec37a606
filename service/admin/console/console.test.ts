import { expect, test, vi } from 'vitest'
import { list, record, text } from '../../../ground/input/read.ts'
import type { Permission } from '../../../protocol/index.ts'
import { type Desk, openDesk } from '../../../tests/open-desk.ts'
import type { AccountChanges } from '../../accounts/account.ts'
import { KEYS } from '../../accounts/staff/permissions.ts'
import { COMMANDS, words } from './index.ts'

/** Each line as it would be read, with its tone where it isn't ordinary. */
async function type(desk: Desk, line: string): Promise<string[]> {
  const { answer } = await desk.post('console', { line })
  return list(record(answer).lines).map((each) => {
    const { tone, text: said } = record(each)
    return tone === 'out' ? text(said) : `${tone}: ${said}`
  })
}

test.each([
  ['  ', []],
  [`close T-1  "out of oil"`, ['close', 'T-1', 'out of oil']],
  [`close T-1 'out of "oil"' ""`, ['close', 'T-1', 'out of "oil"', '']],
  [`note T-1 it's Bo's "lamp`, ['note', 'T-1', "it's", "Bo's", '"lamp']],
])('%j is split into words', (line, expected) => {
  expect(words(line)).toEqual(expected)
})

test('a command is found however it is typed, and a refusal says what to do next', async () => {
  const desk = await openDesk()
  await desk.sitDown('Sam', ['tickets.view', 'tickets.reply'])
  expect(await type(desk, ' ')).toEqual([])
  expect(await type(desk, 'HELP Tier')).toEqual([
    'head: tier <user> <tier>',
    'Change somebody’s membership.',
    'dim: Needs: users.tier',
  ])
  expect(await type(desk, 'constructor')).toEqual([
    'err: No command called "constructor". Type `help`.',
  ])
  expect(await type(desk, 'tier Sam pro')).toEqual([
    'err: You need users.tier for that.',
    'dim: Ask an owner for: grant Sam users.tier',
  ])
  const help = await type(desk, 'help')
  expect(help).toHaveLength(21)
  expect(help).toContain('  tickets [open|closed|all]          People asking us for help.')
  expect(help[5]).toBe(
    'dim:   game <id>                          One table: who is at it, what they are playing, who is banned.  (needs games.view)',
  )
  const { answer, status } = await desk.post('console', { line: `note T-1 ${'x'.repeat(500)}` })
  expect([status, answer]).toEqual([
    400,
    { error: 'That is longer than 500 characters, so nothing was done.' },
  ])
})

test('each command takes one right, and without it all others together do nothing', async () => {
  const desk = await openDesk()
  const ann = await desk.join('Ann')
  desk.host('keep', 'Bo')
  const { tickets, restart } = desk.parts
  const nobody = { accountId: null, username: '' }
  const { id: ticket } = await tickets.openTicket({
    ...nobody,
    subject: 'The lantern',
    body: 'It went out.',
    email: '',
    url: '',
  })
  const { id: report } = await tickets.openReport({
    ...nobody,
    reason: 'Rude',
    detail: '',
    gameId: 'keep',
    gameName: '',
    about: { name: 'Cy', accountId: null, seatId: 'seat-3', isGM: false },
  })
  const commands: Record<string, Permission | null> = {
    help: null,
    whoami: null,
    perms: null,
    status: null,
    games: 'games.view',
    'game keep': 'games.view',
    users: 'users.view',
    'user Ann': 'users.view',
    'tier Ann pro': 'users.tier',
    'admin Ann on': 'users.admin',
    'grant Ann all': 'users.admin',
    'revoke Ann all': 'users.admin',
    tickets: 'tickets.view',
    [`show ${ticket}`]: 'tickets.view',
    reports: 'reports.view',
    [`show ${report}`]: 'reports.view',
    [`note ${ticket} Lit.`]: 'tickets.reply',
    [`close ${ticket}`]: 'tickets.reply',
    [`note ${report} Told.`]: 'reports.act',
    [`close ${report}`]: 'reports.act',
    [`reopen ${ticket}`]: 'tickets.reply',
    [`reopen ${report}`]: 'tickets.reply',
    audit: 'audit.view',
    restart: 'server.restart',
  }
  const named = new Set(Object.keys(commands).map((line) => words(line)[0]))
  expect(named).toEqual(new Set(COMMANDS.map(({ name }) => name)))

  const state = () =>
    JSON.stringify([desk.account(ann.id), tickets.get(ticket), tickets.get(report), desk.log()])
  for (const [line, right] of Object.entries(commands)) {
    if (right) {
      const before = state()
      const others = KEYS.filter((key) => key !== right)
      await desk.sitDown(`Other ${line}`, others)
      const [refusal] = await type(desk, line)
      expect(refusal, line).toMatch(/^err: (You need|That one needs) /)
      expect(refusal).toContain(right)
      expect([state(), restart?.pending()], line).toEqual([before, null])
    }
    await desk.sitDown(`Sam ${line}`, [right ?? 'users.email'])
    expect((await type(desk, line))[0], line).not.toMatch(/^err/)
  }
})

test('games are found by a piece of their name, and shown without anybody’s token', async () => {
  const desk = await openDesk()
  const bo = await desk.join('Bo')
  await desk.sitDown('Odile', ['games.view', 'users.view'])
  expect(await type(desk, 'games')).toEqual(['dim: Nobody is hosting anything.'])
  const keep = desk.host('keep', 'Ann', 'Bo')
  for (const seat of keep.seats.values()) {
    if (seat.name === 'Bo') Object.assign(seat, { accountId: bo.id, isGM: true, socketId: null })
  }
  const gone = { at: null, by: 'Ann', reason: '' }
  keep.banned.set('token-of-eve', { ...gone, name: 'Eve', until: null })
  keep.banned.set('token-of-nobody', { ...gone, name: '', until: Date.now() })
  expect(await type(desk, 'games inn')).toEqual(['dim: No table by that name.'])
  expect((await type(desk, 'games THE'))[1]).toMatch(/^keep +The keep +Ann +2 +1$/)
  expect(await type(desk, 'game kee')).toEqual(['err: No table with that id. Try `games`.'])
  const game = await type(desk, 'game keep')
  expect(game).toEqual([
    'head: The keep',
    '  id keep   system —   no password   listed',
    expect.stringMatching(/^ {2}started \d{4}-\d\d-\d\d \d\d:\d\d$/),
    '',
    'head:   At the table',
    '    Ann                  GM   guest     here',
    '    Bo                   GM   guest     away',
    '',
    'head:   Kept out by the GM',
    'dim:     Eve                  banned',
    'dim:     (before names were kept) timed out',
  ])
  expect((await type(desk, 'user bo')).slice(-2)).toEqual([
    'head:   Hosting 1',
    '    keep                   The keep',
  ])
})

test('people are found by whatever is known of them, and addresses stay masked', async () => {
  const desk = await openDesk()
  await desk.join('Ann', { emailVerified: false, terms: null })
  await desk.sitDown('Sam', ['users.view'])
  expect(await type(desk, 'user ANN@example.org')).toEqual([
    'head: Ann',
    '  A•••@example.org  (not confirmed)',
    expect.stringMatching(/^ {2}id /),
    expect.stringMatching(/^ {2}free {3}joined 20/),
    '  terms —   marketing no',
    '',
    'dim:   Hosting nothing right now.',
  ])
  expect(await type(desk, 'user ""')).toEqual(['err: No account like that.'])
  expect((await type(desk, 'users ann@ex'))[1]).toMatch(/^Ann {18}free {6}A•••@example\.org {21}20/)
  await Promise.all(Array.from({ length: 250 }, (_, place) => desk.join(`Sailor${place}`)))
  const found = await type(desk, 'users sailor')
  expect(found).toHaveLength(203)
  expect(found.slice(-2)).toEqual([
    'dim:   …and 50 more. Narrow it down.',
    'dim: Addresses are masked. Seeing them in full needs users.email.',
  ])
  await desk.sitDown('Odile')
  expect((await type(desk, 'user Ann'))[1]).toBe('  Ann@example.org  (not confirmed)')
})

const shutOut = { permissions: ['users.email'], role: 'admin' }
test.each<[string, AccountChanges, string[], AccountChanges]>([
  ['tier Ann', {}, ['err: Which tier? One of: guest, free, pro, elite, mythic, ultimate'], {}],
  ['tier Ann gold', {}, ['Ann: free → guest'], { tier: 'guest' }],
  ['admin Ann', {}, ['err: Say `on` or `off`.'], {}],
  [
    'admin Ann ON',
    {},
    [
      'Ann can sign in here.',
      'warn: They have no permissions yet, so they can see nothing. Try: grant Ann support',
    ],
    { admin: true },
  ],
  ['admin Ann on', shutOut, ['Ann can sign in here.'], { admin: true }],
  [
    'admin Ann off',
    { admin: true, ...shutOut },
    ['Ann can no longer sign in here, and their permissions are gone.'],
    { admin: false, permissions: [], role: null },
  ],
  ['admin Odile off', {}, ['err: You can’t take away your own access from in here.'], {}],
  [
    'admin owner off',
    {},
    ['err: That account is the owner of this server. Change the owner address first.'],
    {},
  ],
  // Nothing that they had before comes back with it.
  [
    'grant Ann tickets.view',
    shutOut,
    ['Ann gained: tickets.view', 'Console access turned on for them.'],
    { admin: true, permissions: ['tickets.view'], role: null },
  ],
  [
    'grant Ann Users.Email users.admin',
    { admin: true, permissions: ['users.email'], role: 'billing' },
    [
      'Ann gained: users.admin',
      'warn: users.admin lets them grant permissions, including to themselves.',
    ],
    { permissions: ['users.email', 'users.admin'], role: 'billing' },
  ],
  [
    'grant Ann users.email',
    { admin: true, permissions: ['users.email'] },
    ['dim: Ann already had all of that.'],
    { permissions: ['users.email'] },
  ],
  [
    'grant Ann tickets.veiw audit.view',
    {},
    ['err: No such permission: tickets.veiw. Try `perms`.'],
    {},
  ],
  ['grant Ann ""', {}, ['err: That granted nothing.'], {}],
  [
    'revoke Ann all',
    { admin: true, permissions: ['users.email'], role: 'billing' },
    [
      'Ann lost: users.email',
      'warn: They now have console access and nothing they can do with it.',
    ],
    { admin: true, permissions: [], role: 'billing' },
  ],
  ['revoke Ann audit.view', {}, ['dim: Ann did not have any of those.'], {}],
  [
    'revoke owner all',
    {},
    ['err: The owner’s permissions are not a list — they cannot be revoked.'],
    {},
  ],
])('%s', async (line, before, said, after) => {
  const desk = await openDesk()
  await desk.join('owner', { admin: true })
  const { id } = await desk.join('Ann', before)
  const held = desk.account(id)
  await desk.sitDown('Odile')
  expect(await type(desk, line)).toEqual(said)
  expect(desk.account(id)).toMatchObject({ ...held, ...after, updatedAt: expect.any(String) })
  expect(desk.log()).toHaveLength(said[0]?.startsWith('err') ? 0 : 1)
})

test('a moderator answers reports and no tickets, and what was done stays with the item', async () => {
  const desk = await openDesk()
  const { tickets } = desk.parts
  const about = { name: 'Cy', seatId: 'seat-3', accountId: null, isGM: true }
  const { id: report } = await tickets.openReport({
    reason: 'Rude',
    detail: 'Twice.\nIn a row.',
    accountId: null,
    username: 'Bo',
    about,
    gameId: 'keep',
    gameName: 'The Keep',
  })
  const { id: ticket } = await tickets.openTicket({
    subject: 'The lantern',
    body: 'It went out.',
    email: 'ann@example.org',
    username: null,
    accountId: null,
    url: '',
  })
  await desk.sitDown('Mo', ['reports.view', 'reports.act'])
  expect(await type(desk, 'reports')).toEqual([
    'head: id        when              from               subject',
    expect.stringMatching(/^R-\w{5} {3}\d{4}-\d\d-\d\d \d\d:\d\d {2}Bo {17}Rude$/),
    `dim: Read one with \`show ${report}\`.`,
  ])
  expect(await type(desk, `show ${ticket}`)).toEqual(['err: That one needs tickets.view.'])
  expect(await type(desk, `close ${ticket}`)).toEqual(['err: That one needs tickets.reply.'])
  expect(await type(desk, `note ${report}`)).toEqual([
    'err: Say something. Wrap it in quotes if it has spaces.',
  ])
  expect(await type(desk, `close ${report} "talked to them"`)).toEqual([`${report} closed.`])
  expect(await type(desk, 'reports')).toEqual(['dim: Nothing to look at.'])
  expect(await type(desk, `show ${report.toLowerCase()}`)).toEqual([
    `head: ${report}  Rude`,
    expect.stringMatching(/^ {2}\d{4}-\d\d-\d\d \d\d:\d\d {3}closed$/),
    '  from Bo',
    '  about Cy (the GM)   at The Keep',
    'dim:   A report is a message from a person, with a person’s motives. Nothing here has acted on it.',
    '',
    '  Twice.',
    '  In a row.',
    '',
    'head:   What was done',
    expect.stringMatching(/^ {4}\S+ \S+ {2}Mo {13}talked to them$/),
  ])
  await desk.sitDown('Sam', ['tickets.view', 'tickets.reply'])
  expect((await type(desk, `show ${ticket}`))[2]).toBe('  from (not signed in)  a•••@example.org')
  expect(await type(desk, `reopen ${report}`)).toEqual([`${report} is open again.`])
  expect(await type(desk, 'note T-0')).toEqual(['err: No ticket or report with that id.'])
  expect(desk.log()).toEqual([`reopen ${report}: `, `close ${report}: talked to them`])
})

test('a restart is planned, asked for again, called off, and comes at once when nobody plays', async () => {
  const desk = await openDesk()
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 8, 12, 19, 0) })
  await desk.sitDown('Odile')
  const keep = desk.host('keep', 'Ann', 'Bo')
  const planned = (time: string) => [
    '2 people are playing, and have been told.',
    `Restarting at ${time}, with reminders on the way.`,
    'dim: If they all leave before then it goes early rather than waiting for nobody.',
  ]
  expect(await type(desk, 'restart cancel')).toEqual(['dim: Nothing was scheduled.'])
  // What would end in no date at all gets the usual notice.
  for (const odd of ['1e999', '1e15', 'soon', '0', '']) {
    desk.parts.restart?.cancel()
    expect(await type(desk, `restart ${odd}`)).toEqual(planned('19:30'))
  }
  expect(await type(desk, 'restart')).toEqual([
    'Already scheduled, in about 30 minutes.',
    'dim: restart now, restart <minutes>, or restart cancel.',
  ])
  expect(await type(desk, 'restart 5')).toEqual(planned('19:05'))
  expect(await type(desk, 'restart Now')).toEqual(planned('19:01'))
  expect(await type(desk, 'status')).toEqual([
    'head: Quorvell',
    '  accounts   1',
    '  tables     1 hosted, 2 people sitting at them',
    'warn:   restart    scheduled, in about 1 minute',
    '  tickets    0 open',
    '  reports    0 open',
  ])
  expect(await type(desk, 'restart cancel')).toEqual(['Called off, and the table has been told.'])
  expect(desk.onDue).not.toHaveBeenCalled()
  keep.seats.clear()
  expect(await type(desk, 'restart')).toEqual(['Nobody is playing. Restarting now.'])
  expect(desk.onDue).toHaveBeenCalledOnce()
  expect(desk.log().slice(0, 2)).toEqual([
    'restart : nobody playing, at once',
    'restart : 2 playing, 1 min',
  ])

  const alone = await openDesk({ restart: null })
  await alone.sitDown('Odile')
  expect(await type(alone, 'restart now')).toEqual([
    'err: This server cannot restart itself. Restart it by hand.',
  ])
})

test('the log is searched, and its columns cut nothing', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  desk.audit.write('Odile', 'export-marketing', '12 addresses')
  desk.audit.write('Bo', 'give', 'A very long name of somebody', 'Beasts for good')
  expect(await type(desk, 'audit "nobody did this"')).toEqual(['dim: Nothing recorded yet.'])
  expect(await type(desk, 'audit')).toEqual([
    'head: when             who   what             to                           detail',
    expect.stringMatching(/^\S+ \S+ Bo {4}give {13}A very long name of somebody Beasts for good$/),
    expect.stringMatching(/^\S+ \S+ Odile export-marketing 12 addresses {17}$/),
  ])
})

test('a command that fails says so, and the terminal goes on', async () => {
  const desk = await openDesk()
  await desk.join('Ann')
  await desk.sitDown('Odile')
  vi.spyOn(desk.accounts, 'update').mockRejectedValueOnce(new Error('the disk is full'))
  expect(await type(desk, 'tier Ann pro')).toEqual(['err: That went wrong: the disk is full'])
  expect(await type(desk, 'tier Ann pro')).toEqual(['Ann: free → pro'])
})
