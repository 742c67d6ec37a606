// Makes the server look as the layout says, and can be run again at any time: it finds what it made by the ids that it
// noted, puts back what somebody changed by hand, and leaves everything else alone.
import { list, record, text } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import type { DiscordState } from '../state.ts'
import { setUpChannels } from './channels.ts'
import { setUpMessages } from './messages.ts'
import { patient } from './patient.ts'
import { setUpRoles } from './roles.ts'
import { type Run, WHY, type Working } from './step.ts'

export interface SetupResult {
  state: Working
  done: string[]
  warnings: string[]
}

/**
 * Throws when a step does, for instance on a refused request. The order matters: the last two
 * steps need the ids of the owner role and the welcome channel, which the earlier ones note in the
 * state.
 */
export async function setup({
  rest: asked,
  guildId,
  state: before,
  options,
}: Pick<Run, 'rest' | 'guildId' | 'options'> & { state: DiscordState }): Promise<SetupResult> {
  const rest = patient(asked)
  // The records that a run fills in are copied, so the state that was handed in keeps its ids. The
  // tables are not: both states share one object, so a table noted during the run is in the result
  // too.
  const state: Working = {
    ...before,
    roles: { ...before.roles },
    channels: { ...before.channels },
    messages: { ...before.messages },
    messagePrints: { ...before.messagePrints },
  }
  // Handed over before the first request, and filled in afterwards, so the caller holds every id
  // noted up to a failure.
  options.onState?.(state)
  const server = record(await rest.get(`/guilds/${guildId}`))
  const community = list(server.features).includes('COMMUNITY')
  const run: Run = { rest, guildId, state, options, community, done: [], warnings: [] }

  await setUpRoles(run)
  await setUpChannels(run)
  if (options.botUserId) state.botUserId = options.botUserId
  await setUpMessages(run)
  await crownOwner(run, text(server.owner_id))
  await pointJoinMessages(run, text(server.system_channel_id))

  const { done, warnings } = run
  if (done.length === 0) done.push('Everything was already as it should be.')
  return { state, done, warnings }
}

/**
 * A refusal becomes a warning, so the run still ends with a result. It is left out of done,
 * because the request is sent even when the owner wears the role.
 */
async function crownOwner({ rest, guildId, state, warnings }: Run, owner: string): Promise<void> {
  const role = state.roles.owner
  if (!owner || !role) return
  try {
    await rest.put(`/guilds/${guildId}/members/${owner}/roles/${role}`, undefined, WHY)
  } catch (fault) {
    warnings.push(`Couldn’t give the server owner 👑 Owner (${reasonOf(fault)}).`)
  }
}

async function pointJoinMessages(
  { rest, guildId, state, warnings }: Run,
  now: string,
): Promise<void> {
  const { welcome } = state.channels
  if (!welcome || welcome === now) return
  try {
    await rest.patch(`/guilds/${guildId}`, { system_channel_id: welcome }, WHY)
  } catch (fault) {
    warnings.push(`Couldn’t point join messages at #welcome (${reasonOf(fault)}).`)
  }
}
