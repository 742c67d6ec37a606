// Brings a page that carries a game's code to that game, and everything that it sends.
import { socketAddressKey } from '../../ground/http/addresses.ts'
import { tokenHash } from '../../ground/secrets/tokens.ts'
import type { TableSocket } from '../../play/core.ts'
import { validCode } from '../../protocol/relay/code.ts'
import { close, event, open } from '../../protocol/relay/frames.ts'
import { playerMaySend } from '../../protocol/relay/player-events.ts'
import type { Host } from './host.ts'
import type { Hosts } from './hosts.ts'
import { send } from './line.ts'
import { type Answer, makePlayer, type Player, turnAway } from './player.ts'
import type { makeWrongCodes } from './wrong-codes.ts'

const MID_MESSAGE = 'The game went away mid-message.'

let lastId = 0

/** Whether a connection carries a code, and so belongs to the relay, even if it leads nowhere. */
export function adoptPlayer(
  hosts: Hosts,
  wrongCodes: ReturnType<typeof makeWrongCodes>,
  socket: TableSocket,
): boolean {
  const code = codeOf(socket)
  if (!code) return false
  const key = socketAddressKey(socket)
  const host = hosts.get(code)
  if (host) endLastLine(host, socket)
  if (wrongCodes.tooMany(key)) {
    turnAway(
      socket,
      'Too many wrong game codes. Wait ten minutes, then check the code with the GM.',
    )
  } else if (!host) {
    wrongCodes.note(key, code)
    turnAway(
      socket,
      validCode(code)
        ? 'That game isn’t open right now. Ask the GM to start it.'
        : 'That game code isn’t one of ours.',
    )
  } else if (host.players.size >= host.maxPlayers) {
    // Whoever lost their connection a moment ago may still hold a place.
    turnAway(socket, 'That game is full.', true)
  } else {
    connect(host, socket)
  }
  return true
}

/** A page whose line died without a word comes over a new one, and the dead one would hold its place. */
function endLastLine(host: Host, { handshake: { auth } }: TableSocket): void {
  for (const player of host.players.values()) {
    if (player.page !== null && player.page === auth.page) player.giveWay()
  }
}

/** Only text is a code: anything else may throw when it is turned into text. */
function codeOf({ handshake: { auth, query } }: TableSocket): string {
  const code = [auth.code, query.code].find((each) => typeof each === 'string' && each !== '')
  return String(code ?? '').toUpperCase()
}

function connect(host: Host, socket: TableSocket): void {
  const c = ++lastId
  const player = makePlayer(socket, host)
  host.players.set(c, player)
  send(host, open(c))
  socket.on('relay:host', (answer: unknown) => {
    if (isAnswer(answer)) answer(tokenHash(host.accountId))
  })
  socket.onAny((name: string, ...args: unknown[]) => {
    if (playerMaySend(name)) forward(host, player, c, name, args)
  })
  socket.on('disconnect', () => {
    if (!host.players.delete(c)) return
    send(host, close(c, 'the player left'))
  })
}

function forward(host: Host, player: Player, c: number, name: string, sent: unknown[]): void {
  const answer = sent.at(-1)
  if (!isAnswer(answer)) {
    send(host, event(c, name, sent))
    return
  }
  const fail = () => {
    answer({ error: name === 'join' ? { code: 'failed', message: MID_MESSAGE } : MID_MESSAGE })
  }
  const k = player.ask((...values) => {
    try {
      answer(...values)
    } catch {
      // Nested deeper than can be written.
      fail()
    }
  })
  if (k !== null && send(host, event(c, name, sent.slice(0, -1), k))) return
  if (k !== null) player.forget(k)
  fail()
}

function isAnswer(value: unknown): value is Answer {
  return typeof value === 'function'
}
