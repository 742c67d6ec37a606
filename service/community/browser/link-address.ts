import type { Refusal } from '../../../protocol/basics.ts'

/** The address that somebody means: with https in front, unless they said otherwise. */
export function linkAddress(typed: string): { address: string } | Refusal {
  const written = typed.trim()
  if (!written) return { error: 'Put an address in first.' }
  const hasScheme = /^[a-z][a-z\d+.-]*:/i.test(written)
  const whole = hasScheme ? written : `https://${written.replace(/^\/+/, '')}`
  if (!/^https?:\/\/\S+$/i.test(whole)) {
    return { error: 'Links have to be http or https addresses.' }
  }
  // A bracket in it would end the link too soon.
  return { address: whole.replace(/^\w+/, (scheme) => scheme.toLowerCase()).replaceAll(')', '%29') }
}
