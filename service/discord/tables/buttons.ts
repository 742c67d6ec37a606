// The buttons in a table's chat. Discord's right to rename a channel is also the right to delete it, so nobody has it
// but the bot, and the bot asks whether whoever presses is the table's host.
import { cutText } from '../../../engine/character/text.ts'
import { list, number, record, text } from '../../../ground/input/read.ts'
import { refuseName } from '../../../ground/language/language.ts'
import type { Milliseconds } from '../../../protocol/index.ts'
import { EPHEMERAL, REPLY } from '../interactions.ts'
import { bits } from '../layout/permissions.ts'
import type { Bot } from '../role-sync.ts'
import { FOR_ROLE } from '../setup/overwrites.ts'
import type { StateFile } from '../state.ts'

/** Of everything that somebody asks for with a button, in the server's audit log. */
export const WHY = { reason: 'Grab a Table' }

/** How many may sit at a table, besides any number. */
export const LIMITS = [2, 3, 4, 5, 6, 7, 8, 10, 12, 16, 20, 25]

/** Discord's own limit for each channel. */
const RENAMES_PER_WINDOW = 2
const RENAME_WINDOW_MS: Milliseconds = 10 * 60_000
const [SHORTEST_NAME, LONGEST_NAME] = [2, 60]

/** Discord's numbers for answers that change the message, or open a form. */
const [UPDATE, FORM] = [7, 9]
const [BUTTON, MENU, INPUT] = [2, 3, 4]

/** Whom a message may ping. */
export const only = (...users: string[]) => ({ parse: [], users })

const row = (...components: object[]) => ({ type: 1, components })
const reply = (content: string, more: object = {}) => ({
  type: REPLY,
  data: { content, flags: EPHEMERAL, allowed_mentions: only(), ...more },
})

/** What the bot posts in a new table's chat. */
export function panel(owner: string) {
  const button = (label: string, id: string, emoji: string) => ({
    type: BUTTON,
    style: 2,
    label,
    custom_id: id,
    emoji: { name: emoji },
  })
  return {
    content: `🎲 **This table is yours, <@${owner}>.** The buttons below only work for you. When everyone has left, the table tidies itself away.`,
    allowed_mentions: only(owner),
    components: [
      row(
        button('Player limit', 'table:limit', '👥'),
        button('Lock / Unlock', 'table:lock', '🔒'),
        button('Rename', 'table:rename', '✏\uFE0F'),
      ),
    ],
  }
}

export interface Desk {
  bot: Bot
  state: Pick<StateFile, 'now'>
  /** Notes a change. What Discord has done holds, whether or not the disk has room for it. */
  save: () => void
  now: () => Milliseconds
  /** By table: when it was given another name. */
  renames: Map<string, Milliseconds[]>
}

/** Null for what isn't a table's. */
export async function handleInteraction(desk: Desk, interaction: unknown): Promise<object | null> {
  const { data, member, user, channel_id: where } = record(interaction)
  const pressed = text(record(data).custom_id)
  if (!pressed.startsWith('table:')) return null
  const channel = text(where)
  const table = desk.state.now.tables[channel]
  if (!table) return reply('This isn’t a table any more.')
  if (text(record(record(member).user ?? user).id) !== table.owner) {
    return reply(
      `Only <@${table.owner}> can change this table. Grab one of your own in ➕ Grab a Table!`,
    )
  }
  if (pressed === 'table:limit') return reply('How many may sit at your table?', LIMIT_MENU)
  if (pressed === 'table:limit:set') return setLimit(desk, channel, list(record(data).values)[0])
  if (pressed === 'table:lock') return flipLock(desk, channel, !table.locked)
  if (pressed === 'table:rename') return RENAME_FORM
  if (pressed === 'table:rename:form') return rename(desk, channel, typedName(data))
  return reply('That button isn’t in use any more.')
}

const LIMIT_MENU = {
  components: [
    row({
      type: MENU,
      custom_id: 'table:limit:set',
      placeholder: 'Choose a player limit',
      options: [
        { label: 'No limit', value: '0' },
        ...LIMITS.map((limit) => ({ label: `${limit} players`, value: String(limit) })),
      ],
    }),
  ],
}

const RENAME_FORM = {
  type: FORM,
  data: {
    custom_id: 'table:rename:form',
    title: 'Rename your table',
    components: [
      row({
        type: INPUT,
        style: 1,
        custom_id: 'name',
        label: 'Table name',
        required: true,
        min_length: SHORTEST_NAME,
        max_length: LONGEST_NAME,
        placeholder: 'The Curse of the Crypt',
      }),
    ],
  },
}

async function setLimit({ bot }: Desk, channel: string, chosen: unknown): Promise<object> {
  const limit = number(chosen)
  if (limit === null || ![0, ...LIMITS].includes(limit)) {
    return reply('That isn’t one of the choices.')
  }
  await bot.rest.patch(`/channels/${channel}`, { user_limit: limit }, WHY)
  const content = limit === 0 ? '👥 No player limit.' : `👥 Your table now seats ${limit}.`
  // In place of the message with the menu.
  return { type: UPDATE, data: { content, components: [] } }
}

async function flipLock(
  { bot, state, save }: Desk,
  channel: string,
  locked: boolean,
): Promise<object> {
  const member = state.now.roles?.member
  if (!member) return reply('The server isn’t set up yet.')
  const access = {
    type: FOR_ROLE,
    allow: String(bits('VIEW_CHANNEL', 'READ_MESSAGE_HISTORY')),
    deny: String(locked ? bits('CONNECT') : 0n),
  }
  await bot.rest.put(`/channels/${channel}/permissions/${member}`, access, WHY)
  // Only now: after a refusal the next press would do the opposite of what it says.
  const table = state.now.tables[channel]
  if (table) {
    table.locked = locked
    save()
  }
  return reply(
    locked
      ? '🔒 Locked. Nobody new can join; everyone here stays.'
      : '🔓 Unlocked. Anyone can join.',
  )
}

/** Of the one field of the form. */
function typedName(data: unknown): string {
  const first = record(list(record(data).components)[0])
  const input = record(list(first.components)[0])
  return text(input.value).replace(/\s+/g, ' ').trim()
}

async function rename(desk: Desk, channel: string, name: string): Promise<object> {
  if (name.length < SHORTEST_NAME) return reply('That name is too short.')
  const refusal = refuseName(name, 'That name')
  if (refusal) return reply(refusal)
  const now = desk.now()
  const recent = (desk.renames.get(channel) ?? []).filter((at) => now - at < RENAME_WINDOW_MS)
  const [oldest = now] = recent
  if (recent.length >= RENAMES_PER_WINDOW) {
    const minutes = Math.ceil((oldest + RENAME_WINDOW_MS - now) / 60_000)
    return reply(
      `Discord allows two renames every ten minutes. Try again in about ${minutes} minute${minutes === 1 ? '' : 's'}.`,
    )
  }
  desk.renames.set(channel, [...recent, now])
  const shown = `🎲 ${cutText(name, LONGEST_NAME)}`
  await desk.bot.rest.patch(`/channels/${channel}`, { name: shown }, WHY)
  return reply(`✏\uFE0F Renamed to “${name}”.`)
}
