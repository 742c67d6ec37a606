// What a seat shares into the log: an item, a spell, a feature or an entry of the book. The page only names
// it; the card is made of what the server holds, so that it always matches the sheet it came from.
import type { Pack, Sheet } from '../../engine/types.ts'
import { isRecord, list, number, record, text, type Untrusted } from '../../ground/input/read.ts'
import {
  type Answer,
  type Card,
  type CardList,
  itemFacts,
  longTexts,
  refuse,
} from '../../protocol/index.ts'

const MAX_FACTS = 12
const MAX_PROSE = 2000

export function buildShare(
  pack: Pack,
  sheet: Sheet | null,
  ref: Untrusted,
  lists: ReadonlyMap<string, CardList>,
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
      ...cardOf(lists.get(from.key) ?? from, shared),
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

export function cardOf(
  from: CardList,
  values: Record<string, unknown>,
): Pick<Card, 'title' | 'facts' | 'prose'> {
  const facts = itemFacts(from, values).slice(0, MAX_FACTS)
  const prose = longTexts(from, values)
  return {
    title: text(values.name, 120) || 'Item',
    facts: facts.map(({ name, value }) => ({
      name: name.slice(0, 60),
      value: value.slice(0, 200),
    })),
    prose: withinBudget(prose.map((each) => ({ ...each, name: each.name.slice(0, 60) }))),
  }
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

/** The lists as a pack's file has them: the compiled ones don't keep what only cards are drawn from. */
export function cardLists(packText: string): Map<string, CardList> {
  const raw: unknown = JSON.parse(packText)
  const texts = (value: unknown) => list(value).filter((each) => typeof each === 'string')
  return new Map(
    list(record(raw).lists)
      .filter(isRecord)
      .map(({ key, columns, cardSkip, detail }) => [
        text(key),
        {
          columns: list(columns)
            .filter(isRecord)
            .map((column) => ({
              key: text(column.key),
              name: text(column.name) || text(column.key),
              default: column.default,
            })),
          cardSkip: texts(cardSkip),
          ...(Array.isArray(detail) && { detail: texts(detail) }),
        },
      ]),
  )
}
