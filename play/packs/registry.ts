// The game systems this server has loaded. A file that breaks while people play with it keeps its last good
// version, and one broken file never stops the others.
import { mkdirSync, readFileSync } from 'node:fs'
import { basename, dirname, join, sep } from 'node:path'
import { formatProblems, loadPackDirectory, loadPackFile, PACK_ENDING } from '../../engine/index.ts'
import type { Pack, PartialProblem, PublicSheet, Sheet } from '../../engine/types.ts'
import { inAMoment } from '../../ground/files/held.ts'
import { isRecord, list, record } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { bestiaryPath, clashWithBuiltIn } from '../../ground/packs/pack-files.ts'
import { type Watch, watchPacks } from '../../ground/packs/watcher.ts'
import type { SeatSheet } from '../../protocol/index.ts'
import { healthBand, healthScale } from '../combat/health.ts'
import { compileCombat } from '../combat/rules.ts'
import type { CombatRules } from '../combat/types.ts'
import type { Core } from '../core.ts'
import { readCreature } from '../encounter/creature.ts'
import type { Creature } from '../tables/creature.ts'

export interface PackFailure {
  file: string
  where: string
  problems: PartialProblem[]
  /** The id whose last good version is still in use. */
  keptLastGood?: string
}

export interface PackState {
  packs: Pack[]
  failures: PackFailure[]
}

export interface Reloaded extends PackState {
  changed: string[]
  added: string[]
}

export interface PackRegistry {
  state(): PackState
  reloadPacks(): Reloaded
  packFor: Core['packFor']
  bestiaryFor: Core['bestiaryFor']
  rulesFor: Core['rulesFor']
  publicSheet: Core['publicSheet']
  /** The file's text as it stood when the pack last loaded; pages draw sheets from it. */
  textOf(pack: Pack): string
  watch(onReload: (reloaded: Reloaded) => void): Watch
}

interface Folders {
  builtIn: string
  yours: string
}

interface Bestiary {
  /** Null where there is no file that can be read. */
  text: string | null
  creatures: Creature[]
}

export function makePacks(folders: Folders, idsInUse: () => Set<string>): PackRegistry {
  let state: PackState = { packs: [], failures: [] }
  let bestiaries = new Map<string, Bestiary>()
  let rules = new Map<string, CombatRules | null>()
  // Keyed by the pack itself, so that a kept last good version keeps the text it was loaded from.
  const texts = new WeakMap<Pack, string>()

  /** Every save reloads all files, beside tables that are played at: what a file still says is not read again. */
  function load(path: string): Pack {
    const text = inAMoment(() => readFileSync(path, 'utf8'))
    const before = state.packs.find(({ sourcePath }) => sourcePath === path)
    if (before && texts.get(before) === text) return before
    const pack = loadPackFile(path, text)
    texts.set(pack, text)
    return pack
  }

  function reloadPacks(): Reloaded {
    const before = new Map(state.packs.map((pack) => [pack.id, pack]))
    const fresh = loadAllPacks(folders, load, before)
    const freshIds = new Set(fresh.packs.map((pack) => pack.id))
    const kept = keepLastGood(before, freshIds, fresh.failures, idsInUse())
    const changed = fresh.packs.filter((pack) => {
      const old = before.get(pack.id)
      if (old === undefined || old === pack) return false
      return JSON.stringify(old) !== JSON.stringify(pack)
    })
    const added = fresh.packs.filter((pack) => !before.has(pack.id))
    state = { packs: [...fresh.packs, ...kept], failures: fresh.failures }
    bestiaries = new Map(
      state.packs.map((pack) => {
        const folder = pack.sourcePath ? dirname(pack.sourcePath) : folders.builtIn
        return [pack.id, readBestiary(bestiaryPath(folder, pack.id), bestiaries.get(pack.id))]
      }),
    )
    rules = new Map(state.packs.map((pack) => [pack.id, compileCombat(pack)]))
    for (const failure of state.failures) logFailure(failure)
    return { ...state, changed: changed.map(idOf), added: added.map(idOf) }
  }

  const rulesFor = (pack: Pack | null) => (pack && rules.get(pack.id)) ?? null

  return {
    state: () => state,
    reloadPacks,
    rulesFor,
    packFor: (id) => state.packs.find((pack) => pack.id === id) ?? null,
    bestiaryFor: (pack) => (pack && bestiaries.get(pack.id)?.creatures) ?? [],
    publicSheet: (sheet, pack) => publicSheet(sheet, rulesFor(pack), pack.id),
    textOf: (pack) => texts.get(pack) ?? '',
    watch(onReload) {
      const watched = [folders.yours, ...(isSealed(folders.builtIn) ? [] : [folders.builtIn])]
      const watches = watched.map((folder) =>
        watchPacks(folder, (files) => {
          const reloaded = reloadPacks()
          console.log(reloadLine(files, reloaded))
          onReload(reloaded)
        }),
      )
      return {
        stop() {
          for (const each of watches) each.stop()
        },
      }
    },
  }
}

