import { type KeyboardEvent, type ReactNode, useRef } from 'react'
import './Tabs.css'

/** Where each key leads, from the tab in this place of so many. */
const KEYS: Partial<Record<string, (at: number, count: number) => number>> = {
  ArrowLeft: (at, count) => (at - 1 + count) % count,
  ArrowRight: (at, count) => (at + 1) % count,
  Home: () => 0,
  End: (_, count) => count - 1,
}

/** One of several views, chosen by mouse or by the arrow keys; `panel` is the id of what they turn over. */
export function Tabs<Key extends string>({
  label,
  tabs,
  selected,
  panel,
  onSelect,
}: {
  label: string
  tabs: readonly { key: Key; name: ReactNode }[]
  selected: Key
  panel: string
  onSelect: (key: Key) => void
}) {
  const list = useRef<HTMLDivElement>(null)
  function step(event: KeyboardEvent) {
    const at = tabs.findIndex(({ key }) => key === selected)
    const next = KEYS[event.key]?.(at, tabs.length)
    const tab = next !== undefined && tabs[next]
    if (!tab) return
    event.preventDefault()
    onSelect(tab.key)
    list.current?.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus()
  }
  return (
    <div ref={list} className="tabs" role="tablist" aria-label={label} onKeyDown={step}>
      {tabs.map(({ key, name }) => (
        <button
          key={key}
          type="button"
          role="tab"
          aria-selected={key === selected}
          aria-controls={panel}
          tabIndex={key === selected ? 0 : -1}
          onClick={() => onSelect(key)}
        >
          {name}
        </button>
      ))}
    </div>
  )
}
