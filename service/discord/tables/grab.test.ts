/*
 * Follows tables from the moment somebody sits down in the grab channel until the last guest has
 * gone. What the service does about a move happens in the background, so the tests make a move and
 * then poll for its outcome. They compare two views, the voice channels that exist on the server
 * and the tables that the service has noted, which must agree in the end. Held or refused
 * requests, restarts and outages put the events in an awkward order.
 */
import { expect, test, vi } from 'vitest'
import { type Community, openCommunity } from '../../../tests/open-community.ts'
import { tableName } from './grab.ts'

/**
 * Tries the check every 10 ms until it passes or Vitest's time for waiting runs out.
 */
const soon = (check: () => void) => vi.waitFor(check, { interval: 10 })

/** A server whose voice channels are watched, with members who may sit down. */
async function openTables(options: Parameters<typeof openCommunity>[0] = {}) {
  const community = await openCommunity(options)
  const { standIn, service } = community
  const member = service.state.roles?.member ?? ''
  // A line that was told to begin anew comes again at once.
  vi.spyOn(Math, 'random').mockReturnValue(0)
  service.startLive()
  await soon(() => expect(standIn.gateway.heard.some(({ op }) => op === 2)).toBe(true))
  // Adds to the community itself and makes no copy. After a restart the tests ask it for its
  // service anew and keep none from before.
  return Object.assign(community, {
    come: (name: string) => standIn.join(name, [member]).id,
  })
}

/** All tables there are, with who sits at each. */
function tables({ standIn, channel }: Community): Record<string, string[]> {
  // Type 2 is a voice channel. The tavern and the grab channel belong to the layout, so whatever
  // is left was made for somebody. The result is keyed by channel name, so guests in one test need
  // names of their own.
  const made = [...standIn.guild.channels.values()].filter(
    ({ id, type }) => type === 2 && id !== channel('tavern') && id !== channel('grab'),
  )
  const name = (id: string) => standIn.guild.member(id).user.global_name ?? ''
  return Object.fromEntries(made.map((each) => [each.name, standIn.seated(each.id).map(name)]))
}

const idOf = ({ service }: Community) => Object.keys(service.state.tables)[0] ?? ''

test('whoever joins Grab a Table gets one, which goes with the last of its guests', async () => {
  const community = await openTables()
  const { standIn, come, channel } = community
  const [ann, bo, cem] = ['Ann', 'Bo', 'Cem'].map(come)
  if (!ann || !bo || !cem) throw new Error('Nobody came.')
  standIn.sit(ann, channel('grab'))
  await soon(() => expect(tables(community)).toEqual({ "Ann's Game": ['Ann'] }))
  const table = idOf(community)
  const posted = () =>
    [...standIn.guild.messages.values()].filter((each) => each.channel_id === table)
  await soon(() => expect(posted()).toMatchObject([{ mentions: [ann] }]))

  standIn.sit(bo, table)
  standIn.sit(cem, table)
  // Ann has a table already, so she is moved back to it and gets no second one. She comes last in
  // the list because she sat down again after the others.
  standIn.sit(ann, channel('grab'))
  await soon(() => expect(tables(community)).toEqual({ "Ann's Game": ['Bo', 'Cem', 'Ann'] }))
  standIn.sit(ann, null)
  // The table passes to Bo, who has sat there longer than Cem, and a second message pings him as
  // the new host.
  await soon(() => expect(posted()).toMatchObject([{}, { mentions: [bo] }]))
  expect(community.service.state.tables).toMatchObject({ [table]: { owner: bo } })
  standIn.sit(cem, channel('tavern'))
  standIn.sit(bo, null)
  await soon(() => expect(tables(community)).toEqual({}))
  expect(community.service.state.tables).toEqual({})
  // Nothing was logged, so no step failed quietly on the way.
  expect(community.log.mock.calls).toEqual([])
})

test('an impatient host who mutes themselves while they wait gets one table', async () => {
  const community = await openTables()
  const { standIn, come, channel } = community
  const ann = come('Ann')
  const release = standIn.hold(/POST .*channels /)
  // Three events from one seat, of which only the first is somebody sitting down. They arrive
  // while the request for the channel is held, when no table is noted yet that would show she has
  // been served.
  for (const muted of [false, true, false]) standIn.sit(ann, channel('grab'), muted)
  await soon(() => expect(standIn.requests.at(-1)?.line).toMatch(/POST .*channels/))
  release()
  await soon(() => expect(tables(community)).toEqual({ "Ann's Game": ['Ann'] }))
})

