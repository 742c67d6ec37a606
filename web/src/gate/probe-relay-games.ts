import { io, type Socket } from 'socket.io-client'
import {
  ANSWER_WITHIN,
  type AnswerOf,
  type GameRecord,
  type Refusal,
  refuse,
  type ServerEvents,
} from '../../../protocol/index.ts'

/** `turnedAway`: the service said that this code leads nowhere. It counts who goes on asking. */
export type ProbeAnswer = { games: GameRecord[] } | (Refusal & { turnedAway?: boolean })

type Probe = Socket<
  ServerEvents,
  { 'games:list': (nothing: object, answer: (games: AnswerOf<'games:list'>) => void) => void }
>

/** Asks the game behind a join code for its list, over a connection of its own. */
export function probeRelayGames(
  code: string | null,
  timeoutMs = ANSWER_WITHIN,
): Promise<ProbeAnswer> {
  if (!code) return Promise.resolve(refuse('No game code.'))
  const probe: Probe = io({
    auth: { code },
    forceNew: true,
    reconnection: false,
    transports: ['websocket', 'polling'],
    tryAllTransports: true,
  })
  let timer: ReturnType<typeof setTimeout>
  return new Promise<ProbeAnswer>((resolve) => {
    const late = () => resolve(refuse('The game didn’t answer. It may have closed.'))
    timer = setTimeout(late, timeoutMs)
    probe.on('relay:down', (down) => {
      // A place may come free at a full game.
      resolve({ error: down?.why || 'That game isn’t open.', turnedAway: !down?.stillOpen })
    })
    probe.on('connect_error', ({ message }) => {
      resolve(refuse(`Couldn’t reach the service (${message}).`))
    })
    probe.on('connect', () => {
      probe.emit('games:list', {}, (answer) => {
        if (!answer || 'error' in answer)
          resolve(refuse(answer?.error || 'The game didn’t answer.'))
        else resolve({ games: Array.isArray(answer.games) ? answer.games : [] })
      })
    })
  }).finally(() => {
    clearTimeout(timer)
    probe.disconnect()
  })
}
