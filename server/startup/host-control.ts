// Lets two tools on this machine reach a server that runs for days: the one that ships an update, and the one
// that clears every live game. The guard is a key, made anew at every start and left in a file of the data
// folder: through the tunnel every request comes from loopback, so the address alone would guard nothing.
import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Express, Request, Response } from 'express'
import { jsonBody } from '../../ground/http/bodies.ts'
import { isLocal } from '../../ground/http/local-request.ts'
import { isRecord, number, text, trimmed } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { sameSecret } from '../../ground/input/same-secret.ts'
import type { Core } from '../../play/core.ts'

export interface HostControl {
  writeControlFile(): void
  forgetControlFile(): void
  keyMatches(given: unknown): boolean
}

export function makeHostControl(folder: string, port: number): HostControl {
  const file = join(folder, 'host-control.json')
  const key = randomBytes(32).toString('base64url')
  return {
    keyMatches: (given) => sameSecret(given, key),
    writeControlFile() {
      const control = { port, key, pid: process.pid, startedAt: Date.now() }
      try {
        mkdirSync(folder, { recursive: true })
        // Gone first: an older file's permissions would outlive the new content.
        rmSync(file, { force: true })
        writeFileSync(file, JSON.stringify(control, null, 2), { mode: 0o600 })
      } catch (fault) {
        console.error(`  Could not write ${file}: ${reasonOf(fault)}`)
      }
    },
    /** Another server on this machine may have left its own. */
    forgetControlFile() {
      try {
        const control: unknown = JSON.parse(readFileSync(file, 'utf8'))
        if (isRecord(control) && control.pid === process.pid) rmSync(file, { force: true })
      } catch {
        // No file, or none of ours.
      }
    },
  }
}

/** Mounted before all else. Whoever lacks the key learns nothing, not even that the routes exist. */
export function mountHostControl(
  app: Express,
  control: HostControl,
  {
    supervised,
    core,
  }: { supervised: boolean; core: Pick<Core, 'restart' | 'rooms' | 'stopTable'> },
): void {
  const json = jsonBody('2kb')
  const guarded = (act: (body: Record<string, unknown>) => object) => {
    return (request: Request, response: Response) => {
      const body: unknown = request.body
      const given = isRecord(body) ? body : {}
      if (!supervised || !isLocal(request) || !control.keyMatches(given.key)) {
        response.status(404).json({ error: 'Not found.' })
        return
      }
      response.json({ ok: true, ...act(given) })
    }
  }

  app.post(
    '/api/restart',
    json,
    guarded((body) => {
      const minutes = number(body.minutes) ?? 0
      const asked = core.restart.schedule({
        reason: text(body.reason) || 'an update',
        ...(minutes > 0 && { minutes }),
      })
      const left = Math.round((asked.at - Date.now()) / 60_000)
      console.log(
        asked.immediate
          ? '  Restart asked for: nobody is playing, going now.'
          : `  Restart asked for: ${asked.people} playing, so in ${left} minutes.`,
      )
      return asked
    }),
  )

  app.post(
    '/api/games/stop-all',
    json,
    guarded((body) => {
      const reason = trimmed(body.reason, 200)
      // The ids first: stopping a table takes it out of the map.
      const stops = [...core.rooms.keys()].map((id) =>
        core.stopTable(id, { by: 'the host', reason }),
      )
      const done = stops.flatMap((stop) => (stop.ok ? [stop.disconnected] : []))
      const people = done.reduce((sum, count) => sum + count, 0)
      console.log(
        `  Stop-all: ${done.length} game(s) stopped, ${people} player(s) sent back to the menu.`,
      )
      return { stopped: done.length, people }
    }),
  )
}
