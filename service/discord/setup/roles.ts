// The roles of the layout: each as it should be, and all in order below the bot's own.
import { list, number, record, text } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import { EVERYONE } from '../layout/permissions.ts'
import { ROLES, type Role } from '../layout/roles.ts'
import { failedWith, madeBy } from '../rest.ts'
import { type Run, WHY } from './step.ts'

interface FoundRole {
  id: string
  name: string
  position: number
  /** It belongs to a bot. */
  managed: boolean
  permissions: string
  all: Record<string, unknown>
}

export async function setUpRoles(run: Run): Promise<void> {
  const found = await readRoles(run)
  for (const role of ROLES) await setUpRole(run, role, found)
  await limitEveryone(run, found)
  await orderRoles(run)
}

async function readRoles({ rest, guildId }: Run): Promise<FoundRole[]> {
  return list(await rest.get(`/guilds/${guildId}/roles`))
    .map(record)
    .map((all) => ({
      id: text(all.id),
      name: text(all.name),
      position: number(all.position) ?? 0,
      managed: all.managed === true,
      permissions: text(all.permissions),
      all,
    }))
}

async function setUpRole(
  { rest, guildId, state, done, warnings }: Run,
  { key, name, color, hoist, mentionable = false, permissions }: Role,
  found: readonly FoundRole[],
): Promise<void> {
  const wanted = { name, color, hoist, mentionable, permissions: String(permissions) }
  const held =
    found.find(({ id }) => id === state.roles[key]) ?? found.find((role) => role.name === name)
  if (!held) {
    state.roles[key] = madeBy(await rest.post(`/guilds/${guildId}/roles`, wanted, WHY))
    done.push(`Made the role ${name}.`)
    return
  }
  state.roles[key] = held.id
  if (Object.entries(wanted).every(([member, value]) => held.all[member] === value)) return
  try {
    await rest.patch(`/guilds/${guildId}/roles/${held.id}`, wanted, WHY)
    done.push(`Put the role ${name} back as it should be.`)
  } catch (fault) {
    if (!failedWith(fault, 403)) throw fault
    warnings.push(
      `Couldn’t update ${name} (${reasonOf(fault)}). The Quorvell role is missing a permission — see the other warnings — then press Set up again.`,
    )
  }
}

/** Above all, it takes away that anybody can ping the whole server. */
async function limitEveryone(
  { rest, guildId, done }: Run,
  found: readonly FoundRole[],
): Promise<void> {
  const permissions = String(EVERYONE)
  const everyone = found.find(({ id }) => id === guildId)
  if (!everyone || everyone.permissions === permissions) return
  await rest.patch(`/guilds/${guildId}/roles/${guildId}`, { permissions }, WHY)
  done.push('Set what @everyone may do.')
}

/**
 * Several roles may share a number, and a new one lands beside whatever is at the bottom. So the bot's own number says
 * nothing about how many fit under it, and all of them are numbered afresh.
 */
async function orderRoles(run: Run): Promise<void> {
  const { guildId, state, options, done, warnings } = run
  const found = await readRoles(run)
  const ours = ROLES.flatMap(({ key }) => found.find(({ id }) => id === state.roles[key]) ?? [])
  const worn = options.botRoleIds
  const bots = found.filter(({ id, managed }) => (worn.length > 0 ? worn.includes(id) : managed))
  const top = Math.max(0, ...bots.map(({ position }) => position))
  const inOrder = ours.every(({ position }, at) => position < (ours[at - 1]?.position ?? top))
  if (inOrder) return

  const others = found
    .filter((role) => role.id !== guildId && !ours.includes(role) && !bots.includes(role))
    .sort((one, other) => other.position - one.position)
  if (others.some(({ position }) => position > top)) {
    warnings.push(
      'A role is above the bot’s, so it can’t put the roles in order. In Server Settings → Roles, drag the Quorvell bot’s role to the top, then press Set up again.',
    )
    return
  }
  const highest = bots.filter((role) => !ours.includes(role))
  try {
    await placeInOrder(run, [...highest, ...ours, ...others])
  } catch {
    try {
      // Some servers don't let a bot move its own role.
      await placeInOrder(run, [...ours, ...others], top - 1)
    } catch (fault) {
      warnings.push(
        `Couldn’t order the roles (${reasonOf(fault)}). Drag the Quorvell bot’s role to the top, then press Set up again.`,
      )
      return
    }
  }
  done.push('Put the roles in order.')
}

/** From the top down, and none above `highest`. */
async function placeInOrder(
  { rest, guildId }: Run,
  roles: readonly FoundRole[],
  highest = roles.length,
): Promise<void> {
  const moves = roles.map(({ id }, at) => ({
    id,
    position: Math.max(1, Math.min(roles.length - at, highest)),
  }))
  await rest.patch(`/guilds/${guildId}/roles`, moves, WHY)
}
