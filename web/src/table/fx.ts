// Attacks and spells on their way to whoever draws or sounds them. They are moments, not state.
import type { Fx } from '../../../protocol/index.ts'

type Listener = (effect: Fx) => void

const listeners = new Set<Listener>()

export function onFx(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function publishFx(effect: Fx): void {
  for (const listener of listeners) listener(effect)
}