const idOf = (pack: Pack) => pack.id

/** Both folders as one list: what comes with the program first, and its ids are its own. */
function loadAllPacks(
  folders: Folders,
  load: (path: string) => Pack,
  before: Map<string, Pack>,
): PackState {
  const builtIn = loadPackDirectory(folders.builtIn, load)
  const yours = loadPackDirectory(folders.yours, load)
  const packs = [...builtIn.packs]
  for (const pack of packs) pack.source = 'built-in'
  const failures = [
    ...builtIn.failures.map((failure) => located(failure, folders.builtIn)),
    ...yours.failures.map((failure) => located(failure, folders.yours)),
  ]
  const broken = new Set(failures.map(({ where }) => where))
  const taken = new Set(packs.map(idOf))
  for (const pack of yours.packs) {
    // It is a copy beside the file that broke, whose last good version goes on.
    if (broken.has(before.get(pack.id)?.sourcePath ?? '')) continue
    if (taken.has(pack.id)) {
      failures.push(idClash(pack))
      continue
    }
    taken.add(pack.id)
    pack.source = 'yours'
    packs.push(pack)
  }
  return { packs, failures }
}

function located(
  failure: { file: string; problems: PartialProblem[] },
  folder: string,
): PackFailure {
  return { ...failure, where: join(folder, failure.file) }
}

function idClash(pack: Pack): PackFailure {
  const where = pack.sourcePath ?? pack.filename
  return { file: basename(where), where, problems: [clashWithBuiltIn(pack.id)] }
}

/** A pack stays while its file is broken, and while a table plays with it though its file is gone. */
function keepLastGood(
  before: Map<string, Pack>,
  freshIds: Set<string>,
  failures: PackFailure[],
  inUse: Set<string>,
): Pack[] {
  return [...before.values()].filter((pack) => {
    if (freshIds.has(pack.id)) return false
    const failure = failures.find(({ where }) => where === pack.sourcePath)
    if (failure) failure.keptLastGood = pack.id
    return failure !== undefined || inUse.has(pack.id)
  })
}

function readBestiary(path: string, before: Bestiary | undefined): Bestiary {
  const file = basename(path)
  try {
    // Older editors on Windows write a mark before the first sign.
    const text = inAMoment(() => readFileSync(path, 'utf8')).replace(/^\uFEFF/, '')
    if (before?.text === text) return before
    const written = list(record(JSON.parse(text)).creatures)
    const creatures = written.flatMap((creature) => readCreature(creature) ?? [])
    const nameless = written.length - creatures.length
    if (nameless > 0) console.error(`  ${file}: left out ${nameless} without a key or a name.`)
    return { text, creatures }
  } catch (fault) {
    const missing = isRecord(fault) && fault.code === 'ENOENT'
    if (!missing) console.error(`  Could not read ${file}: ${reasonOf(fault)}`)
    return { text: null, creatures: [] }
  }
}

/**
 * A sheet as seats may have it: without what formulas read, and with words for how hurt it is. Under its key the
 * scale of those words is remembered; null for rules that nobody plays by yet.
 */
