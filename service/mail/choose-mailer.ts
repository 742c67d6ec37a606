import { join } from 'node:path'
import { env } from 'node:process'
import { readSettings } from '../../ground/files/settings-file.ts'
import { number, record, text, type Untrusted } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { isText, membersFitting } from '../../ground/input/shape.ts'
import type { AccountConfig } from '../../protocol/index.ts'
import { ConsoleMailer, type Mailer, OutboxMailer } from './mailer.ts'
import { SmtpMailer, type SmtpSettings } from './smtp-mailer.ts'

/** What stands in the file until somebody fills it in. */
const PLACEHOLDER = /paste-the-app-password/i

/** The one that the service sends with until its next start. `dir` is the accounts folder. */
export function chooseMailer(mode: AccountConfig['mode'], dir: string | null): Mailer {
  if (mode !== 'on' || dir === null) return new ConsoleMailer()
  return provider(env.QUORVELL_EMAIL_FILE || join(dir, 'email.json')) ?? outboxIn(dir)
}

export function outboxIn(dir: string): Mailer {
  return new OutboxMailer(join(dir, 'outbox'))
}

function provider(file: string): Mailer | null {
  let written: Untrusted | null
  try {
    written = readSettings(file)
  } catch (fault) {
    console.error(
      `  Email: that file could not be read (${reasonOf(fault)}) — using the outbox folder instead.`,
    )
    return null
  }
  if (!written) {
    console.log('  Email: no provider connected yet — confirmation emails go to the outbox folder.')
    return null
  }
  const settings = smtpSettings(written)
  if (PLACEHOLDER.test(settings.pass)) {
    console.log(
      `  Email: ${file} still has the placeholder password — put the real app password in it.`,
    )
    console.log('  Until then, confirmation emails go to the outbox folder.')
    return null
  }
  if (!settings.host || !settings.user || !settings.pass) {
    console.error(`  Email: ${file} needs host, user and pass — using the outbox folder instead.`)
    return null
  }
  console.log(`  Email: sending through ${settings.host} as ${settings.user}`)
  return new SmtpMailer(settings)
}

function smtpSettings(written: Untrusted) {
  const port = number(written.port)
  return {
    host: text(written.host),
    user: text(written.user),
    pass: text(written.pass),
    from: text(written.from),
    replyTo: text(written.replyTo),
    helo: text(written.helo),
    senders: membersFitting(record(written.senders), isText),
    secure: written.secure !== false,
    ...(port && { port }),
  } satisfies SmtpSettings
}
