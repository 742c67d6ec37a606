// The page's end of the bridge: every member of `quorvell` is one channel to the app, and nothing else crosses. It
// runs before the page's own script.
import type { Bridge, BridgeCalls, BridgePushes } from '../bridge-contract.ts'

/** Given to this script by whatever draws the window. */
declare const shell: {
  /** Rejects with the message of what the handler threw. */
  call<Channel extends keyof BridgeCalls>(
    channel: Channel,
    ...sent: Parameters<BridgeCalls[Channel]>
  ): Promise<ReturnType<BridgeCalls[Channel]>>
  /** Answers how to stop listening. */
  hear<Channel extends keyof BridgePushes>(
    channel: Channel,
    listener: (payload: BridgePushes[Channel]) => void,
  ): () => void
}

const call =
  <Channel extends keyof BridgeCalls>(channel: Channel) =>
  (...sent: Parameters<BridgeCalls[Channel]>) =>
    shell.call(channel, ...sent)

const hear =
  <Channel extends keyof BridgePushes>(channel: Channel) =>
  (listener: (payload: BridgePushes[Channel]) => void) =>
    shell.hear(channel, listener)

const quorvell: Bridge = {
  isDesktop: true,
  server: {
    start: call('server:start'),
    stop: call('server:stop'),
    state: call('server:state'),
    onState: hear('server-state'),
  },
  relay: {
    start: call('relay:start'),
    stop: call('relay:stop'),
    state: call('relay:state'),
    onState: hear('relay:state'),
  },
  uninstall: { survey: call('uninstall:survey'), run: call('uninstall:run') },
  systems: {
    list: call('systems:list'),
    create: call('systems:create'),
    open: call('systems:open'),
    edit: call('systems:edit'),
    showFolder: call('systems:folder'),
    onChanged(listener) {
      shell.hear('systems:changed', listener)
    },
  },
  account: {
    me: call('account:me'),
    config: call('account:config'),
    signIn: call('account:signIn'),
    signInWithBrowser: call('account:signInWithBrowser'),
    cancelBrowserSignIn: call('account:cancelBrowserSignIn'),
    signOut: call('account:signOut'),
    finishCode: call('account:finishCode'),
    sendLink: call('account:sendLink'),
    resendConfirmation: call('account:resend'),
    service: call('account:service'),
  },
  update: {
    check: call('update:check'),
    install: call('update:install'),
    restart: call('update:restart'),
    onProgress: hear('update-progress'),
  },
  savedGames: call('games:saved'),
  publicGames: call('games:public'),
  openTable: call('game:open'),
  openExternal: call('shell:openExternal'),
  windowChoices: call('window:choices'),
  chooseWindow: call('window:choose'),
  info: call('app:info'),
}

Object.defineProperty(globalThis, 'quorvell', { value: Object.freeze(quorvell) })
