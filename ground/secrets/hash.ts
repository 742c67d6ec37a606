// Hashes that are slow by design, so that guessing costs time. They are worked out beside the event loop, on
// threads that they share with files and the look-up of names: one of the four always stays free for those.
import { type ScryptOptions, scrypt } from 'node:crypto'

const AT_ONCE = 3

interface Turn {
  from: string
  begin(): void
}

const waiting: Turn[] = []
/** Who the hashes under way are for. */
const underWay: string[] = []

/**
 * `from` says who asks, such as an address key. Whoever asks for many lets everybody else go first, so that a
 * guesser keeps nobody waiting.
 */
export async function slowHash(
  secret: string,
  salt: Buffer,
  { length, ...cost }: ScryptOptions & { length: number },
  from: string,
): Promise<Buffer> {
  await new Promise<void>((begin) => {
    waiting.push({ from, begin })
    startNext()
  })
  try {
    return await new Promise((resolve, reject) => {
      scrypt(secret, salt, length, cost, (fault, hash) => (fault ? reject(fault) : resolve(hash)))
    })
  } finally {
    underWay.splice(underWay.indexOf(from), 1)
    startNext()
  }
}

function startNext(): void {
  if (underWay.length >= AT_ONCE) return
  const other = waiting.findIndex(({ from }) => !underWay.includes(from))
  const [next] = waiting.splice(Math.max(0, other), 1)
  if (!next) return
  underWay.push(next.from)
  next.begin()
}
