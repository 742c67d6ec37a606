import { useEffect, useRef } from 'react'
import type { SheetTab } from './packFile.ts'
import './SheetTabs.css'

/** The tabs of a sheet; none where there is nothing to choose. */
export function SheetTabs({
  tabs,
  open,
  onOpen,
}: {
  tabs: SheetTab[]
  open: number
  onOpen: (place: number) => void
}) {
  const strip = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the newly chosen tab is looked up in the page
  useEffect(() => {
    const chosen = strip.current?.querySelector('[aria-selected="true"]')
    chosen?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [open])
  if (tabs.length < 2) return null

  const step = (by: number) => {
    const next = (open + by + tabs.length) % tabs.length
    onOpen(next)
    strip.current?.querySelectorAll('button')[next]?.focus()
  }
  return (
    <div
      ref={strip}
      className="sheet-tabs"
      role="tablist"
      onKeyDown={({ key }) => {
        if (key === 'ArrowRight') step(1)
        if (key === 'ArrowLeft') step(-1)
      }}
    >
      {tabs.map(({ key, name }, place) => (
        <button
          key={key ?? name}
          type="button"
          role="tab"
          aria-selected={place === open}
          tabIndex={place === open ? 0 : -1}
          onClick={() => onOpen(place)}
        >
          {name}
        </button>
      ))}
    </div>
  )
}