export function publicSheet(
  sheet: Sheet | PublicSheet,
  rules: CombatRules | null,
  scaleKey: string | null,
): SeatSheet {
  const shown: SeatSheet = { ...sheet }
  Reflect.deleteProperty(shown, 'scope')
  const vitality = sheet.resources.find(({ display, max }) => display === 'vitality' && max > 0)
  if (rules && vitality) {
    shown.health = healthBand(rules, vitality.value, vitality.max)
    shown.healthScale = healthScale(rules, vitality.max, scaleKey)
  }
  return shown
}

function logFailure({ file, problems, keptLastGood }: PackFailure): void {
  const what = keptLastGood
    ? `${file} has problems — still using the last version that loaded:`
    : `Skipping ${file} — it has problems:`
  console.error(`\n  ${what}\n${formatProblems(problems)}`)
}

function reloadLine(files: string[], { added, changed }: Reloaded): string {
  const news = [
    added.length > 0 ? `new: ${added.join(', ')}` : '',
    changed.length > 0 ? `updated: ${changed.join(', ')}` : '',
  ].filter(Boolean)
  const tail = news.length > 0 ? ` — ${news.join('; ')}` : ''
  return `  Rulesets: reloaded after a save (${files.join(', ') || 'the folder'})${tail}`
}

/** The desktop app's sealed archive can't change, and can't be watched. */
function isSealed(folder: string): boolean {
  return folder.split(sep).some((part) => part.endsWith('.asar'))
}

/** Where people keep game systems of their own. Nothing that the program ships writes there. */
export function makeUserFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true })
  } catch (fault) {
    console.error(`  Could not make ${folder}: ${reasonOf(fault)}`)
  }
}

/** Tells the GM of each table it touches, alone, what became of its game system. */
export function tellGMsAboutPacks(
  core: Pick<Core, 'io' | 'rooms' | 'packFor'>,
  state: Reloaded,
): void {
  for (const room of core.rooms.values()) {
    const gm = [...room.seats.values()].find((seat) => seat.isGM && seat.socketId)
    if (!gm?.socketId || room.systemId === null) continue
    const notices = state.failures
      .filter((failure) => failure.keptLastGood === room.systemId)
      .map(brokenNotice)
    if (state.changed.includes(room.systemId)) {
      const name = core.packFor(room.systemId)?.name ?? room.systemId
      notices.unshift(
        `The rules for ${name} were updated. Characters recalculate as they are next opened; refresh to see the new sheet everywhere.`,
      )
    }
    for (const text of notices) {
      core.io.to(gm.socketId).emit('event', { type: 'system', text, at: Date.now() })
    }
  }
}

function brokenNotice(failure: PackFailure): string {
  return `${failure.file} was saved with ${problemsOf(failure)}. This table is still using the last version that worked.`
}

/** What keeps a game system from loading. */
export function whyUnloaded({ failures }: PackState, id: string): string {
  const name = id + PACK_ENDING
  const failure =
    failures.find((each) => idIn(each) === id) ?? failures.find(({ file }) => file === name)
  if (!failure) return `There is no ${name} among this server’s game systems.`
  return `${failure.file} has ${problemsOf(failure)}.`
}

const ids = new WeakMap<PackFailure, string>()

/** What a file calls its game, also where a stray comma keeps it from being read. Every view of a GM asks for it. */
function idIn(failure: PackFailure): string {
  const known = ids.get(failure)
  if (known !== undefined) return known
  let id = ''
  try {
    id = /"id"\s*:\s*"([^"]+)"/.exec(readFileSync(failure.where, 'utf8'))?.[1] ?? ''
  } catch {
    // Its name has to do.
  }
  ids.set(failure, id)
  return id
}

function problemsOf({ problems }: PackFailure): string {
  // A warning keeps nothing from loading, wherever it stands.
  const first = problems.find(({ severity }) => severity !== 'warning')
  const where = first?.line ? ` (line ${first.line}, column ${first.column})` : ''
  const count = `${problems.length} problem${problems.length === 1 ? '' : 's'}`
  return `${count}${where}: ${first?.message ?? 'it did not load'}`
}
