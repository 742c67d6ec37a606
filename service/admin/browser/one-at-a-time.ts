/**
 * One run is under way at a time, and at most one more waits. Whoever asks gets a run that begins after they asked, so
 * that it knows what they have just changed.
 */
export function oneAtATime<Outcome>(run: () => Promise<Outcome>): () => Promise<Outcome> {
  let underWay: Promise<Outcome> | null = null
  let waiting: Promise<Outcome> | null = null
  function start(): Promise<Outcome> {
    waiting = null
    underWay = run().finally(() => {
      underWay = null
    })
    return underWay
  }
  return () => {
    if (waiting) return waiting
    if (!underWay) return start()
    waiting = underWay.then(start, start)
    return waiting
  }
}
