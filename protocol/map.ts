import type { Feet, Fraction, Milliseconds, SeatId } from './basics.ts'
import type { HealthBand } from './people.ts'

export interface ImageRecord {
  /** The name it has on disk, made by the server. */
  file: string
  type: string
  bytes: number
  /** What the uploader's file was called; for showing only. */
  label: string
  uploadedAt: Milliseconds
  /** The height of a map's picture in its widths, as browsers show it; missing until the server has read it. */
  tall?: number
}

export interface Grid {
  /** Across the map's width. */
  squares: number
  /** The length of one square. */
  feet: Feet
  show: boolean
  /** Only on a map without a picture. */
  rows?: number
}

export interface Token {
  id: string
  label: string
  color: string
  x: Fraction
  y: Fraction
  /** In grid squares. */
  size: number
  /** Whose character it is; null for a creature that the GM runs. */
  seatId: SeatId | null
  creatureId: string | null
  /** The combatant it was placed for. */
  combatantId?: string | null
  elevation: Feet
  baseSize?: number
  /** Its player took this size from an effect, and it ends with that. */
  sizeLent?: boolean
  hp: number | null
  maxHp: number | null
  sight: Fraction | null
  darkvision: Fraction
  symbol: string | null
  art: string | null
}

/** A token as seats are sent it. Only GMs get the four numbers at the end. */
export interface TokenView extends Omit<Token, 'hp' | 'maxHp' | 'sight' | 'darkvision'> {
  combatantId: string | null
  health: HealthBand | null
  /** The share of its hit points that a player's character has left. */
  hurt: Fraction | null
  reach: Feet | null
  hp?: number | null
  maxHp?: number | null
  sight?: Fraction | null
  darkvision?: Fraction
}

export interface Segment {
  x1: Fraction
  y1: Fraction
  x2: Fraction
  y2: Fraction
}

export interface Wall extends Segment {
  id: string
  door: boolean
  open: boolean
  locked: boolean
  pickDC: number | null
}

/** Players are never sent a lock's difficulty. */
export type WallView = Omit<Wall, 'pickDC'> & { pickDC?: number | null }

export interface Light {
  id: string
  x: Fraction
  y: Fraction
  radius: Fraction
}

export type StairDirection = 'up' | 'down' | 'across'

export interface Stair {
  id: string
  x: Fraction
  y: Fraction
  toSceneId: string
  direction: StairDirection
  label: string
}

/** Players see a sign, never where it leads. */
export type StairView = Omit<Stair, 'toSceneId'> & { toSceneId?: string }

export interface SceneSummary {
  id: string
  label: string
  showing: boolean
  editing: boolean
  hasImage: boolean
  tokens: number
  stairs: number
}

/** Corners as [x, y], in the order of the rays that made them. */
export type Polygon = [Fraction, Fraction][]

export interface MapView {
  map: { url: string; label: string; bytes: number } | null
  lighting: boolean
  grid: Grid
  tokens: TokenView[]
  walls: WallView[]
  lights: Light[]
  /** What can be seen, one polygon a pair of eyes; null when nothing is covered. */
  fog: Polygon[] | null
}

export const FX_KINDS = ['fireball', 'arrow', 'bullet', 'swing', 'missile', 'bolt', 'cast'] as const

export type FxKind = (typeof FX_KINDS)[number]

export interface Fx {
  id: string
  kind: FxKind
  variant: 'gold' | null
  at: Milliseconds
  /** Null where this seat can't see the token. */
  from: { x: Fraction; y: Fraction } | null
  to: { x: Fraction; y: Fraction } | null
}
