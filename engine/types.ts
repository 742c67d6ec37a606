// The records the rules engine works with. What a player may type or a pack may hold is `unknown`
// until a reader has looked at it; everything here has been looked at.
export type * from './types/character.ts'
export type * from './types/formula.ts'
export type * from './types/pack.ts'
export type * from './types/problem.ts'
export type * from './types/roll.ts'
export type * from './types/sheet.ts'
