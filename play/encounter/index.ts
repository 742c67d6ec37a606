import type { Encounters } from '../core.ts'
import { advantageFor } from './advantage-for.ts'
import { saveCustom, search } from './bestiary.ts'
import { addEffect, addEffectToSelf, removeEffect } from './effects.ts'
import { monsterRoll } from './monster-roll.ts'
import { clearReaction, useReaction } from './reactions.ts'
import { addCreature, addParty, clear, remove, setHp } from './roster.ts'
import { sizesFor } from './sizes.ts'
import { targeted } from './targeted.ts'
import { type EncounterCore, encounterOf } from './tracker.ts'
import { endTurn, nextTurn, rollInitiative } from './turns.ts'
import { push, view } from './views.ts'

type Operation<Args extends unknown[], Result> = (core: EncounterCore, ...args: Args) => Result

/** The fight of every table. All its state is on the rooms. */
export function makeEncounters(core: EncounterCore): Encounters {
  const on =
    <Args extends unknown[], Result>(operation: Operation<Args, Result>) =>
    (...args: Args) =>
      operation(core, ...args)
  return {
    view: on(view),
    push: core.gathered((room) => push(core, room)),
    search: on(search),
    addCreature: on(addCreature),
    addParty: on(addParty),
    remove: on(remove),
    clear: on(clear),
    setHp: on(setHp),
    rollInitiative: on(rollInitiative),
    nextTurn: on(nextTurn),
    endTurn: on(endTurn),
    addEffect: on(addEffect),
    addEffectToSelf: on(addEffectToSelf),
    removeEffect: on(removeEffect),
    useReaction: on(useReaction),
    clearReaction: on(clearReaction),
    sizesFor: on(sizesFor),
    targeted: on(targeted),
    monsterRoll: on(monsterRoll),
    saveCustom: on(saveCustom),
    encounterOf,
    advantageFor: on(advantageFor),
  }
}
