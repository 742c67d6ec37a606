/** As a person counts: an emoji is one character, and so is a letter with its accent. */
export const passwordLength = (password: string) => [...password.normalize('NFKC')].length

export type Match = 'same' | 'so far' | 'different'

/** How a password typed again compares with the first, also halfway through; null before that. */
export function matchOf(password: string, again: string): Match | null {
  if (!again) return null
  if (again === password) return 'same'
  return password.startsWith(again) ? 'so far' : 'different'
}
