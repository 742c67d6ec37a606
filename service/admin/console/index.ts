// The desk's terminal: somebody types a line and gets lines back. It answers what no screen was built for. A command
// says which permission it needs, a refusal says which one is missing, and nothing here knows a page.
import { reasonOf } from '../../../ground/input/reason.ts'
import type { ConsoleLine } from '../../../protocol/index.ts'
import { can } from '../../accounts/staff/permissions.ts'
import { accessCommands } from './access-commands.ts'
import { accountCommands } from './account-commands.ts'
import { type Command, type Context, dim, err } from './command.ts'
import { gameCommands } from './game-commands.ts'
import { helpCommands } from './help-commands.ts'
import { queueCommands } from './queue-commands.ts'
import { serverCommands } from './server-commands.ts'

export const COMMANDS: readonly Command[] = [
  ...helpCommands(() => COMMANDS),
  ...gameCommands,
  ...accountCommands,
  ...accessCommands,
  ...queueCommands,
  ...serverCommands,
]

/** Always answers, whatever goes wrong. */
export async function run(line: string, context: Context): Promise<ConsoleLine[]> {
  const [first, ...rest] = words(line)
  if (first === undefined) return []
  const command = COMMANDS.find(({ name }) => name === first.toLowerCase())
  if (!command) return [err(`No command called "${first}". Type \`help\`.`)]
  const { needs, judgesItself } = command
  const { me, ownerEmail } = context
  if (needs && !judgesItself && !can(me, ownerEmail, needs)) {
    return [
      err(`You need ${needs} for that.`),
      dim(`Ask an owner for: grant ${me.username} ${needs}`),
    ]
  }
  try {
    return await command.run(context, rest)
  } catch (fault) {
    return [err(`That went wrong: ${reasonOf(fault)}`)]
  }
}

/** A phrase in quotes is one word without them. A quote that isn't closed is an ordinary sign. */
export function words(line: string): string[] {
  const found = line.matchAll(/"([^"]*)"(?!\S)|'([^']*)'(?!\S)|(\S+)/g)
  return Array.from(found, ([, double, single, plain]) => double ?? single ?? plain ?? '')
}
