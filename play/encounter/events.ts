import { isRecord, number, text } from '../../ground/input/read.ts'
import { refuse } from '../../protocol/index.ts'
import { type Connection, RUNS_ENCOUNTER, SEATED_OR_SLOW } from '../connection/connection.ts'
import type { Core } from '../core.ts'

export function registerEncounterEvents(
  connection: Connection,
  core: Pick<Core, 'encounters'>,
): void {
  const { encounters } = core
  const done = { ok: true } as const

  connection.on('gm:bestiary', RUNS_ENCOUNTER, ({ query }, { room }) => ({
    creatures: encounters.search(room, query),
  }))
  connection.on('gm:encounter:add', RUNS_ENCOUNTER, ({ key, count, rollHp }, { room }) =>
    encounters.addCreature(room, text(key), count, rollHp === true),
  )
  connection.on('gm:encounter:addParty', RUNS_ENCOUNTER, (_payload, { room }) =>
    encounters.addParty(room),
  )
  connection.on('gm:encounter:remove', RUNS_ENCOUNTER, ({ id }, { room }) => {
    encounters.remove(room, text(id))
    return done
  })
  connection.on('gm:encounter:clear', RUNS_ENCOUNTER, (_payload, { room }) => {
    encounters.clear(room)
    return done
  })
  connection.on('gm:encounter:hp', RUNS_ENCOUNTER, ({ id, hp }, { room }) => {
    encounters.setHp(room, text(id), hp)
    return done
  })
  connection.on('gm:encounter:initiative', RUNS_ENCOUNTER, (_payload, { room, seat }) =>
    encounters.rollInitiative(room, seat),
  )
  connection.on('gm:encounter:next', RUNS_ENCOUNTER, ({ combatantId }, { room }) => {
    encounters.nextTurn(room, text(combatantId))
    return done
  })
  connection.on('gm:monster:roll', RUNS_ENCOUNTER, (payload, { room, seat }) =>
    encounters.monsterRoll(room, seat, {
      combatantId: text(payload.combatantId),
      action: number(payload.action) ?? -1,
      part: payload.part === 'damage' ? 'damage' : 'attack',
      targetId: typeof payload.targetId === 'string' ? payload.targetId : null,
      mode: typeof payload.mode === 'string' ? payload.mode : null,
    }),
  )
  connection.on('gm:monster:custom', RUNS_ENCOUNTER, ({ creature, creatures }, { room }) => {
    // Pasted into the page, a single creature comes under either name.
    const sent = creatures ?? creature
    const given = Array.isArray(sent) ? sent : [sent]
    for (const each of given) {
      const refused = isRecord(each) && connection.refuseName(each.name, 'That monster name')
      if (refused) return refuse(refused)
    }
    return encounters.saveCustom(room, given)
  })

  connection.on('encounter:endTurn', SEATED_OR_SLOW, ({ combatantId }, { room, seat }) =>
    encounters.endTurn(room, seat, text(combatantId)),
  )
  connection.on('encounter:effect:add', SEATED_OR_SLOW, (payload, { room, seat }) =>
    encounters.addEffect(room, seat, payload),
  )
  connection.on('encounter:effect:self', SEATED_OR_SLOW, (payload, { room, seat }) =>
    encounters.addEffectToSelf(room, seat, payload),
  )
  connection.on('encounter:effect:remove', SEATED_OR_SLOW, (payload, { room, seat }) =>
    encounters.removeEffect(room, seat, {
      targetId: text(payload.targetId),
      effectId: text(payload.effectId),
    }),
  )
  connection.on('encounter:reaction', SEATED_OR_SLOW, ({ note }, { room, seat }) =>
    encounters.useReaction(room, seat, { note }),
  )
  connection.on('encounter:reaction:clear', SEATED_OR_SLOW, ({ combatantId }, { room, seat }) =>
    encounters.clearReaction(room, seat, { combatantId }),
  )
}
