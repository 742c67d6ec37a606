import { type RefObject, useLayoutEffect } from 'react'

/** In pixels from the end: nearer than this, the log follows what arrives. */
const NEAR_THE_END = 80

/** Keeps the end in view while the reader is there, whatever changes its size; who scrolled up stays there. */
export function useFollowedEnd(
  box: RefObject<HTMLElement | null>,
  lines: RefObject<HTMLElement | null>,
): void {
  useLayoutEffect(() => {
    const view = box.current
    const content = lines.current
    if (!view || !content) return
    let follows = true
    // As it was last drawn: of lines that came or went since, none was scrolled away from.
    let height = 0
    const follow = () => {
      height = view.scrollHeight
      if (follows) view.scrollTop = height
    }
    /** Whether the browser keeps in place what is read. Safari doesn't, and it would run away. */
    const keepsPlace = CSS.supports('overflow-anchor', 'none')
    /** Where it has to be kept: the first line that somebody reads further up, and how far down in the view it is. */
    let read: { line: Element; top: number } | undefined
    const topOf = (line: Element) =>
      line.getBoundingClientRect().top - view.getBoundingClientRect().top
    const decide = () => {
      const below = Math.min(height, view.scrollHeight) - view.scrollTop - view.clientHeight
      follows = below < NEAR_THE_END
      // The oldest lines go as others arrive, and the browser would keep the rest where they are.
      view.style.overflowAnchor = follows ? 'none' : ''
      if (keepsPlace) return
      const line = follows ? undefined : [...content.children].find((each) => topOf(each) >= 0)
      read = line && { line, top: topOf(line) }
    }
    decide()
    const moves = new MutationObserver(() => {
      if (read?.line.isConnected) view.scrollTop += topOf(read.line) - read.top
    })
    if (!keepsPlace) moves.observe(content, { childList: true })
    // Tells of the first size too.
    const sizes = new ResizeObserver(follow)
    sizes.observe(view)
    sizes.observe(content)
    view.addEventListener('scroll', decide, { passive: true })
    return () => {
      sizes.disconnect()
      moves.disconnect()
      view.removeEventListener('scroll', decide)
    }
  }, [box, lines])
}
