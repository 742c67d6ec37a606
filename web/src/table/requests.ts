// Every request a page makes of its table: its name here, the event it sends and how its arguments become the
// payload. All of them resolve, with the answer or with a sentence.

import type { Character } from '../../../engine/types.ts'
import type {
  EffectRequest,
  EventName,
  LootRequest,
  ModerateRequest,
  NewStair,
  NewToken,
  NewWall,
  PayloadOf,
  RequestName,
  RoomChanges,
  ShareRef,
  WallMove,
} from '../../../protocol/index.ts'

/** Builds the payload of one event from an operation's own arguments. */
function request<E extends RequestName, Args extends unknown[]>(
  event: E,
  payload: (...args: Args) => PayloadOf<E>,
) {
  return { event, payload }
}

export const REQUESTS = {
  updateRoom: request('room:update', (changes: RoomChanges) => changes),
  setColor: request('seat:color', (color: string) => ({ color })),
  moderate: request('gm:moderate', (asked: ModerateRequest) => asked),
  coGM: request('gm:cogm', (seatId: string, on: boolean) => ({ seatId, on })),
  deleteTable: request('gm:table:delete', (confirm: string) => ({ confirm })),
  giveSeat: request('gm:seat:give', (seatId: string, to: string) => ({ seatId, to })),
  moderationList: request('gm:moderation:list', () => ({})),
  rulesFrom: request('games:rules', (from: number) => ({ from })),
  report: request('report', (report: PayloadOf<'report'>) => report),
  shareCard: request('chat:share', (ref: ShareRef) => ({ ref })),
  setLabel: request('gm:labels:set', (key: string, name: string) => ({ key, name })),
  saveCharacter: request(
    'character:save',
    (character: Character | null, { fresh = false }: { fresh?: boolean } = {}) => ({
      character,
      fresh,
    }),
  ),
  finishRest: request('character:finishRest', () => ({})),
  rollAbilityScores: request('builder:roll', () => ({})),
  endTurn: request('encounter:endTurn', (combatantId: string) => ({ combatantId })),
  addEffect: request(
    'encounter:effect:add',
    (effect: EffectRequest & { targetId: string }) => effect,
  ),
  addEffectToSelf: request('encounter:effect:self', (effect: EffectRequest) => effect),
  removeEffect: request('encounter:effect:remove', (targetId: string, effectId: string) => ({
    targetId,
    effectId,
  })),
  useReaction: request('encounter:reaction', (note?: string) => (note ? { note } : {})),
  clearReaction: request('encounter:reaction:clear', (combatantId?: string) =>
    combatantId ? { combatantId } : {},
  ),
  potAdd: request('party:add', (item: LootRequest) => item),
  potTake: request('party:take', (id: string, list?: string) => (list ? { id, list } : { id })),
  potDrop: request('party:drop', (id: string) => ({ id })),
  potDivide: request('party:divide', (seatIds: string[]) => ({ seatIds })),
  potGive: request('party:give', (seatId: string, what: LootRequest) => ({ ...what, seatId })),
  setShop: request('shop:set', (shop: PayloadOf<'shop:set'>) => shop),
  buy: request('shop:buy', (id: string) => ({ id })),
  awardXp: request('xp:award', (seatIds: string[], each: number, why: string) => ({
    seatIds,
    each,
    why,
  })),
  encounterXp: request('xp:encounter', () => ({})),

  addToken: request('map:token:add', (token: NewToken) => token),
  moveToken: request('map:token:move', (id: string, x: number, y: number) => ({ id, x, y })),
  removeToken: request('map:token:remove', (id: string) => ({ id })),
  setTokenSize: request('map:token:size', (id: string, size: number) => ({ id, size })),
  setElevation: request('map:token:elevation', (id: string, feet: number) => ({ id, feet })),
  sendToken: request('map:token:send', (tokenId: string, stairId: string) => ({
    tokenId,
    stairId,
  })),
  clearMap: request('map:clear', () => ({})),
  setGrid: request('map:grid:set', (grid: PayloadOf<'map:grid:set'>) => grid),
  addWall: request('map:wall:add', (wall: NewWall) => wall),
  moveWall: request('map:wall:move', (id: string, move: WallMove) => ({ id, ...move })),
  removeWall: request('map:wall:remove', (id: string) => ({ id })),
  setDoor: request('map:door:set', (id: string, open: boolean) => ({ id, open })),
  setLock: request('map:door:lock', (id: string, locked: boolean, pickDC?: number) =>
    pickDC === undefined ? { id, locked } : { id, locked, pickDC },
  ),
  pickLock: request('map:door:pick', (id: string, roll?: string) => (roll ? { id, roll } : { id })),
  setLights: request('map:light:set', (lights: PayloadOf<'map:light:set'>) => lights),
  setFog: request('map:fog:set', (on: boolean) => ({ on })),
  addScene: request('map:scene:add', (label?: string) => (label ? { label } : {})),
  showScene: request('map:scene:show', (id: string) => ({ id })),
  renameScene: request('map:scene:rename', (id: string, label: string) => ({ id, label })),
  removeScene: request('map:scene:remove', (id: string) => ({ id })),
  editScene: request('map:scene:edit', (id: string | null) => ({ id })),
  addStair: request('map:stair:add', (stair: NewStair) => stair),
  removeStair: request('map:stair:remove', (id: string) => ({ id })),
  useStair: request('map:stair:use', (id: string) => ({ id })),
} satisfies Record<string, { event: EventName; payload: (...args: never[]) => unknown }>

export type Requests = typeof REQUESTS
