import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { PermissionFlagsBits as P } from 'discord-api-types/v10'
import { expect, test } from 'vitest'
import { type Community, openCommunity } from '../../../tests/open-community.ts'

/**
 * What setup answers when its list of changes stayed empty. It is compared with toEqual, so a
 * single extra change or warning fails the test.
 */
const UNCHANGED = { ok: true, done: ['Everything was already as it should be.'], warnings: [] }
const FORUM = 15

/**
 * Takes the name as people see it, emoji and all, while community.channel takes the layout's key.
 * The object is the server's own, so a test can change it in place. The first match wins, so an
 * older channel left under the same name would be found before its replacement.
 */
const byName = (community: Community, name: string) => {
  const found = [...community.standIn.guild.channels.values()].find((each) => each.name === name)
  if (!found) throw new Error(`There is no ${name}.`)
  return found
}

test('an empty server gets everything, and a second run changes nothing', async () => {
  const community = await openCommunity({ setUp: false })
  const { guild } = community.standIn
  const first = await community.service.runSetup()
  expect(first).toMatchObject({ ok: true, warnings: [] })
  // The bot's own role is among the 13, and the categories are among the 27 channels.
  expect([guild.roles.size, guild.channels.size, guild.messages.size]).toEqual([13, 27, 4])
  expect(community.roles(guild.owner.id)).toEqual(['👑 Owner'])
  expect(guild.guild.system_channel_id).toBe(community.channel('welcome'))
  // In the order of posting; the last one is the faq message, the only one that gets pinned.
  expect([...guild.messages.values()].map(({ pinned }) => pinned)).toEqual([
    false,
    false,
    false,
    true,
  ])

  const saved = () => readFileSync(join(community.dir, 'discord-state.json'), 'utf8')
  const before = saved()
  // Empties the list of requests, so that the next call gives those of the second run alone.
  community.asked()
  community.restart()
  expect(await community.service.runSetup()).toEqual(UNCHANGED)
  const writes = community.asked().filter((line) => !line.startsWith('GET'))
  // Each of the four messages, the pin and the owner's role.
  expect(writes.filter((line) => !/messages|pins|members/.test(line))).toEqual([])
  // The owner's role is given in each run without asking whether it is worn already, so it counts
  // here. Pointing the join messages at welcome is skipped, because the server names that channel
  // already.
  expect(writes).toHaveLength(6)
  // The time of the setup may differ between the runs, so it is made the same on both sides; the
  // rest must match exactly.
  const withoutTime = (state: string) => ({ ...JSON.parse(state), setupAt: '' })
  expect(withoutTime(saved())).toEqual(withoutTime(before))
})

test.each([
  // What somebody wears, and where they can read and write.
  ['', '👋┃welcome 📜┃rules 🏷️┃roles-and-tiers', ''],
  ['member free', '📣┃announcements 💬┃general 🇩🇪┃deutsch ➕ Grab a Table', '💬┃general'],
  ['member pro', '✨┃supporters', '✨┃supporters'],
  ['member staff', '🛡️┃staff ✨┃supporters', '🛡️┃staff 📋┃mod-log'],
  ['member admin', '📋┃mod-log', '👋┃welcome 📣┃announcements'],
])('“%s” reads %s and writes in %s', async (roles, reads, writes) => {
  const community = await openCommunity()
  const { guild, join: come } = community.standIn
  // Turns the layout's keys into role ids: “member pro” becomes two ids. A key that has no role
  // noted adds nothing.
  const ids = roles.split(' ').flatMap((key) => community.service.state.roles?.[key] ?? [])
  const { id } = come('Ann', ids)
  // Type 4 is a category, in which nobody reads or writes.
  const all = [...guild.channels.values()].filter(({ type }) => type !== 4)
  const may = (right: bigint) =>
    all.filter((each) => guild.may(id, each) & right).map(({ name }) => name)
  const [seen, spoken] = [may(P.ViewChannel), may(P.SendMessages)]
  // Goes through the channels and looks for each name in the row's text, since names such as “➕
  // Grab a Table” hold spaces and the row can't be split at them. A channel that is renamed in the
  // layout has to be renamed in the rows too.
  for (const name of all.map((each) => each.name)) {
    if (reads.includes(name)) expect(seen).toContain(name)
    if (writes.includes(name)) expect(spoken).toContain(name)
  }
  if (!roles) expect([seen.length, spoken]).toEqual([3, []])
  if (roles === 'member free') {
    for (const name of ['✨┃supporters', '🛡️┃staff']) expect(seen).not.toContain(name)
    for (const name of ['📣┃announcements', '📜┃rules']) expect(spoken).not.toContain(name)
  }
})

