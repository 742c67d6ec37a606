// Accounts as they come out of their file. It may have been written by hand, so what was left out is filled in; an
// entry that can't be understood stops the start, because going on without it would lose somebody's account.
import { isRecord, list, record, text } from '../../ground/input/read.ts'
import {
  type Guard,
  isFlag,
  isNumber,
  isText,
  listOf,
  oneOf,
  orNull,
  shape,
} from '../../ground/input/shape.ts'
import { TIERS } from '../../ground/tiers.ts'
import type { Subscription, Suspension } from '../../protocol/index.ts'
import type { Account, Device, Entitlement } from './account.ts'

const isTextOrNull = orNull(isText)
const isTimeOrNull = orNull(isNumber)
const isTier = oneOf(...TIERS.map(({ key }) => key))

const isDevice = shape<Device>({
  id: isText,
  label: isText,
  firstSeen: isNumber,
  lastSeen: isNumber,
})

const isSuspension = shape<Suspension>({
  until: isTimeOrNull,
  reason: isText,
  by: isText,
  at: isNumber,
})

const isEntitlement = shape<Entitlement>(
  { id: isText, kind: isText },
  { name: isText, itemId: isText, since: isText, via: isText, until: isText },
)

const isSubscription: Guard<Subscription> = shape<Subscription>(
  {
    itemId: isText,
    tier: isTier,
    interval: oneOf('month', 'year'),
    since: isText,
    renews: orNull(isText),
    status: oneOf('active', 'ending', 'ended'),
    via: isText,
  },
  {
    paddleId: isText,
    paidAt: isText,
    until: isText,
    before: isTier,
    cancelled: isText,
    ended: isText,
    covers: listOf((value): value is Subscription => isSubscription(value)),
  },
)

const isAccount = shape<Account>(
  {
    id: isText,
    username: isText,
    usernameKey: isText,
    email: isText,
    passwordHash: isText,
    terms: orNull(shape({ version: isText, acceptedAt: isText })),
    marketingOptIn: isFlag,
    marketingUpdatedAt: isText,
    tier: isTier,
    admin: isFlag,
    permissions: listOf(isText),
    emailVerified: isFlag,
    emailToken: isTextOrNull,
    emailTokenExpires: isTimeOrNull,
    createdAt: isText,
    updatedAt: isText,
  },
  {
    confirmedElsewhere: isFlag,
    resetToken: isTextOrNull,
    resetExpires: isTimeOrNull,
    magicToken: isTextOrNull,
    magicExpires: isTimeOrNull,
    magicRemember: orNull(isFlag),
    pendingEmail: isTextOrNull,
    pendingEmailToken: isTextOrNull,
    pendingEmailCancel: isTextOrNull,
    pendingEmailExpires: isTimeOrNull,
    previousEmail: isTextOrNull,
    previousEmailUndo: isTextOrNull,
    previousEmailExpires: isTimeOrNull,
    devices: listOf(isDevice),
    address: orNull(
      shape({
        name: isText,
        line1: isText,
        line2: isText,
        city: isText,
        region: isText,
        postcode: isText,
        country: isText,
      }),
    ),
    suspended: orNull(isSuspension),
    role: isTextOrNull,
    discord: orNull(shape({ id: isText, username: isText, linkedAt: isText })),
    subscription: orNull(isSubscription),
    owns: listOf(isEntitlement),
    paddleCustomerId: isTextOrNull,
    toStop: listOf(isText),
  },
)

/** Says all that a person needs, so it is printed without a trace. */
export class PlainError extends Error {
  readonly plain = true
}

/** Throws a sentence that names the entry it can't read. */
export function readAccounts(held: unknown, file: string): Account[] {
  return list(record(held).accounts).map((entry) => {
    const held = filledIn(entry)
    const whole = { ...missingParts(held), ...held }
    const account = { ...whole, ...insideOf(whole) }
    if (isAccount(account)) return account
    const name = text(account.username) || text(account.id) || 'without a name'
    throw new PlainError(
      `The account “${name}” in ${file} isn’t complete, or a value of it is wrong.`,
    )
  })
}

/** What was cleared is null, and counts as left out. */
const filledIn = (held: unknown) =>
  Object.fromEntries(Object.entries(record(held)).filter(([, value]) => value !== null))

function missingParts({ username, createdAt }: Record<string, unknown>): Partial<Account> {
  const now = new Date().toISOString()
  return {
    usernameKey: text(username).toLowerCase(),
    // No password fits. Whoever has the address can ask for a link to set one.
    passwordHash: '',
    terms: null,
    marketingOptIn: false,
    // Whoever never changed their mind about news chose when they signed up.
    marketingUpdatedAt: text(createdAt) || now,
    tier: 'free',
    admin: false,
    permissions: [],
    emailVerified: false,
    emailToken: null,
    emailTokenExpires: null,
    createdAt: now,
    updatedAt: now,
  }
}

/** The same for what lies further inside, alone or in a list. */
function insideOf(account: Record<string, unknown>): Record<string, unknown> {
  const { tier, createdAt: since } = account
  const missing = {
    terms: { version: '', acceptedAt: '' },
    devices: { label: '', firstSeen: 0, lastSeen: 0 },
    address: { name: '', line1: '', line2: '', city: '', region: '', postcode: '', country: '' },
    suspended: { until: null, reason: '', by: '', at: 0 },
    discord: { username: '', linkedAt: '' },
    subscription: {
      itemId: '',
      tier,
      interval: 'month',
      since,
      renews: null,
      status: 'active',
      via: '',
    },
    owns: { kind: '' },
  }
  const parts = Object.entries(missing).map(([name, without]) => {
    const whole = (part: unknown) => ({ ...without, ...filledIn(part) })
    const held = account[name]
    return [name, Array.isArray(held) ? held.map(whole) : isRecord(held) ? whole(held) : held]
  })
  return Object.fromEntries(parts)
}
