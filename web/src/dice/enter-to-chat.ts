// Enter brings the cursor to the chat from anywhere, unless something else could want it.
const TAKES_TEXT = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
/** The log is in the tab order only to be scrolled. */
const WANTS_ENTER = `button, a, [role="button"], summary, [tabindex]:not([tabindex="-1"], [role="log"]), ${TAKES_TEXT}`
const WANTS_CLICK = `button, a, [role="button"], label, ${TAKES_TEXT}`

export function isEnterForChat(event: KeyboardEvent): boolean {
  const { key, target, ctrlKey, altKey, shiftKey, metaKey, defaultPrevented } = event
  if (key !== 'Enter' || ctrlKey || altKey || shiftKey || metaKey || defaultPrevented) return false
  // Some boxes give the focus up with it.
  if (target instanceof Element && target.closest(WANTS_ENTER)) return false
  if (document.querySelector('[data-layer]:not([hidden] *)')) return false
  const pointed = [...document.querySelectorAll(':hover')].at(-1)
  return !pointed?.closest(WANTS_CLICK)
}
