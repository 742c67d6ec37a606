/** Puts something off until all that has arrived by now is done. */
export type Later = (act: () => void) => void

/**
 * Makes a push that is sent once for all that was changed meanwhile: a page that sends a thousand changes at once
 * costs everybody one view of them.
 */
export function onceATick<T>(push: (about: T) => void, later: Later): (about: T) => void {
  const waiting = new Set<T>()
  return (about) => {
    if (waiting.has(about)) return
    waiting.add(about)
    later(() => {
      waiting.delete(about)
      try {
        push(about)
      } catch (fault) {
        // Nobody is left above who could catch it, and the other tables go on.
        console.error('  A push failed:', fault)
      }
    })
  }
}
