// What the operator wrote into "paddle.json" beside the accounts. A file that isn't finished keeps payments closed;
// an unfinished price keeps only its own item from being sold.
import { join } from 'node:path'
import { readSettings } from '../../../ground/files/settings-file.ts'
import { text, type Untrusted } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import { isText, membersFitting } from '../../../ground/input/shape.ts'

export interface PaddleSettings {
  apiKey: string
  /** Proves that a notification is the processor's. Null only for a caller that hears none. */
  webhookSecret: string | null
  /** No real money. */
  sandbox: boolean
  /** The processor's price for each item of the shop. */
  prices: Readonly<Record<string, string>>
  /** Public: it can open a checkout and nothing else. */
  clientToken: string | null
  /** Takes the place of the processor's own address while things are tried out. */
  apiBase: string | null
}

/** Whether a value still waits to be filled in, by its form: the example file leaves "PUT_…" and "pdl_…". */
export function isPlaceholder(value: unknown): boolean {
  const written = text(value).trim()
  return written === '' || written.endsWith('...') || /^put_/i.test(written)
}

export function realPrices(held: unknown): Record<string, string> {
  return membersFitting(held, (value): value is string => isText(value) && !isPlaceholder(value))
}

export function settingsFrom(
  dir: string | null,
  { needWebhook = true } = {},
): PaddleSettings | null {
  if (!dir) return null
  const file = join(dir, 'paddle.json')
  const closed = (why: string) => {
    console.error(`  Paddle: ${file} ${why}`)
    return null
  }
  let written: Untrusted | null
  try {
    written = readSettings(file)
  } catch (fault) {
    return closed(`could not be read (${reasonOf(fault)}). Payments stay closed.`)
  }
  if (!written) return null
  const needed = needWebhook ? ['apiKey', 'webhookSecret'] : ['apiKey']
  if (needed.some((key) => !text(written[key]))) {
    return closed(`needs ${needed.join(' and ')}. Payments stay closed.`)
  }
  if (needed.some((key) => isPlaceholder(written[key]))) {
    return closed(
      'still has the placeholder values in it. Payments stay closed until they are real.',
    )
  }
  const { clientToken } = written
  return {
    apiKey: text(written.apiKey),
    webhookSecret: text(written.webhookSecret) || null,
    sandbox: written.environment !== 'production',
    prices: realPrices(written.prices),
    clientToken: isPlaceholder(clientToken) ? null : text(clientToken),
    apiBase: text(written.apiBase) || null,
  }
}
