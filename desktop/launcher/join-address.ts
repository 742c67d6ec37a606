import { CODE_ALPHABET, CODE_LENGTH, validCode } from '../../protocol/relay/code.ts'

const SHARED_LINK = new RegExp(`/g/([${CODE_ALPHABET}]{${CODE_LENGTH}})`, 'i')
const ADDRESS = /^(https?:\/\/)?[\w.-]+(:\d+)?(\/|$)/i

/** Where a typed code, link or address leads. Null for what is none of them. */
export function joinAddress(typed: string, game: (code: string) => string): string | null {
  const code = typed.replace(/[\s-]/g, '').toUpperCase()
  if (validCode(code)) return game(code)
  const [, shared] = SHARED_LINK.exec(typed) ?? []
  if (shared) return game(shared.toUpperCase())
  const [address, scheme] = ADDRESS.exec(typed) ?? []
  if (address === undefined) return null
  return scheme ? typed : `https://${typed}`
}
