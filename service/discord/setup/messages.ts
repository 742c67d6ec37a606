// Posts the messages that the bot keeps, or edits them where they stand.
import { createHash } from 'node:crypto'
import { reasonOf } from '../../../ground/input/reason.ts'
import {
  MESSAGE_CHANNELS,
  MESSAGE_KEYS,
  type Message,
  type MessageKey,
  messages,
  PINNED,
} from '../layout/messages.ts'
import { failedWith, madeBy } from '../rest.ts'
import { type Run, WHY } from './step.ts'

export async function setUpMessages(run: Run): Promise<void> {
  const all = messages(run.options)
  for (const key of MESSAGE_KEYS) {
    const channel = run.state.channels[MESSAGE_CHANNELS[key]]
    // A warning has said why there is none.
    if (!channel) continue
    const id = await keep(run, key, `/channels/${channel}/messages`, all[key])
    if (PINNED.includes(key)) await pin(run, key, `/channels/${channel}/pins/${id}`)
  }
}

async function keep(
  { rest, state, done }: Run,
  key: MessageKey,
  place: string,
  { embeds, components }: Message,
): Promise<string> {
  const body = { content: '', embeds, components }
  const print = createHash('sha256').update(JSON.stringify(body)).digest('hex').slice(0, 16)
  const changed = state.messagePrints[key] !== print
  const noted = state.messages[key]
  if (noted) {
    try {
      // Also when we have nothing new to say: somebody may have changed it by hand.
      await rest.patch(`${place}/${noted}`, body)
      if (changed) done.push(`Updated the ${key} message.`)
      state.messagePrints[key] = print
      return noted
    } catch (fault) {
      if (!failedWith(fault, 404)) throw fault
    }
  }
  const made = madeBy(await rest.post(place, body))
  state.messages[key] = made
  state.messagePrints[key] = print
  done.push(`Posted the ${key} message.`)
  return made
}

/** Every time, so that the next run makes up for one that couldn't. */
async function pin({ rest, warnings }: Run, key: MessageKey, path: string): Promise<void> {
  try {
    await rest.put(path, undefined, WHY)
  } catch (fault) {
    warnings.push(
      `Couldn’t pin the ${key} message (${reasonOf(fault)}). In Server Settings → Roles → Quorvell, turn on Pin Messages, then press Set up again.`,
    )
  }
}
