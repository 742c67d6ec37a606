import { useCallback, useState } from 'react'
import { textOption } from '../options.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import { type SectionProps, useFocus } from '../types.ts'
import { CatalogPicker } from './CatalogPicker.tsx'
import { ItemCard } from './ItemCard.tsx'
import { shareCallback } from './share-callback.ts'
import { useCatalog } from './use-catalog.ts'

/** A catalog as a book that is always open. */
export function BrowseSection(props: SectionProps) {
  const list = props.pack.lists?.find(({ key }) => key === props.section.list)
  return list?.catalog ? <Book {...props} list={list} /> : null
}

function Book({ section, list, ...sheet }: SectionProps & { list: PackListFile }) {
  const { items, owned, full, pick } = useCatalog(sheet, list)
  const [open, setOpen] = useState<PackEntry | null>(null)
  const read = useCallback((entry: PackEntry) => setOpen(entry), [])
  const card = open && { values: open }
  const name = textOption(section.name) ?? list.name ?? list.key
  return (
    <section className="sheet-list">
      <header>
        <SectionHeading text={name} />
        <span>{items.length} entries</span>
      </header>
      <CatalogPicker
        browsing
        list={list}
        listName={name}
        items={items}
        preview={section.preview ?? list.picker}
        filters={section.filters ?? list.filters}
        owned={owned}
        onPick={full ? undefined : pick}
        onRead={read}
      />
      <ItemCard
        list={list}
        row={card}
        pack={sheet.pack}
        onClose={() => setOpen(null)}
        onShare={shareCallback(useFocus().share, list)(card)}
      />
    </section>
  )
}
