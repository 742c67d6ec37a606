// The hosted game, open to whoever has its code: through the public service, with the account of whoever hosts.
import type { RelayState, ServerState } from '../bridge-contract.ts'
import { SERVICE } from '../service.ts'
import { type RelayHost, startRelayHost } from './host.ts'

interface Around {
  server(): ServerState
  /** What proves the account; empty when nobody is signed in. */
  cookie(): string
  relaySecret: string
  onState(state: RelayState): void
}

const OFF: RelayState = { status: 'off', code: null, detail: null, players: 0 }

export type Sharing = ReturnType<typeof makeSharing>

export function makeSharing({ server, cookie, relaySecret, onState }: Around) {
  let state = OFF
  let host: RelayHost | null = null

  function become(next: RelayState): RelayState {
    state = next
    onState(state)
    return state
  }
  const refuse = (detail: string) => become({ ...OFF, status: 'failed', detail })

  return {
    state: () => state,

    startSharing(): RelayState {
      // One that has given up is replaced, as its own message says.
      if (host && state.status !== 'failed') return state
      const { running, port, external } = server()
      if (!running) return refuse('Start hosting first — there is no game to share yet.')
      if (!cookie()) return refuse('Sign in first — sharing a game needs an account.')
      host?.stop()
      host = startRelayHost({
        service: SERVICE,
        local: `http://127.0.0.1:${port}`,
        cookie: cookie(),
        // A server that somebody else started doesn't know it.
        relaySecret: external ? '' : relaySecret,
        onState: become,
        log: (line) => console.log(`  ${line}`),
      })
      return state
    },

    stopSharing(): RelayState {
      host?.stop()
      host = null
      return become(OFF)
    },
  }
}
