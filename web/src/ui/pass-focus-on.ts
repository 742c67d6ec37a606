const TAKES_FOCUS = 'a[href], button, input, select, textarea, [tabindex="0"]'

/** Whoever works by keyboard goes on beside a button that is about to go, and not at the start of the page. */
export function passFocusOn(button: HTMLElement): void {
  if (!button.matches(':focus-visible')) return
  const around = button.closest('section, [data-layer]') ?? document.body
  const all = [...document.querySelectorAll<HTMLElement>(TAKES_FOCUS)]
  const at = all.indexOf(button)
  const after = all.slice(at + 1).filter((each) => around.contains(each))
  const beside = [...after, ...all.slice(0, at).reverse()]
  // Once it is gone, and all that goes with it.
  queueMicrotask(() => {
    for (const next of beside) {
      if (document.activeElement !== document.body) return
      next.focus()
    }
  })
}