// Each row brings Ann into some trouble, and the shared test below then waits until neither a
// channel nor a note of one is left.
test.each<[string, (community: Community, ann: string) => Promise<void>]>([
  [
    'leaves before the table is there',
    async ({ standIn, channel }, ann) => {
      // Keeps Discord's answer back, so that Ann is gone by the time the service learns of the
      // channel it asked for.
      const release = standIn.hold(/POST .*channels /)
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(standIn.requests.at(-1)?.line).toMatch(/POST .*channels/))
      standIn.sit(ann, null)
      release()
    },
  ],
  [
    'leaves while the service is down',
    async (community, ann) => {
      const { standIn, channel } = community
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(Object.values(tables(community))).toEqual([['Ann']]))
      community.service.stop()
      // The connection must be closed before Ann leaves, or the service would still hear of it.
      await soon(() => expect(standIn.gateway.lines()).toBe(0))
      standIn.sit(ann, null)
      community.restart()
      community.service.startLive()
    },
  ],
  [
    'leaves while Discord restarts and forgets what it has told',
    async (community, ann) => {
      const { standIn, channel } = community
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(Object.values(tables(community))).toEqual([['Ann']]))
      // False means that the session can't be resumed. The service has to begin a new one and see
      // from the server's present state that Ann has left, since that event isn't sent again.
      standIn.gateway.invalidate(false)
      standIn.sit(ann, null)
    },
  ],
  [
    'leaves while the server is out of order',
    async (community, ann) => {
      const { standIn, channel } = community
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(Object.values(tables(community))).toEqual([['Ann']]))
      standIn.outage()
      standIn.sit(ann, null)
      // A service that starts in the middle of it is sent a server without channels.
      community.restart()
      community.service.startLive()
      await soon(() => expect(standIn.gateway.lines()).toBe(1))
      // There is nothing to poll for, because nothing should happen yet. The pause gives the
      // service time to act on the server without channels before the outage ends.
      await new Promise((later) => setTimeout(later, 100))
      standIn.outage(false)
    },
  ],
  [
    'leaves when the service ended before it heard of the channel that it had asked for',
    async (community, ann) => {
      const { standIn, channel } = community
      // Held late: the channel is made, but the answer that carries its id doesn't come. That is
      // why one table exists below while none is noted, and the next service has to recognise it
      // without an id.
      standIn.hold(/POST .*channels /, { late: true })
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(Object.keys(tables(community))).toHaveLength(1))
      expect(community.service.state.tables).toEqual({})
      community.restart()
      standIn.sit(ann, null)
      community.service.startLive()
    },
  ],
  [
    'waits for a table of which Discord said that it failed, and made it',
    async ({ standIn, channel }, ann) => {
      // The answer says 502 although the channel was made, so the service has to delete a channel
      // whose id it was never given in an answer.
      standIn.refuse(/POST .*channels /, 502, 'Bad Gateway', { late: true })
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(standIn.requests.at(-1)?.line).toMatch(/DELETE/))
    },
  ],
  [
    'leaves when Discord won’t delete the channel at first',
    async (community, ann) => {
      const { standIn, channel } = community
      standIn.sit(ann, channel('grab'))
      await soon(() => expect(Object.values(tables(community))).toEqual([['Ann']]))
      standIn.refuse(/DELETE/)
      standIn.sit(ann, null)
      await soon(() => expect(community.log.mock.calls.join()).toContain('remove an empty table'))
      // Moves the clock 61 seconds on without waiting. Sitting down in the tavern then gives the
      // service an event, after which the empty table has to go.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 })
      standIn.sit(ann, channel('tavern'))
    },
  ],
])('no channel is left behind by somebody who %s', async (_, happen) => {
  const community = await openTables()
  await happen(community, community.come('Ann'))
  await soon(() => expect(tables(community)).toEqual({}))
  await soon(() => expect(community.service.state.tables).toEqual({}))
  // The last row fakes Date, which would otherwise carry over into the tests after this one.
  vi.useRealTimers()
})

test('after a restart games go on, and whoever waits in Grab a Table gets theirs', async () => {
  const community = await openTables()
  const { standIn, come, channel } = community
  const [ann, bo, cem] = [come('Ann'), come('Bo'), come('Cem')]
  standIn.sit(ann, channel('grab'))
  await soon(() => expect(Object.values(tables(community))).toEqual([['Ann']]))
  const table = idOf(community)
  standIn.sit(cem, table)
  community.service.stop()
  await soon(() => expect(standIn.gateway.lines()).toBe(0))
  // Both moves happen while nobody listens, so the new service must work them out from who sits
  // where when it connects.
  standIn.sit(ann, null)
  standIn.sit(bo, channel('grab'))
  community.restart()
  // A setup replaces the state, so running one before going live also checks that the noted tables
  // are carried over.
  await community.service.runSetup()
  community.service.startLive()
  await soon(() =>
    expect(tables(community)).toEqual({ "Ann's Game": ['Cem'], "Bo's Game": ['Bo'] }),
  )
  // Whoever stayed has the table of somebody who left meanwhile.
  expect(community.service.state.tables[table]?.owner).toBe(cem)
  expect(Object.keys(community.service.state.tables)).toHaveLength(2)
})

test('a table that was made while a setup runs is still known after it', async () => {
  const community = await openTables()
  const { standIn, come, channel } = community
  // Stops the setup after it has copied the state and before it has done any work. Ann's table is
  // therefore noted in the middle of the run and must still be there when the run's result takes
  // over.
  const release = standIn.hold(/GET .*roles/)
  const running = community.service.runSetup()
  standIn.sit(come('Ann'), channel('grab'))
  await soon(() => expect(Object.values(tables(community))).toEqual([['Ann']]))
  release()
  await running
  expect(Object.keys(community.service.state.tables)).toHaveLength(1)
})

// Runs of white space become one space and the ends are trimmed; 70 letters are cut to 60 before
// the ending is added; a name of nothing but white space gets a general one.
test.each([
  ['  Ann  \n of Kessary ', "Ann of Kessary's Game"],
  ['x'.repeat(70), `${'x'.repeat(60)}'s Game`],
  [' \t ', 'A New Game'],
])('%j makes the table %j', (name, expected) => {
  expect(tableName(name)).toBe(expected)
})
