import { part } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'
import type { DeskShop } from '../../../protocol/admin.ts'
import type { Desk } from './desk.ts'
import { drawSystems } from './game-systems.ts'
import { drawForm } from './item-form.ts'
import { drawItems } from './item-table.ts'
import { drawPicks } from './month-pick.ts'
import { drawOrders } from './orders.ts'

const section = part('shop', HTMLElement)

/** Draws the shop from a fresh answer. Without one it stays as it was. */
export async function refreshShop(desk: Desk): Promise<void> {
  if (!desk.summary.can.shop) {
    section.hidden = true
    return
  }
  const shopData = await read('/admin/api/shop')
  if ('error' in shopData) return
  section.hidden = false
  drawPayments(shopData)
  drawForm(shopData, desk)
  drawItems(shopData, desk)
  drawPicks(shopData)
  drawSystems(shopData, desk)
  drawOrders(shopData)
}

function drawPayments({ provider }: DeskShop): void {
  const badge = part('payments', HTMLElement)
  const isTest = provider === 'test'
  badge.dataset.look = isTest ? 'bad' : ''
  if (isTest) badge.textContent = 'TEST MODE — no money taken'
  else badge.textContent = provider === 'none' ? 'payments not open' : provider
}
