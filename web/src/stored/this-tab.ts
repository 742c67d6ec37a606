// What one tab of the browser keeps for itself, through a reload as well. A browser that refuses it keeps it for as
// long as the page lasts.
import { newToken } from './new-token.ts'

const kept = new Map<string, string>()

export function readOfTab(key: string): string | null {
  try {
    return sessionStorage.getItem(key)
  } catch {
    return kept.get(key) ?? null
  }
}

export function keepInTab(key: string, value: string): void {
  kept.set(key, value)
  try {
    sessionStorage.setItem(key, value)
  } catch {
    // `kept` has it for as long as the page lasts.
  }
}

const ID = 'quorvell:tab'

/** Only this tab knows it. By it a service tells that a new line is its next one. */
export function tabId(): string {
  const known = readOfTab(ID)
  if (known) return known
  const made = newToken()
  keepInTab(ID, made)
  return made
}
