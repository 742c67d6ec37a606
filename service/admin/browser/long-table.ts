// A table as long as the service is large. Only the rows near the window exist; what stands for the others is as high
// as they were, and holds their names, each about where its row will be, so that the browser's own search finds them.
// So ten thousand accounts cost as little as two hundred.
import { make } from '../../../ground/browser/elements.ts'
import { keepFocus } from '../../../ground/browser/keep-focus.ts'

/** Rows that come and go together. */
const BLOCK = 50
/** Of a row that was never drawn, in pixels: most have one line. */
const ROW_HEIGHT = 41

type RowOf<Item> = (item: Item) => HTMLTableRowElement

/** Answers what draws the rows of a list in the place of all that were there. */
export function longTable<Item>(
  table: HTMLTableElement,
  nameOf: (item: Item) => string,
): (items: readonly Item[], rowOf: RowOf<Item>) => void {
  let items: readonly Item[] = []
  let rowOf: RowOf<Item>
  const bodies: Element[] = []
  const drawn = new Set<Element>()

  function itemsOf(body: Element): readonly Item[] {
    const start = bodies.indexOf(body) * BLOCK
    return items.slice(start, start + BLOCK)
  }

  const namesOf = (body: Element) => itemsOf(body).map(nameOf).join('\n')

  function draw(body: Element): void {
    body.replaceChildren(...itemsOf(body).map(rowOf))
    drawn.add(body)
  }

  function standIn(body: Element, height: number): void {
    const cell = make('td', { colspan: table.tHead?.rows[0]?.cells.length }, namesOf(body))
    cell.style.height = `${height}px`
    cell.style.lineHeight = `${height / itemsOf(body).length}px`
    body.replaceChildren(make('tr', { class: 'gap' }, cell))
    drawn.delete(body)
  }

  const nearby = new IntersectionObserver(
    (changes) => {
      for (const { target, isIntersecting, boundingClientRect } of changes) {
        if (isIntersecting === drawn.has(target)) continue
        if (isIntersecting) draw(target)
        else if (!target.matches(':focus-within')) standIn(target, boundingClientRect.height)
      }
    },
    { rootMargin: '100% 0px' },
  )

  function takeRoom(): void {
    for (const body of bodies.splice(Math.ceil(items.length / BLOCK))) {
      nearby.unobserve(body)
      drawn.delete(body)
      body.remove()
    }
    while (bodies.length * BLOCK < items.length) {
      const body = make('tbody')
      const rows = Math.min(BLOCK, items.length - bodies.length * BLOCK)
      bodies.push(body)
      // The first rows are there before anybody could miss them.
      if (bodies.length === 1) draw(body)
      else standIn(body, rows * ROW_HEIGHT)
      table.append(body)
      nearby.observe(body)
    }
  }

  return (...now) => {
    ;[items, rowOf] = now
    keepFocus(table, () => {
      for (const body of bodies) {
        const cell = body.querySelector('.gap td')
        if (cell) cell.textContent = namesOf(body)
        else draw(body)
      }
      takeRoom()
    })
  }
}
