// What acts on the running service at once: ending a game, building the Discord server, and the terminal.
import { text, trimmed } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { MAX_LINE, MAX_STAFF_REASON, refuse } from '../../protocol/index.ts'
import { run } from './console/index.ts'
import type { Desk } from './desk.ts'

export function mountLive(desk: Desk): void {
  const { routes, needs, anyAdmin, audit, stopTable, discord } = desk

  routes.post('/admin/api/table/stop', needs('games.stop'), (payload, { account }) => {
    if (!stopTable) {
      return { status: 503, error: 'Games can’t be stopped from here on this server.' }
    }
    const id = text(payload.id)
    const reason = trimmed(payload.reason, MAX_STAFF_REASON)
    const stopped = stopTable(id, { by: account.username, reason })
    if ('error' in stopped) return { status: 404, ...stopped }
    audit.write(account.username, 'stop-game', id, reason || '(no reason given)')
    return stopped
  })

  routes.post('/admin/api/discord/setup', needs('discord.manage'), async (_, { account }) => {
    if (!discord) return { status: 503, error: 'Discord isn’t available on this server.' }
    let built: Awaited<ReturnType<typeof discord.runSetup>>
    try {
      built = await discord.runSetup()
    } catch (fault) {
      return { status: 502, error: `Discord said no: ${reasonOf(fault)}` }
    }
    if ('error' in built) return built
    audit.write(account.username, 'discord-setup', 'discord', `${built.done.length} change(s)`)
    return built
  })

  routes.post('/admin/api/console', anyAdmin, async ({ line }, { account: me }) => {
    const typed = text(line)
    // Cut, a note would lose its end without a word.
    if (typed.length > MAX_LINE) {
      return refuse(`That is longer than ${MAX_LINE} characters, so nothing was done.`)
    }
    return { lines: await run(typed, { ...desk, me }) }
  })
}