test('a run that is stopped in the middle is gone on with, and makes nothing twice', async () => {
  const community = await openCommunity({ setUp: false })
  const { standIn } = community
  // The space after the digits keeps the pattern to the request for the server itself; without it
  // the roles' and channels' requests would fit as well.
  standIn.refuse(/GET \/guilds\/\d+ /)
  await expect(community.service.runSetup()).rejects.toThrow('Internal Server Error')
  expect(community.service.status()).toMatchObject({ setUp: false, setupAt: null })

  // One stop each among the roles, the channels and the messages, in the order in which a run
  // makes them. A refusal holds for one request, so each run gets past the last stop and on to the
  // next.
  for (const sign of [/POST .*Pro"/, /POST .*┃help"/, /POST .*Quick answers/]) {
    standIn.refuse(sign)
    await expect(community.service.runSetup()).rejects.toThrow('Internal Server Error')
    community.restart()
  }
  // The roles are noted, so the server counts as set up, but no run has reached its end, so there
  // is no time yet.
  expect(community.service.status()).toMatchObject({ setUp: true, setupAt: null })
  expect(await community.service.runSetup()).toMatchObject({ done: ['Posted the faq message.'] })
  const { guild } = standIn
  expect([guild.roles.size, guild.channels.size, guild.messages.size]).toEqual([13, 27, 4])
  expect(await community.service.runSetup()).toEqual(UNCHANGED)
})

test('what somebody changed by hand is put back, and what they made themselves stays', async () => {
  const community = await openCommunity()
  const { guild, removeChannel } = community.standIn
  const { service } = community
  const own = guild.makeChannel({ name: 'our-own', type: 0 })
  const roleId = service.state.roles?.pro ?? ''
  // Written straight into the server's objects, as if a person had done it in Discord; the service
  // isn't told.
  Object.assign(guild.role(roleId), { name: 'Rich', permissions: String(P.Administrator) })
  Object.assign(guild.everyone, { permissions: String(P.MentionEveryone) })
  Object.assign(byName(community, '💬┃general'), { topic: 'Anything', parent_id: null })
  byName(community, '🛡️ STAFF').permission_overwrites = []
  removeChannel(community.channel('art'))
  const [welcome, rules] = [...guild.messages.values()]
  if (!welcome || !rules) throw new Error('Nothing was posted.')
  // The emptied welcome message is filled again without a line in the list of changes below, so
  // its embeds are checked separately.
  welcome.embeds = []
  guild.messages.delete(rules.id)

  // Compared in full and in order: roles first, then channels, then messages. The channel our-own
  // must not turn up here.
  expect(await service.runSetup()).toEqual({
    ok: true,
    done: [
      'Put the role 💎 Pro back as it should be.',
      'Set what @everyone may do.',
      'Put 💬┃general back as it should be.',
      'Made 🗺️┃maps-and-art.',
      "Put 🛡️ STAFF's permissions back.",
      'Posted the rules message.',
    ],
    warnings: [],
  })
  expect(welcome.embeds).toHaveLength(1)
  expect(guild.channels.get(own.id)?.name).toBe('our-own')
  expect(await service.runSetup()).toEqual(UNCHANGED)
})

test('without Community there is a text channel, and the forum takes its place later', async () => {
  const community = await openCommunity({ setUp: false })
  const { guild } = community.standIn.guild
  // Setup reads the features anew in each run, so switching them is enough to change what the next
  // run makes.
  guild.features = []
  const warnings = [expect.stringContaining('will become a forum')]
  expect(await community.service.runSetup()).toMatchObject({ warnings })
  guild.features = ['COMMUNITY']
  const done = ['Replaced 🎲┃looking-for-group with a forum.', 'Made 🎲┃looking-for-group.']
  expect(await community.service.runSetup()).toMatchObject({ done, warnings: [] })
  const { type, available_tags: tags } = byName(community, '🎲┃looking-for-group')
  expect([type, tags]).toEqual([
    FORUM,
    expect.arrayContaining([{ name: 'Campaign', emoji_name: '📚' }]),
  ])
})

