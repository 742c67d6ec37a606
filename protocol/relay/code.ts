// The six characters by which friends find a game that is hosted at somebody's home.

/** Without I, O, 0 and 1, which are misread when somebody says a code aloud. */
export const CODE_ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
export const CODE_LENGTH = 6

const CODE = new RegExp(`^[${CODE_ALPHABET}]{${CODE_LENGTH}}$`)
const TRIES = 40

/** Upper case only: whoever reads a typed code turns it first. */
export function validCode(code: unknown): code is string {
  return typeof code === 'string' && CODE.test(code)
}

/** A new code that nobody has, or null when every one that was drawn is taken. */
export function makeCode(
  randomBytes: (count: number) => Uint8Array,
  taken: (code: string) => boolean = () => false,
): string | null {
  for (let tries = 0; tries < TRIES; tries++) {
    // The alphabet's length divides 256, so that no symbol comes more often than another.
    const code = Array.from(randomBytes(CODE_LENGTH), symbolOf).join('')
    if (!taken(code)) return code
  }
  return null
}

const symbolOf = (byte: number) => CODE_ALPHABET[byte % CODE_ALPHABET.length]
