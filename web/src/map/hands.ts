import { useLayoutEffect, useRef, useState } from 'react'
import type { Desk } from './gestures.ts'
import { createKeys, type Keys } from './keys.ts'
import { createPointer, type Pointer } from './pointer.ts'

/** Everything that the map's pieces are moved with. It never changes, so it redraws none of them. */
export interface Hands {
  desk: () => Desk
  pointer: Pointer
  keys: Keys
}

export function useHands(desk: Desk): Hands {
  const latest = useRef(desk)
  useLayoutEffect(() => {
    latest.current = desk
  })
  const [hands] = useState<Hands>(() => {
    const now = () => latest.current
    return { desk: now, pointer: createPointer(now), keys: createKeys(now) }
  })
  return hands
}
