import { useEffect, useRef } from 'react'
import { Tabs } from '../ui/Tabs.tsx'
import type { Tab } from './options.ts'
import './SheetTabs.css'

/** The tabs of a sheet; none where there is nothing to choose. */
export function SheetTabs({
  tabs,
  open,
  panel,
  onOpen,
}: {
  tabs: Tab[]
  open: number
  panel: string
  onOpen: (place: number) => void
}) {
  const strip = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the newly chosen tab is looked up in the page
  useEffect(() => {
    const chosen = strip.current?.querySelector('[aria-selected="true"]')
    chosen?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [open])
  if (tabs.length < 2) return null
  return (
    <div ref={strip} className="sheet-tabs">
      <Tabs
        label="Parts of the sheet"
        tabs={tabs.map(({ name }, place) => ({ key: String(place), name }))}
        selected={String(open)}
        panel={panel}
        onSelect={(place) => onOpen(Number(place))}
      />
    </div>
  )
}
