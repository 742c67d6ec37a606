// What this page alone has, so that loading it anew would lose it: typed words that went nowhere yet, a character in
// the making, a file on its way.

type Box = HTMLInputElement | HTMLTextAreaElement

/** Keeps no box that has left the page. */
const typedIn = new WeakSet<Box>()
const others = new Set<() => boolean>()

const isBox = (target: unknown): target is Box =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement

// Only typing says what kind of input it is; a ticked box doesn't.
document.addEventListener('input', (event) => {
  if (event instanceof InputEvent && isBox(event.target)) typedIn.add(event.target)
})

/** Names something else that the page may have. */
export const alsoUnsent = (check: () => boolean) => void others.add(check)

/** In a part of the page with `data-kept`, words are on their way soon after they are typed. A search loses nothing. */
const isHalfTyped = (box: Box) =>
  box.value !== '' && (box === document.activeElement || !box.closest('[data-kept], search'))

export function hasUnsent(): boolean {
  const boxes = document.querySelectorAll<Box>('input, textarea')
  const isTyped = [...boxes].some((box) => typedIn.has(box) && isHalfTyped(box))
  return isTyped || [...others].some((check) => check())
}
