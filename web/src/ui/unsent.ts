// What this page alone has, so that loading it anew would lose it: typed words that went nowhere yet, a character in
// the making, a file on its way.

type Box = HTMLInputElement | HTMLTextAreaElement

const typedIn = new Set<Box>()
const others = new Set<() => boolean>()

const isBox = (target: unknown): target is Box =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement

// Only typing says what kind of input it is; a ticked box doesn't.
document.addEventListener('input', (event) => {
  if (event instanceof InputEvent && isBox(event.target)) typedIn.add(event.target)
})

/** Names something else that the page may have. */
export const alsoUnsent = (check: () => boolean) => void others.add(check)

/** In a part of the page with `data-kept`, words are on their way soon after they are typed. */
const isHalfTyped = (box: Box) =>
  box.value !== '' && (box === document.activeElement || !box.closest('[data-kept]'))

export function hasUnsent(): boolean {
  for (const box of typedIn) if (!box.isConnected) typedIn.delete(box)
  return [...typedIn].some(isHalfTyped) || [...others].some((check) => check())
}
