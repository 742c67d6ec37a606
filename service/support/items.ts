// What stands in the support queue, and how it comes out of its file.
import {
  either,
  isFlag,
  isNumber,
  isText,
  listOf,
  oneOf,
  orNull,
  shape,
} from '../../ground/input/shape.ts'
import type { Milliseconds } from '../../protocol/index.ts'

export type Note = Readonly<{ at: Milliseconds; by: string; text: string }>

interface Filed {
  /** Short enough to be read aloud: "T-7KQ2M". */
  id: string
  at: Milliseconds
  status: 'open' | 'closed'
  subject: string
  body: string
  from: { accountId: string | null; username: string; email: string }
  /** Of the staff, the oldest first. */
  notes: readonly Note[]
  /** The last time; it stays when the item is opened again. */
  closedAt?: Milliseconds
  closedBy?: string
}

/** Somebody asks for help. */
export type Ticket = Readonly<Filed & { kind: 'ticket'; url: string }>

/** Somebody tells of somebody else. It never holds a seat's token. */
export type Report = Readonly<
  Filed & {
    kind: 'report'
    about: { name: string; seatId: string; accountId: string | null; isGM: boolean }
    game: { id: string; name: string }
  }
>

export type Item = Ticket | Report

const filed = {
  id: isText,
  at: isNumber,
  status: oneOf('open', 'closed'),
  subject: isText,
  body: isText,
  from: shape<Filed['from']>({ accountId: orNull(isText), username: isText, email: isText }),
  notes: listOf(shape<Note>({ at: isNumber, by: isText, text: isText })),
}
const closed = { closedAt: isNumber, closedBy: isText }

export const isItem = either(
  shape<Ticket>({ ...filed, kind: oneOf('ticket'), url: isText }, closed),
  shape<Report>(
    {
      ...filed,
      kind: oneOf('report'),
      about: shape<Report['about']>({
        name: isText,
        seatId: isText,
        accountId: orNull(isText),
        isGM: isFlag,
      }),
      game: shape<Report['game']>({ id: isText, name: isText }),
    },
    closed,
  ),
)
