import { expect, test, vi } from 'vitest'
import { type Community, openCommunity } from '../../tests/open-community.ts'

const wears = (community: Community, user: string, roles: string[]) =>
  expect.poll(() => community.roles(user)).toEqual(roles)

test('roles follow the membership and the place on the team, and no others are touched', async () => {
  const community = await openCommunity()
  const { accounts, standIn } = community
  const { user, account } = await community.member('Ann')
  const own = standIn.guild.addRole({ name: 'Bard' }).id
  standIn.guild.giveRole(user, own, true)

  await accounts.update(account.id, { tier: 'pro' })
  await wears(community, user, ['💎 Pro', 'Bard'])
  vi.stubEnv('QUORVELL_ADMIN_EMAIL', 'Boss@example.org')
  const rights = { admin: true, permissions: ['games.view'], role: 'moderator' }
  await accounts.update(account.id, rights)
  await wears(community, user, ['⚔️ Moderator', '⭐ Staff', '💎 Pro', 'Bard'])
  await accounts.update(account.id, { admin: false, tier: 'guest' })
  await wears(community, user, ['🎲 Free Member', 'Bard'])

  community.asked()
  await accounts.update(account.id, { username: 'Anna', passwordHash: 'new' })
  expect(community.asked()).toEqual([])
  standIn.guild.members.delete(user)
  expect(await community.service.syncAccount(accounts.peek(account.id))).toBe('not-in-server')
})

test('the sweep puts right what was changed elsewhere, one pass at a time', async () => {
  const community = await openCommunity()
  const { guild, hold } = community.standIn
  const people = [await community.member('Ann', { tier: 'pro' }), await community.member('Bo')]
  for (const { user } of people)
    guild.member(user).roles = [community.service.state.roles?.elite ?? '']
  const release = hold(/GET .*members/)
  community.asked()
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'] })
  community.service.startSweep(30_000)
  await vi.advanceTimersByTimeAsync(300_000)
  await expect.poll(() => community.standIn.requests).toHaveLength(1)
  release()
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(250)
    expect(people.map(({ user }) => community.roles(user))).toEqual([
      ['💎 Pro'],
      ['🎲 Free Member'],
    ])
  })
  vi.useRealTimers()
})

test('whoever deletes their account keeps no role, though a sync is under way', async () => {
  const community = await openCommunity()
  const { user, account } = await community.member('Ann', { tier: 'ultimate' })
  const release = community.standIn.hold(/GET .*members/)
  const sync = community.service.syncAccount(account)
  const removed = community.accounts.remove(account.id)
  release()
  expect(await sync).toBe('skipped')
  expect(await removed).toBe(true)
  expect(await community.service.syncAccount(account)).toBe('skipped')
  expect(community.roles(user)).toEqual([])
})

test('a Discord that doesn’t answer holds nobody up who leaves', async () => {
  const community = await openCommunity()
  const { user, account } = await community.member('Ann', { tier: 'pro' })
  const releases = [1, 2].map(() => community.standIn.hold(/DELETE .*roles/))
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const removed = community.accounts.remove(account.id)
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  expect(await removed).toBe(true)
  for (const release of releases) release()
  await wears(community, user, [])
})
