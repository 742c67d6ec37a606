import { isRecord, list } from '../../../ground/input/read.ts'
import {
  allFitting,
  either,
  type Guard,
  isFlag,
  isNumber,
  isText,
  listOf,
  oneOf,
  orNull,
  shape,
  within,
} from '../../../ground/input/shape.ts'
import type {
  Card,
  ChatLine,
  DiceGroup,
  DiceTerm,
  Die,
  FlatTerm,
  LinkLine,
  LogEntry,
  RollLine,
  RollSetLine,
  Stamp,
  SystemLine,
} from '../../../protocol/index.ts'
import { SEAT_COLOR } from '../../tables/room.ts'

/** No later moment has a date, and a page that has to write one would go blank. */
const LAST_MOMENT = 8.64e15

const stamp = { id: isText, at: within(0, LAST_MOMENT) }
const spoken = { from: isText, fromId: isText, color: isText }

const isDiceGroup: Guard<DiceGroup> = either(
  shape<DiceTerm>({
    notation: isText,
    sides: isNumber,
    sign: oneOf(1, -1),
    rolls: listOf(shape<Die>({ value: isNumber, dropped: isFlag })),
    subtotal: isNumber,
  }),
  shape<FlatTerm>({ notation: oneOf('modifier'), flat: isNumber, subtotal: isNumber }),
)

const isSystemLine = shape<SystemLine & Stamp>({ ...stamp, type: oneOf('system'), text: isText })

const isChatLine = shape<ChatLine & Stamp>({
  ...stamp,
  ...spoken,
  type: oneOf('chat'),
  text: isText,
})

const isRollLine = shape<RollLine & Stamp>(
  {
    ...stamp,
    ...spoken,
    type: oneOf('roll'),
    formula: isText,
    dice: listOf(isDiceGroup),
    total: isNumber,
    label: isText,
    secret: isFlag,
  },
  {
    character: isText,
    mode: orNull(isText),
    why: isText,
    riders: listOf(isText),
    ownerSeatId: isText,
    hits: isNumber,
    text: isText,
    who: isText,
    seatId: isText,
    notation: isText,
    target: shape({ id: isText, name: isText }),
    outcome: oneOf('hit', 'miss', 'crit'),
    save: shape<NonNullable<RollLine['save']>>(
      { ability: isText, dc: isNumber, total: orNull(isNumber), success: isFlag },
      { why: isText },
    ),
    applied: shape<NonNullable<RollLine['applied']>>(
      { amount: isNumber, status: isText },
      { notes: listOf(isText), crit: isFlag, healed: oneOf(true) },
    ),
  },
)

const isRollSetLine = shape<RollSetLine & Stamp>({
  ...stamp,
  ...spoken,
  type: oneOf('roll-set'),
  character: orNull(isText),
  label: isText,
  formula: isText,
  results: listOf(shape({ total: isNumber, dice: listOf(isDiceGroup) })),
})

const isCard = shape<Card>(
  {
    kind: oneOf('row', 'catalog', 'feature'),
    listName: isText,
    title: isText,
    facts: listOf(shape({ name: isText, value: isText })),
    prose: listOf(shape({ name: isText, text: isText })),
  },
  { list: isText, set: isText, key: isText, index: orNull(isNumber), name: orNull(isText) },
)

const isLinkLine = shape<LinkLine & Stamp>({
  ...stamp,
  ...spoken,
  type: oneOf('link'),
  card: isCard,
})

const isLogEntry: Guard<LogEntry> = either(
  either(isSystemLine, isChatLine),
  either(isRollLine, either(isRollSetLine, isLinkLine)),
)

export function logFrom(saved: unknown): LogEntry[] {
  return allFitting(list(saved).map(withRoller), isLogEntry)
}

/** Files of other programs lack `secret` on a monster's roll, and name whoever picked a lock as `who`. */
function withRoller(line: unknown): unknown {
  if (!isRecord(line) || line.type !== 'roll') return line
  const { who: from, seatId: fromId, notation: formula } = line
  return { from, fromId, formula, color: SEAT_COLOR, secret: false, ...line }
}
