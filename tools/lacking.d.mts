import type { CompatData, Identifier } from '@mdn/browser-compat-data/types'
import type { BrowserName } from '../web/oldest-browsers.d.mts'

export const tables: CompatData
export function lacking(
  entry: Identifier,
  versions?: Partial<Record<BrowserName, string>>,
): string[]
