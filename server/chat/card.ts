// What a seat shares into the log: an item, a spell, a feature or an entry of the book. The page only names
// it; the card is made of what the server holds, so that it always matches the sheet it came from.
import type { Pack, PackList, Sheet } from '../../engine/types.ts'
import { type Answer, type Card, refuse } from '../../protocol/index.ts'
import { isRecord, list, number, record, text, type Untrusted } from '../input/read.ts'

/** Columns that say how a row is kept rather than what it is. */
const PLUMBING: ReadonlySet<string> = new Set([
  'name',
  'state',
  'prepared',
  'active',
  'quantity',
  'ref',
  'index',
  'art',
  'image',
  'description',
  'higher',
])
const MAX_FACTS = 12
const MAX_PROSE = 2000

type CardText = Pick<Card, 'title' | 'facts' | 'prose'>

/** What a pack's file says of a list's cards; the compiled pack doesn't keep it. */
export interface CardLayout {
  cardSkip: string[]
  detail: string[]
  /** Of the columns that name a default. The compiled ones all have one: a menu's first choice, say. */
  defaults: Map<string, unknown>
}

export const PLAIN_LAYOUT: CardLayout = {
  cardSkip: [],
  detail: ['description'],
  defaults: new Map(),
}

export function buildShare(
  pack: Pack,
  sheet: Sheet | null,
  ref: Untrusted,
  layoutOf: (listKey: string) => CardLayout,
): Answer<{ card: Card }> {
  if (ref.kind === 'feature') return featureCard(sheet, ref)
  if (ref.kind !== 'row' && ref.kind !== 'catalog') return refuse('Share what?')
  const from = pack.lists.find(({ key }) => key === ref.list)
  if (!from) return refuse('That list isn’t in this game.')
  const index = number(ref.index)
  const shared =
    ref.kind === 'row'
      ? sheet?.lists.find(({ key }) => key === from.key)?.rows.find((row) => row.index === index)
          ?.values
      : pack.catalogs[from.catalog ?? '']?.find(({ name }) => name && name === ref.name)
  if (!shared) {
    return refuse(
      ref.kind === 'row' ? 'That isn’t on your sheet any more.' : 'That isn’t in the book.',
    )
  }
  return {
    ok: true,
    card: {
      kind: ref.kind,
      list: from.key,
      listName: from.name.slice(0, 60),
      index: ref.kind === 'row' ? index : null,
      name: ref.kind === 'catalog' ? text(shared.name, 120) : null,
      ...cardOf(from, shared, layoutOf(from.key)),
    },
  }
}

function featureCard(sheet: Sheet | null, ref: Untrusted): Answer<{ card: Card }> {
  const set = sheet?.features.find(({ key }) => key === ref.set)
  const feature = set?.items.find(({ key }) => key === ref.key)
  if (!set || !feature) return refuse('You don’t have that feature.')
  const facts = [
    { name: 'Level', value: text(feature.level, 20) },
    { name: 'Takes', value: text(feature.actionType, 60) },
    { name: 'From', value: text(feature.group, 80) },
  ].filter(({ value }) => value !== '')
  return {
    ok: true,
    card: {
      kind: 'feature',
      set: set.key,
      key: feature.key,
      listName: (set.name || 'Features').slice(0, 60),
      title: feature.name.slice(0, 120),
      facts,
      prose: withinBudget([{ name: '', text: feature.description }]),
    },
  }
}

const saysNothing = (value: unknown) =>
  value === undefined ||
  value === null ||
  value === '' ||
  value === '—' ||
  value === 0 ||
  value === false

/** The same choice of columns that the sheet's own item card makes. */
export function cardOf(
  from: Pick<PackList, 'columns'>,
  values: Record<string, unknown>,
  { cardSkip, detail, defaults }: CardLayout,
): CardText {
  const isDefault = (key: string) => defaults.has(key) && defaults.get(key) === values[key]
  const facts = from.columns
    .filter(({ key }) => !PLUMBING.has(key) && !cardSkip.includes(key))
    .filter(({ key }) => !saysNothing(values[key]) && !isDefault(key))
    .slice(0, MAX_FACTS)
    .map(({ key, name }) => ({
      name: name.slice(0, 60),
      value: values[key] === true ? 'Yes' : text(values[key], 200),
    }))
  const prose = detail.map((key) => ({
    name: (from.columns.find((column) => column.key === key)?.name ?? '').slice(0, 60),
    text: text(values[key]),
  }))
  return { title: text(values.name, 120) || 'Item', facts, prose: withinBudget(prose) }
}

/** Paragraphs share one length; the one that is cut short says so, and those after it are left out. */
function withinBudget(paragraphs: Card['prose']): Card['prose'] {
  let left = MAX_PROSE
  return paragraphs
    .filter((paragraph) => paragraph.text !== '')
    .flatMap((paragraph) => {
      if (left <= 0) return []
      const whole = paragraph.text.length <= left
      const shown = whole ? paragraph.text : `${paragraph.text.slice(0, left)}…`
      left -= paragraph.text.length
      return [{ name: paragraph.name, text: shown }]
    })
}

/** Reads what a pack's file says of its cards, by list. */
export function cardLayouts(packText: string): Map<string, CardLayout> {
  const raw: unknown = JSON.parse(packText)
  const strings = (value: unknown) => list(value).filter((key) => typeof key === 'string')
  const lists = list(record(raw).lists).filter(isRecord)
  return new Map(
    lists.map(({ key, cardSkip, detail, columns }) => [
      text(key),
      {
        cardSkip: strings(cardSkip),
        detail: Array.isArray(detail) ? strings(detail) : PLAIN_LAYOUT.detail,
        defaults: new Map(
          list(columns)
            .filter(isRecord)
            .filter((column) => column.default !== undefined)
            .map((column) => [text(column.key), column.default]),
        ),
      },
    ]),
  )
}
