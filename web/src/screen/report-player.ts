import { MAX_TICKET } from '../../../protocol/index.ts'
import { serviceUrl } from '../service/address.ts'
import { getJson } from '../service/post-json.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import type { TableHandle } from '../table/handle.ts'

/** Tells the service's staff about somebody, and nobody at the table. */
export async function reportPlayer(
  table: TableHandle,
  seatId: string,
  name: string,
): Promise<void> {
  if (!(await staffWouldHear())) {
    const { href } = new URL(serviceUrl('/faq#ask'), window.location.href)
    const goes = window.confirm(
      `This game runs on its host’s own computer, and a report about ${name} would stay there. Write to Quorvell instead, at ${href}`,
    )
    if (!goes) return
    // Some seconds after the press, browsers open nothing any more.
    const form = window.open(href, '_blank')
    if (form) form.opener = null
    else window.alert(`Your browser didn’t open it. You can write to Quorvell at ${href}`)
    return
  }
  const reason = window
    .prompt(`What did ${name} do? This goes to Quorvell, not to the GM, and ${name} is not told.`)
    ?.trim()
  if (!reason) return
  // Staff read the reason as a subject, which is cut.
  const detail = reason.length > MAX_TICKET.subject ? reason : ''
  const answer = await table.report({ seatId, reason, detail })
  window.alert(
    'error' in answer
      ? answer.error
      : `Thank you. We have it as ${answer.id}. Nobody at this table is told you sent it.`,
  )
}

/** Where people have accounts there are staff, who read it. Elsewhere nobody would. */
async function staffWouldHear(): Promise<boolean> {
  if (relayCodeFromPath() !== null) return false
  const config = await getJson('/api/auth/config').catch(() => null)
  return config?.enabled ?? true
}
