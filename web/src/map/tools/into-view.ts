/** A drawer that opens is seen at once, also where the other one fills their room. */
export function intoView(drawer: HTMLElement | null): void {
  drawer?.scrollIntoView({ block: 'nearest' })
}
