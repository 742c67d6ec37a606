// The categories and channels of the layout. Each is found by the id that was noted for it, or else by its kind and
// name, and only one that was noted is ever deleted.
import { list, number, record, text } from '../../../ground/input/read.ts'
import {
  CATEGORIES,
  CATEGORY,
  type Category,
  type Channel,
  FORUM,
  RETIRED,
  TEXT,
  VOICE,
} from '../layout/channels.ts'
import { DiscordError, failedWith, madeBy } from '../rest.ts'
import { botAccess, type Overwrite, overwritesFor, sameOverwrites } from './overwrites.ts'
import { type Run, WHY } from './step.ts'

interface FoundChannel {
  id: string
  type: number | null
  name: string
  parent: string
  topic: string
  overwrites: unknown
}

/** Discord's number for somebody who may not even look. */
const MISSING_ACCESS = 50_001

export async function setUpChannels(run: Run): Promise<void> {
  const { rest, guildId } = run
  const found = list(await rest.get(`/guilds/${guildId}/channels`))
    .map(record)
    .map((each) => ({
      id: text(each.id),
      type: number(each.type),
      name: text(each.name),
      parent: text(each.parent_id),
      topic: text(each.topic),
      overwrites: each.permission_overwrites,
    }))
  for (const [position, category] of CATEGORIES.entries()) {
    const parent = await setUpCategory(run, category, position, found)
    if (!parent) continue
    for (const [place, channel] of category.channels.entries()) {
      const overwrites = accessFor(run, channel.overwrites ?? category.overwrites)
      await setUpChannel(run, channel, { parent, place, overwrites }, found)
    }
  }
  await removeRetired(run)
}

const accessFor = ({ state, guildId, options }: Run, entries: Category['overwrites']) => [
  ...overwritesFor(entries, state.roles, guildId),
  ...botAccess(options.botUserId),
]

function find(
  found: readonly FoundChannel[],
  noted: string | undefined,
  type: number,
  name: string,
): FoundChannel | undefined {
  const fitting = found.filter((each) => each.type === type)
  return fitting.find(({ id }) => id === noted) ?? fitting.find((each) => each.name === name)
}

/** Answers its id, or null when the bot is kept out of it. */
async function setUpCategory(
  run: Run,
  { key, name, overwrites: entries }: Category,
  position: number,
  found: readonly FoundChannel[],
): Promise<string | null> {
  const { rest, guildId, state, done, warnings } = run
  const noted = `cat:${key}`
  const overwrites = accessFor(run, entries)
  const wanted = { name, permission_overwrites: overwrites }
  const held = find(found, state.channels[noted], CATEGORY, name)
  if (!held) {
    const made = { ...wanted, type: CATEGORY, position }
    const id = madeBy(await rest.post(`/guilds/${guildId}/channels`, made, WHY))
    state.channels[noted] = id
    done.push(`Made the category ${name}.`)
    return id
  }
  if (held.name !== name || !sameOverwrites(held.overwrites, overwrites)) {
    try {
      await rest.patch(`/channels/${held.id}`, wanted, WHY)
    } catch (fault) {
      const keptOut = fault instanceof DiscordError && fault.code === MISSING_ACCESS
      if (!keptOut && !failedWith(fault, 403)) throw fault
      warnings.push(
        `The bot can’t see ${name}, so it can’t build inside it. In Discord, right-click ${name} → Delete Category, then press Set up again.`,
      )
      return null
    }
    done.push(`Put ${name}'s permissions back.`)
  }
  state.channels[noted] = held.id
  return held.id
}

async function setUpChannel(
  run: Run,
  channel: Channel,
  { parent, place, overwrites }: { parent: string; place: number; overwrites: Overwrite[] },
  found: readonly FoundChannel[],
): Promise<void> {
  const { rest, guildId, state, done } = run
  const { key, name, topic = '', tags = [] } = channel
  const type = kindOf(run, channel)
  const noted = state.channels[key]
  const held = find(found, noted, type, name)
  const wanted = {
    name,
    parent_id: parent,
    permission_overwrites: overwrites,
    ...(type !== VOICE && { topic }),
  }
  if (held) {
    const asItShould =
      held.name === name &&
      held.parent === parent &&
      (type === VOICE || held.topic === topic) &&
      sameOverwrites(held.overwrites, overwrites)
    if (!asItShould) {
      await rest.patch(`/channels/${held.id}`, wanted, WHY)
      done.push(`Put ${name} back as it should be.`)
    }
    state.channels[key] = held.id
    return
  }
  if (found.some(({ id }) => id === noted)) {
    // Discord can't turn one kind into another.
    await rest.del(`/channels/${noted}`, WHY)
    done.push(`Replaced ${name} with a ${type === FORUM ? 'forum' : 'channel'}.`)
  }
  const forum = {
    available_tags: tags.map(([tag, emoji]) => ({ name: tag, emoji_name: emoji })),
    default_reaction_emoji: { emoji_name: '🎲' },
  }
  const made = { ...wanted, type, position: place, ...(type === FORUM && forum) }
  state.channels[key] = madeBy(await rest.post(`/guilds/${guildId}/channels`, made, WHY))
  done.push(`Made ${name}.`)
}

function kindOf({ community, warnings }: Run, { name, type = TEXT }: Channel): number {
  if (type !== FORUM || community) return type
  warnings.push(
    `${name} will become a forum (a thread per post) once Community is on: Server Settings → Enable Community, then press Set up again.`,
  )
  return TEXT
}

async function removeRetired({ rest, state, done }: Run): Promise<void> {
  for (const key of RETIRED) {
    const id = state.channels[key]
    if (!id) continue
    try {
      await rest.del(`/channels/${id}`, WHY)
      done.push(`Removed the old ${key} channel.`)
    } catch (fault) {
      if (!failedWith(fault, 404)) throw fault
    }
    delete state.channels[key]
  }
}
