/*
 * Presses the buttons in a table's chat and checks both the answer and what became of the channel.
 * openTable brings a real table about by letting a member sit down in the grab channel, then hands
 * out helpers that press as somebody and give the answer as JSON text, in which the tests look for
 * fragments. Refusals by Discord, a failing disk and the clock are forced from outside.
 */
import { PermissionFlagsBits as P } from 'discord-api-types/v10'
import { expect, test, vi } from 'vitest'
import { TERMS } from '../../../ground/language/terms.ts'
import { SealedFile } from '../../../ground/secrets/sealed-file.ts'
import { openCommunity } from '../../../tests/open-community.ts'

/** Ann's table, at which Bo sits too. */
async function openTable() {
  const community = await openCommunity()
  const { standIn, service, channel } = community
  const member = service.state.roles?.member ?? ''
  const [ann, bo] = ['Ann', 'Bo'].map((name) => standIn.join(name, [member]).id)
  if (!ann || !bo) throw new Error('Nobody came.')
  service.startLive()
  // Op 2 is the gateway's Identify. Before the service has sent it, nobody would be told that Ann
  // sat down.
  await expect.poll(() => standIn.gateway.heard.some(({ op }) => op === 2)).toBe(true)
  standIn.sit(ann, channel('grab'))
  const messages = () => [...standIn.guild.messages.values()].at(-1)?.channel_id
  // Holds only once the table is noted and the newest message is in its chat, so the buttons are
  // there to be pressed.
  await vi.waitFor(() => expect(Object.keys(service.state.tables)).toEqual([messages()]), 15_000)
  const [id = ''] = Object.keys(service.state.tables)
  const said = (answer: Record<string, unknown>) => JSON.stringify(answer)
  return {
    standIn,
    ann,
    bo,
    id,
    state: service.state,
    table: standIn.guild.channel(id),
    press: async (who: string, button: string, values?: string[]) =>
      said(await standIn.press(who, id, button, values)),
    rename: async (name: string) => said(await standIn.fill(ann, id, 'table:rename:form', name)),
  }
}

test('the host sets how many may sit down, and nobody else does', async () => {
  const { press, ann, bo, table, standIn } = await openTable()
  expect(await press(ann, 'table:limit')).toContain('"value":"25"')
  // The limits go from 8 to 10, so 9 can't come from the menu.
  expect(await press(ann, 'table:limit:set', ['9'])).toContain('That isn’t one of the choices.')
  expect(await press(ann, 'table:limit:set', ['2'])).toContain('"type":7')
  expect(table.user_limit).toBe(2)
  // No limit is a valid choice, so Bo is refused for who he is and not for what he chose.
  const refusal = await press(bo, 'table:limit:set', ['0'])
  expect(refusal).toContain(`Only <@${ann}> can change this table.`)
  expect(refusal).toContain('"allowed_mentions":{"parse":[],"users":[]}')
  expect(table.user_limit).toBe(2)
  // The server's id is no table's channel; that is found out before anybody asks who the host is.
  const elsewhere = await standIn.press(ann, standIn.guild.id, 'table:lock')
  expect(JSON.stringify(elsewhere)).toContain('This isn’t a table any more.')
})

test('a locked table lets nobody new in, and its host always', async () => {
  const { press, ann, bo, id, standIn, state } = await openTable()
  standIn.refuse(/PUT .*permissions/, 403, 'Missing Permissions')
  expect(await press(ann, 'table:lock')).toContain('That didn’t work: Missing Permissions')
  expect(state.tables[id]?.locked).toBe(false)
  const told = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Fails a single save. Discord has locked the channel by then, so the press still succeeds and
  // the fault only goes to the console.
  vi.spyOn(SealedFile.prototype, 'write').mockImplementationOnce(() => {
    throw new Error('a full disk')
  })
  expect(await press(ann, 'table:lock')).toContain('🔒 Locked.')
  expect(told).toHaveBeenCalledWith(expect.stringContaining('a full disk'))
  expect(standIn.sit(bo, id)).toBe(false)
  // Ann wears the member role as well, from which the lock takes Connect, so her own right must
  // outweigh it.
  expect(standIn.guild.may(ann, standIn.guild.channel(id)) & P.Connect).toBeTruthy()
  expect(await press(ann, 'table:lock')).toContain('🔓 Unlocked.')
  expect(standIn.sit(bo, id)).toBe(true)
})

test('a table is renamed twice in ten minutes at most, and never to a slur', async () => {
  const { rename, press, ann, table } = await openTable()
  expect(await press(ann, 'table:rename')).toContain('"type":9')
  // Trimmed to one character, below the shortest name of two. Refused names aren't counted as
  // renames.
  expect(await rename(' a ')).toContain('That name is too short.')
  expect(await rename(TERMS[0]?.term ?? '')).toContain('That name can’t be used here.')
  const start = Date.now()
  const after = (minutes: number) => vi.setSystemTime(start + minutes * 60_000)
  // Only Date is faked, so the timers and waits beneath the presses run on as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: start })
  expect(await rename('The  Salt Road')).toContain('Renamed to “The Salt Road”.')
  expect(table.name).toBe('🎲 The Salt Road')
  after(1)
  await rename('The Iron Road')
  // The renames were at minutes 0 and 1. The older one stops counting at minute 10, which is 6
  // minutes away.
  after(4)
  expect(await rename('Third')).toContain('Try again in about 6 minutes.')
  after(9.5)
  expect(await rename('Third')).toContain('Try again in about 1 minute.')
  // Exactly ten minutes old no longer counts, so only the rename of minute 1 is left and there is
  // room for another.
  after(10)
  expect(await rename('Third')).toContain('Renamed')
  vi.useRealTimers()
})
