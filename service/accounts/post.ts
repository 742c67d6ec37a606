import { reasonOf } from '../../ground/input/reason.ts'
import type { Mail, Mailer } from '../mail/mailer.ts'

/** `about` is the mail in words for the log; its subject without them. */
type Post = (mail: Mail, about?: string) => void

/**
 * Sends mails on their way. Nobody waits for the provider: its bad day is no reason to refuse a sign-in, and the
 * time it takes would tell who has an account.
 */
export function makePost(mailer: Mailer, fallback: Mailer) {
  const underWay = new Set<Mail>()
  const keep = (mail: Mail) => fallback.send(mail).catch(() => {})

  async function deliver(mail: Mail, about: string): Promise<void> {
    underWay.add(mail)
    try {
      await mailer.send(mail)
    } catch (fault) {
      console.error(
        `  Email: couldn't send ${about} (${reasonOf(fault)}). Writing it to the outbox instead.`,
      )
      await keep(mail)
    } finally {
      underWay.delete(mail)
    }
  }

  const post: Post = (mail, about = `"${mail.subject}"`) => void deliver(mail, about)
  return {
    post,
    /** The server stops, and the provider may not answer in time: better twice than never. */
    flush() {
      for (const mail of underWay) void keep(mail)
    },
  }
}
