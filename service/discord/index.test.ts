import { expect, test } from 'vitest'
import { openCommunity } from '../../tests/open-community.ts'

const THREAD = { id: 'a/b', title: '', body: 'New maps. <@1> @everyone', author: '' }

test('an announcement is posted with the way back to its thread, and pings nobody', async () => {
  const community = await openCommunity({ setUp: false })
  const { service, standIn, site } = community
  expect(await service.announce(THREAD)).toBe(false)
  await service.runSetup()
  const long = `${'x'.repeat(699)} y`
  for (const body of [THREAD.body, long])
    expect(await service.announce({ ...THREAD, body })).toBe(true)
  const [first, second] = [...standIn.guild.messages.values()].slice(-2)
  expect(first).toMatchObject({
    channel_id: community.channel('announcements'),
    mentions: [],
    embeds: [
      {
        title: 'Announcement',
        url: `${site}/community/t/a%2Fb`,
        description: THREAD.body,
        footer: { text: 'Posted by the team on the Quorvell forums' },
      },
    ],
  })
  expect(second?.embeds[0]?.description).toBe(`${'x'.repeat(699)}…`)
  standIn.refuse(/POST/)
  await expect(service.announce(THREAD)).rejects.toThrow('Internal Server Error')
})

test.each([
  ['an application id that is none', { applicationId: '123' }, [true, false, true]],
  ['no client secret', { clientSecret: '' }, [true, false, true]],
  ['no token', { botToken: 5 }, [false, false, true]],
  ['no public key', { publicKey: '' }, [true, true, false]],
])('with %s only what needs it is off', async (_, settings, switches) => {
  const { service, site } = await openCommunity({ settings, setUp: false })
  const { bot, linking, buttons, ...status } = service.status()
  expect([bot, linking, buttons]).toEqual(switches)
  expect(status).toMatchObject({
    addBotUrl: expect.stringMatching(/scope=bot&permissions=2253791067369463$/),
    redirectUri: `${site}/api/discord/callback`,
    setUp: false,
  })
})

test('a token that was written with a line break is refused without being told', async () => {
  const { service } = await openCommunity({ settings: { botToken: 'two\nlines\n' }, setUp: false })
  const refusal = await service.runSetup().catch(String)
  expect(refusal).toMatch(/^Error: no answer to GET /)
  expect(refusal).not.toContain('lines')
})
