// Delivers through a real mail provider: one connection for each mail, and no queue. What it can't deliver, its
// caller puts elsewhere.
import { connect as connectPlain, isIP } from 'node:net'
import { hostname } from 'node:os'
import { connect as connectSecure } from 'node:tls'
import { SERVICE_DOMAIN } from '../../ground/hosts/hosts.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import { Conversation } from './conversation.ts'
import type { Mail, Mailer } from './mailer.ts'
import { bareAddress, internetMessage } from './message.ts'

const TIMEOUT_MS: Milliseconds = 20_000
const SUBMISSION_PORT = 465

export interface SmtpSettings {
  host: string
  port?: number
  /** Without one the server takes mail from whoever asks. */
  user?: string
  pass?: string
  /** An address, or a name with the address in angle brackets; `user` otherwise. */
  from?: string
  replyTo?: string
  /** The sender for each kind of mail. */
  senders?: Readonly<Record<string, string>>
  /** What the client introduces itself as; the sender's domain otherwise. */
  helo?: string
  /** False connects without TLS, for a test's own server. */
  secure?: boolean
}

export class SmtpMailer implements Mailer {
  private readonly settings: SmtpSettings
  private readonly silence: Milliseconds

  constructor(settings: SmtpSettings, { silence = TIMEOUT_MS } = {}) {
    this.settings = settings
    this.silence = silence
  }

  async send(mail: Mail): Promise<void> {
    const connection = this.connect()
    try {
      await this.deliver(mail, new Conversation(connection, this.silence))
    } catch (fault) {
      throw new Error(this.withoutPassword(reasonOf(fault)))
    } finally {
      connection.destroy()
    }
  }

  private connect() {
    const { host, port = SUBMISSION_PORT, secure = true } = this.settings
    if (!secure) return connectPlain({ host, port })
    return connectSecure({ host, port, ...(!isIP(host) && { servername: host }) })
  }

  private async deliver(mail: Mail, server: Conversation): Promise<void> {
    const { user, pass = '', replyTo } = this.settings
    const from = this.senderOf(mail)
    const name = this.introduction(from)
    await server.expect('220')
    await server.say(`EHLO ${name}`, '250')
    if (user) {
      await server.say('AUTH LOGIN', '334')
      await server.say(base64(user), '334')
      await server.say(base64(pass), '235')
    }
    await server.say(`MAIL FROM:<${bareAddress(from)}>`, '250')
    // 251: it goes on to another address.
    await server.say(`RCPT TO:<${bareAddress(mail.to)}>`, '250', '251')
    await server.say('DATA', '354')
    const { to, subject, text } = mail
    const domain = SERVICE_DOMAIN ?? name
    await server.say(`${internetMessage({ from, replyTo, to, subject, text, domain })}\r\n.`, '250')
    // It is delivered now, however the goodbye goes.
    await server.say('QUIT', '221').catch(() => {})
  }

  private senderOf({ kind }: Mail): string {
    const { senders = {}, from, user = '' } = this.settings
    const own = kind && Object.hasOwn(senders, kind) ? senders[kind] : undefined
    return own || from || user
  }

  private introduction(sender: string): string {
    const ownName = hostname().replace(/[^A-Za-z0-9.-]/g, '')
    return this.settings.helo || bareAddress(sender).split('@')[1] || ownName || 'quorvell'
  }

  /** A server may repeat a line that it refuses. */
  private withoutPassword(reason: string): string {
    const { pass } = this.settings
    if (!pass) return reason
    return reason.replaceAll(base64(pass), '•••').replaceAll(pass, '•••')
  }
}

const base64 = (text: string) => Buffer.from(text).toString('base64')
