const TAKES_FOCUS = 'a[href], button, input, select, textarea, [tabindex="0"]'

/** Whoever works by keyboard goes on beside a button that is about to go, and not at the start of the page. */
export function passFocusOn(button: HTMLElement): void {
  if (!button.matches(':focus-visible')) return
  const around = button.closest('section, [data-layer]') ?? document.body
  const takers = () => [...around.querySelectorAll<HTMLElement>(TAKES_FOCUS)]
  const all = takers()
  const before = all.slice(0, all.indexOf(button))
  const after = all.slice(before.length + 1)
  // Once it is gone, and all that goes with it.
  queueMicrotask(() => {
    const left = takers()
    const next = left[left.findLastIndex((each) => before.includes(each)) + 1]
    // What took its place, such as a question, comes next by itself.
    if (next && !all.includes(next)) return
    for (const each of [...after, ...before.reverse()]) {
      if (document.activeElement !== document.body) return
      each.focus()
    }
  })
}
