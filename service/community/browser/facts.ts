// What a thread says of itself, in a list as over its own page.

import { type Child, make } from '../../../ground/browser/elements.ts'
import type { RequestStatus, ShopRequestView, ThreadSummary } from '../../../protocol/forum.ts'
import { sign } from './sign.ts'

type Titled = Pick<ThreadSummary, 'title' | 'pinned' | 'locked'>

const LOOKS: Record<RequestStatus, string> = {
  open: 'plain',
  reviewing: 'gold',
  accepted: 'good',
  added: 'good',
  declined: 'bad',
}

export function titleOf({ title, pinned, locked }: Titled): Child[] {
  return [pinned && sign('📌'), pinned && ' ', locked && sign('🔒'), locked && ' ', title]
}

export const chip = (words: string, look = 'plain') =>
  make('span', { class: 'tag', 'data-look': look }, words)

export const requestChips = ({ status, statusName, kindName }: ShopRequestView): Child[] => [
  chip(statusName, LOOKS[status]),
  chip(kindName),
]
