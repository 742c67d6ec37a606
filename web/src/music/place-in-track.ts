/** Where a track is that began so many seconds ago; null once it is over. How long it is may not be known yet. */
export function placeInTrack(elapsed: number, duration: number, loop: boolean): number | null {
  const place = Math.max(0, elapsed)
  if (!Number.isFinite(duration) || place < duration) return place
  return loop && duration > 0 ? place % duration : null
}
