import { ask } from '../../service/post-json.ts'
import { openPopup } from './open-popup.ts'

const NOT_OPENED = 'We couldn’t open your billing page just now.'

/** Opens the payment processor's page, or answers what to show instead: its address, or what went wrong. */
export async function openBillingPage(): Promise<{ blocked?: string; error?: string }> {
  let asked: ReturnType<typeof askForPage> | undefined
  const page = () => {
    asked ??= askForPage()
    return asked
  }
  const opened = await openPopup(async () => (await page()).address)
  if (opened.ok) return {}
  const { address, error } = await page()
  return opened.blocked && address ? { blocked: address } : { error: error ?? NOT_OPENED }
}

async function askForPage(): Promise<{ address?: string | null; error?: string }> {
  const answer = await ask('/api/shop/portal', {}, NOT_OPENED)
  return 'error' in answer ? answer : { address: answer.updatePaymentMethod }
}
