// What a press sets in motion. Whoever sends something says here until when it is on its way, so that a button can
// wait for it without knowing what its press sent.

let pressed: Promise<unknown>[] | null = null

/** Whether somebody is pressing something at this very moment. */
export const isPress = (): boolean => pressed !== null

export function onItsWay(until: Promise<unknown>): void {
  pressed?.push(until)
}

/** Does what a press is for. `end` comes once all that it sent is dealt with; null when it sent nothing. */
export function press<T>(act: () => T): { done: T; end: Promise<unknown> | null } {
  const around = pressed
  const own: Promise<unknown>[] = []
  pressed = own
  try {
    const done = act()
    if (done instanceof Promise) own.push(done)
    return { done, end: own.length > 0 ? Promise.allSettled(own) : null }
  } finally {
    pressed = around
    around?.push(...own)
  }
}
