const TAKES_FOCUS = 'a[href], button, input, select, textarea, [tabindex="0"]'

/** Whoever works by keyboard goes on beside a button or a form that is about to go, and not at the start of the page. */
export function passFocusOn(gone: HTMLElement): void {
  const at = document.activeElement
  if (!at?.matches(':focus-visible') || !gone.contains(at)) return
  const around = gone.closest('section, [data-layer]') ?? document.body
  const takers = () => [...around.querySelectorAll<HTMLElement>(TAKES_FOCUS)]
  const all = takers()
  const before = all.slice(
    0,
    all.findIndex((each) => gone.contains(each)),
  )
  const after = all.slice(before.length + 1)
  // Once it is gone, and all that goes with it.
  queueMicrotask(() => {
    const left = takers()
    const next = left[left.findLastIndex((each) => before.includes(each)) + 1]
    // What took its place comes next by itself. With the focus, it would be pressed by whoever types on or presses
    // Enter twice, and take back what they have just sent.
    if (next && !all.includes(next)) return
    before.reverse()
    // What opened a form stands before it.
    for (const each of gone.matches('form') ? before : [...after, ...before]) {
      if (document.activeElement !== document.body) return
      each.focus()
    }
  })
}
