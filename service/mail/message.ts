// A letter as it travels: headers that nobody's text can add to, and a body that survives every mail server.
import { randomUUID } from 'node:crypto'

const CRLF = '\r\n'
const MAX_LINE = 76

export interface Envelope {
  from: string
  replyTo?: string | undefined
  to: string
  subject: string
  text: string
  /** What stands behind the at sign of the message's own id. */
  domain: string
}

export function internetMessage({ from, replyTo, to, subject, text, domain }: Envelope): string {
  return [
    `From: ${addressHeader(from)}`,
    ...(replyTo ? [`Reply-To: ${addressHeader(replyTo)}`] : []),
    `To: ${addressHeader(to)}`,
    `Subject: ${headerText(subject)}`,
    `Date: ${new Date().toUTCString()}`,
    `Message-ID: <${randomUUID()}@${domain}>`,
    'MIME-Version: 1.0',
    'Content-Type: text/plain; charset=utf-8',
    'Content-Transfer-Encoding: quoted-printable',
    '',
    quotedPrintable(text),
  ].join(CRLF)
}

const inOneLine = (value: string) => value.replace(/[\r\n]+/g, ' ').trim()

/** The address alone, of a value that may carry a name: `Quorvell <mail@example.org>`. */
export function bareAddress(value: string): string {
  const line = value.replace(/[\r\n]/g, ' ')
  const bracketed = /<([^>]+)>/.exec(line)?.[1]
  return (bracketed ?? line).replace(/[<>]/g, '').trim()
}

function headerText(value: string): string {
  const line = inOneLine(value)
  if (/^[ -~]*$/.test(line)) return line
  return `=?UTF-8?B?${Buffer.from(line).toString('base64')}?=`
}

/** Only the name may be encoded: an encoded address is none. */
function addressHeader(value: string): string {
  const line = inOneLine(value)
  const [, quoted, name = quoted] = /^(?:"([^"]*)"|([^<]+?))\s*</.exec(line) ?? []
  if (/^[ -~]*$/.test(line) || !name) return line
  return `${headerText(name)} <${bareAddress(line)}>`
}

/**
 * No line comes out longer than 76 characters, and none begins with a dot, so that the dot which ends a message
 * can't be met inside it.
 */
export function quotedPrintable(text: string): string {
  return text
    .replace(/\r\n?/g, '\n')
    .split('\n')
    .flatMap((line) => folded(encodedLine(line)))
    .join(CRLF)
}

function encodedLine(line: string): string {
  const bytes = Buffer.from(line)
  return Array.from(bytes, (byte, index) => {
    const blank = byte === 32 || byte === 9
    const plain = blank ? index < bytes.length - 1 : byte >= 33 && byte <= 126 && byte !== 61
    return plain
      ? String.fromCharCode(byte)
      : `=${byte.toString(16).toUpperCase().padStart(2, '0')}`
  }).join('')
}

const withoutDot = (line: string) => (line.startsWith('.') ? `=2E${line.slice(1)}` : line)

function folded(encoded: string): string[] {
  const lines: string[] = []
  let rest = withoutDot(encoded)
  while (rest.length > MAX_LINE) {
    const lastByte = rest.lastIndexOf('=', MAX_LINE - 1)
    // The escape of a byte is three characters, and stays in one piece.
    const cut = lastByte > MAX_LINE - 4 ? lastByte : MAX_LINE - 1
    lines.push(`${rest.slice(0, cut)}=`)
    rest = withoutDot(rest.slice(cut))
  }
  return [...lines, rest]
}