test.each<[string, (community: Community) => void, string]>([
  [
    'a category that is hidden from the bot',
    ({ standIn: { guild } }) => {
      const made = guild.makeChannel({ name: '📌 START HERE', type: 4 })
      made.permission_overwrites = [
        { id: guild.id, type: 0, allow: '0', deny: String(P.ViewChannel) },
      ]
    },
    'The bot can’t see 📌 START HERE, so it can’t build inside it.',
  ],
  [
    'a role above the bot’s',
    ({ standIn: { guild } }) => void guild.addRole({ name: 'Boss' }, { position: 9 }),
    'A role is above the bot’s, so it can’t put the roles in order.',
  ],
  [
    'a layout’s role that the bot can’t reach',
    ({ standIn: { guild } }) => void guild.addRole({ name: '⭐ Staff' }, { position: 9 }),
    'Couldn’t update ⭐ Staff (Missing Permissions at PATCH',
  ],
  [
    'a message that can’t be pinned',
    ({ standIn }) => standIn.refuse(/PUT .*pins/, 403, 'Missing Permissions'),
    'Couldn’t pin the faq message (Missing Permissions at PUT',
  ],
])('%s is told of, and all the rest is made', async (_, prepare, warning) => {
  const community = await openCommunity({ setUp: false })
  prepare(community)
  const answer = await community.service.runSetup()
  expect(answer).toMatchObject({ ok: true })
  // runSetup may also answer with an error and no warnings; then this is false and the check
  // fails. Joining the warnings lets a row give only a part of the sentence.
  expect('warnings' in answer && answer.warnings.join()).toContain(warning)
  expect(byName(community, '📋┃mod-log')).toBeDefined()
})

test('a bot whose own role can’t be moved orders what is below it', async () => {
  const community = await openCommunity({ setUp: false })
  const { standIn } = community
  standIn.botStaysPut = true
  standIn.guild.botRole.position = 20
  expect(await community.service.runSetup()).toMatchObject({ warnings: [] })
  // Sorts a copy from the highest position down, so the bot's role, left at 20, comes first.
  const top = [...standIn.guild.roles.values()].sort((one, other) => other.position - one.position)
  expect(top.map(({ name }) => name).slice(0, 4)).toEqual([
    'Quorvell',
    '👑 Owner',
    '🛡️ Admin',
    '⚔️ Moderator',
  ])
  expect(await community.service.runSetup()).toEqual(UNCHANGED)
})

test('two who press the button get one run, which waits when Discord asks it to', async () => {
  const community = await openCommunity({ setUp: false })
  const { standIn, service } = community
  // Discord gives retry_after in seconds. A wait of 0.05 is sat out and the run goes on; the 600
  // further down are too long, and the run fails with Discord's own words.
  standIn.refuse(/POST .*Owner/, 429, 'You are being rate limited.', { retry_after: 0.05 })
  const both = await Promise.all([service.runSetup(), service.runSetup()])
  // The very same object, so the second press joined the run that was under way.
  expect(both[0]).toBe(both[1])
  expect(standIn.guild.roles.size).toBe(13)
  standIn.refuse(/GET .*roles/, 429, 'You are being rate limited.', { retry_after: 600 })
  await expect(service.runSetup()).rejects.toThrow('You are being rate limited')
})

test('without a bot nothing is asked of Discord', async () => {
  const community = await openCommunity({ settings: { guildId: '14000000000000' } })
  const { service } = community
  expect(await service.runSetup()).toEqual({
    error: 'The Discord bot isn’t set up yet — see DISCORD-SETUP.md.',
  })
  expect(community.asked()).toEqual([])
  expect(service.status()).toMatchObject({ bot: false, linking: false, buttons: true })
})

test('a state that can’t be read is kept for a person to look at', async () => {
  const community = await openCommunity()
  // JSON that breaks off in the middle, as after a write that was cut short.
  writeFileSync(join(community.dir, 'discord-state.json'), '{"roles": ')
  community.restart()
  expect(community.service.status()).toMatchObject({ setUp: false })
  // This run saves a new state under the old name, so the broken text survives only if it was put
  // aside before.
  await community.service.runSetup()
  const [aside = ''] = readdirSync(community.dir).filter((name) => name.includes('unreadable'))
  expect(readFileSync(join(community.dir, aside), 'utf8')).toBe('{"roles": ')
})
