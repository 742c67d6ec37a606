import type { Milliseconds, SeatId } from './basics.ts'

export interface Die {
  value: number
  /** Left out by a keep-highest or keep-lowest. */
  dropped: boolean
}

export interface DiceTerm {
  notation: string
  sides: number
  sign: 1 | -1
  rolls: Die[]
  subtotal: number
}

export interface FlatTerm {
  notation: 'modifier'
  flat: number
  subtotal: number
}

export type DiceGroup = DiceTerm | FlatTerm

export interface RollResult {
  formula: string
  dice: DiceGroup[]
  total: number
}

export type Outcome = 'hit' | 'miss' | 'crit'

/** What became of a roll aimed at somebody in the fight. */
export interface Judgement {
  target?: { id: string; name: string }
  outcome?: Outcome
  save?: {
    ability: string
    dc: number
    /** Null where there was nothing to roll for. */
    total: number | null
    success: boolean
    why?: string
  }
  applied?: {
    amount: number
    notes?: string[]
    crit?: boolean
    healed?: true
    status: string
  }
}

interface Spoken {
  from: string
  fromId: SeatId
  color: string
}

/** The practice table’s guide, who has no seat and speaks to one player at a time. */
export const GUIDE_ID = 'tutorial-guide'

export interface ChatLine extends Spoken {
  type: 'chat'
  text: string
}

export interface SystemLine {
  type: 'system'
  text: string
}

export interface RollLine extends Spoken, RollResult, Judgement {
  type: 'roll'
  character?: string
  label: string
  /** The roll mode's name when it isn't the ordinary one. */
  mode?: string | null
  /** Why there was advantage or disadvantage, or why not. */
  why?: string
  riders?: string[]
  secret: boolean
  ownerSeatId?: SeatId
  /** Dice that show enough, where these count and not the total. */
  hits?: number
  /** What came of it, where that isn't a judgement: of a lock, of a dice pool, or of what was aimed at nobody. */
  text?: string
  /** A picked lock says who rolled what in words of its own. */
  who?: string
  seatId?: SeatId
  notation?: string
}

/** Nothing was thrown: all that counts is the save that it asks for. */
export const isSaveAlone = ({ formula, save, text }: RollLine): boolean =>
  formula === '0' && Boolean(save || text)

export interface RollSetLine extends Spoken {
  type: 'roll-set'
  character: string | null
  label: string
  formula: string
  results: Pick<RollResult, 'total' | 'dice'>[]
}

export interface Card {
  kind: 'row' | 'catalog' | 'feature'
  list?: string
  set?: string
  key?: string
  listName: string
  index?: number | null
  name?: string | null
  title: string
  facts: { name: string; value: string }[]
  prose: { name: string; text: string }[]
}

export interface LinkLine extends Spoken {
  type: 'link'
  card: Card
}

/** What everybody but the roller gets of a secret roll. */
export interface SecretRollLine {
  type: 'secret-roll'
  from: string
  color: string
}

/** What a rule hands to the table's log. */
export type Line = ChatLine | SystemLine | RollLine | RollSetLine | LinkLine

export interface Stamp {
  id: string
  at: Milliseconds
}

/** A line as the table keeps it. */
export type LogEntry = Line & Stamp

/** A line as one seat may see it. */
export type SeenEntry = (Line | SecretRollLine) & Stamp

/** Said to one connection alone and never kept; it has no id. */
export type Notice = SystemLine & { at: Milliseconds }
