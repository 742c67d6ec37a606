const TAKES_FOCUS = 'a[href], button, input, select, textarea, [tabindex="0"]'

const takers = () => [...document.querySelectorAll<HTMLElement>(TAKES_FOCUS)]

/** Whoever works by keyboard goes on beside a button that is about to go, and not at the start of the page. */
export function passFocusOn(button: HTMLElement): void {
  if (!button.matches(':focus-visible')) return
  const around = button.closest('section, [data-layer]') ?? document.body
  const all = takers()
  const at = all.indexOf(button)
  const after = all.slice(at + 1).filter((each) => around.contains(each))
  const before = all.slice(0, at).reverse()
  // Once it is gone, and all that goes with it.
  queueMicrotask(() => {
    // What took its place, such as a question, comes next by itself.
    const last = before.find((each) => each.isConnected)
    const next = takers().find((each) => !last || follows(last, each))
    if (next && !all.includes(next)) return
    for (const each of [...after, ...before]) {
      if (document.activeElement !== document.body) return
      each.focus()
    }
  })
}

const follows = (one: Node, other: Node) =>
  (one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
