// Elements are made from text and other elements only, never from markup: most of what these pages show was typed
// by somebody.
import { keepFocus } from './keep-focus.ts'

type Listener = (event: Event) => void
type Value = string | number | boolean | null | undefined | Listener
export type Child = Node | string | number | null | undefined | false

/**
 * `make('button', { class: 'button', click: save }, 'Save')`: a function listens to the event of its name, everything
 * else is an attribute. True leaves it empty; false, null and undefined leave it out, as they do a child.
 */
export function make<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  attributes: Record<string, Value> = {},
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag)
  for (const [name, value] of Object.entries(attributes)) {
    if (typeof value === 'function') element.addEventListener(name, value)
    else if (value === true) element.setAttribute(name, '')
    else if (value !== false && value != null) element.setAttribute(name, String(value))
  }
  fill(element, ...children)
  return element
}

/** Puts the children in the place of whatever an element held. Whoever was there with the keyboard still is. */
export function fill(element: Element, ...children: Child[]): void {
  const nodes = children.flatMap((child) => {
    if (child === null || child === undefined || child === false) return []
    return typeof child === 'number' ? String(child) : child
  })
  keepFocus(element, () => element.replaceChildren(...nodes))
}

/** An element that the page was written with. */
export function part<Kind extends HTMLElement>(id: string, kind: new () => Kind): Kind {
  const found = document.getElementById(id)
  if (found instanceof kind) return found
  throw new Error(`This page has no ${kind.name} called "${id}".`)
}
