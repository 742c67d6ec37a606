import { make } from '../../ground/browser/elements.ts'

interface Row {
  id: string
  name: string
  /** What there is to know; what is missing is left out. */
  facts: (string | false | null)[]
  /** What stands on the right. */
  end: string
  /** Of rows that can be picked. */
  picked?: boolean
  click: () => void
}

export function gameRow({ id, name, facts, end, picked, click }: Row): HTMLLIElement {
  const button = make(
    'button',
    {
      type: 'button',
      'data-id': id,
      'aria-pressed': picked === undefined ? null : `${picked}`,
      click,
    },
    make('b', { title: name }, name),
    make('small', {}, facts.filter(Boolean).join(' · ')),
    make('span', {}, end),
  )
  return make('li', {}, button)
}

export const tableOf = (gm: string | null): string | null => gm && `${gm}'s table`
