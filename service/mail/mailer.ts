// Where the service's mail goes. Whoever writes a letter hands it to a mailer and knows no more than that.
import { randomBytes } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Mail {
  /** A plain address, without a name. */
  to: string
  subject: string
  /** Plain text, lines separated by a line feed. */
  text: string
  /** What it is for, such as "account". A sender of its own can be set for each kind. */
  kind?: string
}

export interface Mailer {
  /** Settles when the mail was handed over; rejects when it couldn't be. */
  send(message: Mail): Promise<void>
}

/** Puts every mail into a folder as a file, so that whoever runs the service can use the link in it. */
export class OutboxMailer implements Mailer {
  private readonly folder: string

  constructor(folder: string) {
    this.folder = folder
  }

  async send({ to, subject, text, kind }: Mail): Promise<void> {
    const moment = new Date().toISOString().replace(/[:.]/g, '-')
    const path = join(this.folder, `${moment}-${randomBytes(3).toString('hex')}.txt`)
    const about = [`To: ${to}`, `Subject: ${subject}`, ...(kind ? [`Kind: ${kind}`] : [])]
    mkdirSync(this.folder, { recursive: true })
    writeFileSync(path, [...about, '', text, ''].join('\n'), { mode: 0o600, flag: 'wx' })
    console.log(`  Account email for ${to} is in the outbox: ${path}`)
  }
}

/** Prints every mail in the server's window, links and all: that is where a preview is followed. */
export class ConsoleMailer implements Mailer {
  async send({ to, subject, text }: Mail): Promise<void> {
    const lines = [
      '--- account email (preview: not sent) ---',
      `To: ${to}`,
      `Subject: ${subject}`,
    ].map(indented)
    console.log(['', ...lines, '', ...text.split('\n').map(indented), '  ---', ''].join('\n'))
  }
}

const indented = (line: string) => `  ${line}`

/** Keeps every mail for reading back. */
export class MemoryMailer implements Mailer {
  /** Oldest first. */
  readonly sent: Mail[] = []

  async send(message: Mail): Promise<void> {
    this.sent.push(message)
  }
}
