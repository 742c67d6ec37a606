// A mail provider of our own, for tests: it takes every mail and keeps it. A script can change what it answers,
// or leave it silent.
import { readFileSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { createServer as createSecureServer } from 'node:tls'
import { fileURLToPath } from 'node:url'

export interface Received {
  from: string
  to: string
  /** Headers and body as they came. */
  raw: string
  /** The body as its reader sees it. */
  text: string
}

/** The answer to a line; null says nothing, and undefined leaves it to the server. */
export type Script = (line: string) => string | null | undefined

/** For "localhost" and 127.0.0.1. It guards nothing: only whoever is told to trust it does. */
export const CERTIFICATE = fileURLToPath(new URL('./localhost.pem', import.meta.url))

/** What a line is answered, and what the next one is when it is no command. */
const USUAL: [line: RegExp, answer: string, next?: string][] = [
  [/^EHLO /, '250-localhost\r\n250 AUTH LOGIN'],
  [/^AUTH LOGIN$/, '334 VXNlcm5hbWU6', 'user'],
  [/^user /, '334 UGFzc3dvcmQ6', 'pass'],
  [/^pass /, '235 Welcome'],
  [/^(?:MAIL FROM|RCPT TO):/, '250 OK'],
  [/^DATA$/, '354 Go on', 'mail'],
  [/^mail /, '250 Taken'],
  [/^QUIT$/, '221 Bye'],
]

export async function startMailServer({ secure = false, script }: Options = {}) {
  const mails: Received[] = []
  /** Every line that was said to it, but for the mails themselves. */
  const lines: string[] = []
  const open = new Set<Socket>()

  function talk(socket: Socket): void {
    let heard = ''
    let next = ''
    const said = { from: '', to: '' }
    const hear = (line: string) => {
      if (next === 'mail') mails.push({ ...said, raw: line, text: readable(line) })
      else lines.push(line)
      const [, command, address = ''] = /^(MAIL|RCPT) \w+:<(.*)>$/.exec(line) ?? []
      if (command) said[command === 'MAIL' ? 'from' : 'to'] = address
      const known = next ? `${next} ` : line
      const [, answer = '500 What?', then = ''] = USUAL.find(([each]) => each.test(known)) ?? []
      const own = script?.(next === 'mail' ? '.' : line)
      next = own === undefined ? then : ''
      if (own !== null) socket.write(`${own ?? answer}\r\n`)
    }
    open.add(socket)
    socket.on('close', () => open.delete(socket)).on('error', () => {})
    socket.setEncoding('utf8').on('data', (text) => {
      heard += text
      for (;;) {
        const ending = next === 'mail' ? '\r\n.\r\n' : '\r\n'
        const end = heard.indexOf(ending)
        if (end < 0) return
        const line = heard.slice(0, end)
        heard = heard.slice(end + ending.length)
        hear(line)
      }
    })
    socket.write('220 localhost\r\n')
  }

  const pem = secure ? readFileSync(CERTIFICATE) : undefined
  const server = pem ? createSecureServer({ key: pem, cert: pem }, talk) : createServer(talk)
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  const address = server.address()
  return {
    port: typeof address === 'object' && address ? address.port : 0,
    mails,
    lines,
    close() {
      for (const socket of open) socket.destroy()
      server.close()
    },
  }
}

interface Options {
  secure?: boolean
  script?: Script
}

function readable(raw: string): string {
  return raw
    .slice(raw.indexOf('\r\n\r\n') + 4)
    .replace(/=\r\n/g, '')
    .replace(/(?:=[0-9A-F]{2})+/g, (run) => Buffer.from(run.replaceAll('=', ''), 'hex').toString())
    .replaceAll('\r\n', '\n')
}
