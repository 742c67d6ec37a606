import { envelope } from '../sound/voices.ts'

/** In hertz. */
const NOTES = [660, 880]
/** In seconds. */
const STEP = 0.15
const CLOSED_AFTER_MS = 1000

/** Two notes that call a player back to the table. They have a context of their own: who mutes the game still hears them. */
export function playTurnChime(): void {
  try {
    const context = new AudioContext()
    for (const [place, hertz] of NOTES.entries()) {
      const start = context.currentTime + place * STEP
      const note = context.createOscillator()
      note.frequency.value = hertz
      note.connect(envelope({ context, out: context.destination, start }, 0.02, 0.08, 0.28))
      note.start(start)
      note.stop(start + 0.32)
    }
    setTimeout(() => context.close().catch(() => {}), CLOSED_AFTER_MS)
  } catch {
    // A turn comes in silence too.
  }
}
