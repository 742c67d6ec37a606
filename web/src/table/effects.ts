// Attacks and spells on their way to whoever draws or sounds them. They are moments, not state.
import type { MapEffect } from '../../../protocol/index.ts'

type Listener = (effect: MapEffect) => void

const listeners = new Set<Listener>()

export function onEffect(listener: Listener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export function publishEffect(effect: MapEffect): void {
  for (const listener of listeners) listener(effect)
}
