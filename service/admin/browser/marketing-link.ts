import { counted } from '../../../ground/browser/counted.ts'
import { part } from '../../../ground/browser/elements.ts'
import type { DeskSummary } from '../../../protocol/admin.ts'

export function drawMarketing({ can, marketingCount }: DeskSummary): void {
  const note = part('marketing-note', HTMLElement)
  part('marketing', HTMLAnchorElement).hidden = note.hidden = !can.email
  const people = counted(marketingCount ?? 0, 'person', 'people')
  note.textContent = `The list holds the ${people} who ticked "send me news" and confirmed their address -- nobody else, as the privacy policy promises. Downloading it is written in the audit log.`
}
