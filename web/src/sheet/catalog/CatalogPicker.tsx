// Hundreds of entries to search, read and add: opened by a list to take something in, or always open as a book.
import { useCallback, useDeferredValue, useEffect, useMemo, useRef, useState } from 'react'
import { Button } from '../../ui/Button.tsx'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { useAtClose } from '../../ui/use-at-close.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'
import { CatalogEntry } from './CatalogEntry.tsx'
import { indexCatalog, searchCatalog, usableChoices } from './catalog-index.ts'
import './CatalogPicker.css'

export interface CatalogPickerProps {
  list: PackListFile
  listName: string
  items: readonly PackEntry[]
  /** The properties shown beside a name and searched with it. */
  preview?: readonly string[] | undefined
  filters?: PackListFile['filters']
  startWith?: Readonly<Record<string, string>>
  /** The keys of what the character has. */
  owned: ReadonlySet<string | undefined>
  /** A book to read in, not a dialog. */
  browsing?: boolean
  /** Answers whether it was added. */
  onPick?: ((entry: PackEntry) => boolean) | undefined
  onRead: (entry: PackEntry) => void
  onCustom?: () => void
  onClose?: () => void
}

const ADDED_FOR_MS = 900
const NONE: readonly never[] = []

export function CatalogPicker({
  list,
  listName,
  items,
  preview = NONE,
  filters,
  startWith = {},
  owned,
  browsing = false,
  onPick,
  onRead,
  onCustom,
  onClose,
}: CatalogPickerProps) {
  const index = useMemo(
    () => indexCatalog(items, list, preview, filters),
    [items, list, preview, filters],
  )
  const [query, setQuery] = useState('')
  const [chosen, setChosen] = useState(() => usableChoices(index, startWith))
  const [variants, setVariants] = useState(false)
  const [added, markAdded] = useAdded()
  // Typing goes first; what is found follows it.
  const wanted = useDeferredValue(query)
  const groups = useMemo(
    () => searchCatalog(index, { query: wanted, chosen, variants }),
    [index, wanted, chosen, variants],
  )
  const dialog = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // A list at the foot of the sheet opens it out of sight.
    dialog.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  const pick = useCallback(
    (entry: PackEntry) => {
      if (onPick?.(entry)) markAdded(entry.key)
    },
    [onPick, markAdded],
  )

  const content = (
    <>
      <div className="catalog-search">
        <input
          // biome-ignore lint/a11y/noAutofocus: it was opened to search
          autoFocus={!browsing}
          className="input"
          type="search"
          aria-label="Search"
          placeholder={`Search ${listName.toLowerCase()}…`}
          value={query}
          onChange={({ target }) => setQuery(target.value)}
        />
        {onClose && (
          <Button look="quiet" size="icon" aria-label="Close" onClick={onClose}>
            ✕
          </Button>
        )}
      </div>
      {index.filters.length > 0 && (
        <div className="catalog-filters">
          {index.filters.map(({ key, name, options }) => (
            <select
              key={key}
              className="input"
              aria-label={name}
              value={chosen[key] ?? ''}
              onChange={({ target }) => setChosen({ ...chosen, [key]: target.value })}
            >
              <option value="">All {name.toLowerCase()}</option>
              {options.map((option) => (
                <option key={option}>{option}</option>
              ))}
            </select>
          ))}
          {Object.values(chosen).some(Boolean) && (
            <Button look="quiet" onClick={() => setChosen({})}>
              Clear
            </Button>
          )}
        </div>
      )}
      {list.variants && index.variants > 0 && (
        <div title={list.variants.hint}>
          <CheckBox
            label={`Show ${list.variants.name ?? 'variants'} (${index.variants})`}
            checked={variants}
            onChange={setVariants}
          />
        </div>
      )}
      <div className="catalog-found">
        {groups.map((group) => (
          <div key={group.name}>
            <h4 className="label">{group.name}</h4>
            <ul>
              {group.entries.map((found) => (
                <CatalogEntry
                  key={found.entry.key}
                  found={found}
                  catalog={list.catalog ?? ''}
                  isOwned={owned.has(found.entry.key)}
                  isAdded={added === found.entry.key}
                  hint={browsing ? undefined : 'Drag into the list, or press Add'}
                  onPick={onPick && pick}
                  onRead={onRead}
                />
              ))}
            </ul>
          </div>
        ))}
        {groups.length === 0 && items.length > 0 && (
          <>
            <p className="hint">Nothing matches “{query}”.</p>
            {query.trim() !== '' &&
              searchCatalog(index, { query: wanted, chosen: {}, variants: true }).length > 0 && (
                <p className="hint">It is there, but the choices above leave it out.</p>
              )}
          </>
        )}
      </div>
      {onCustom && (
        <Button look="link" onClick={onCustom}>
          + Make a custom one instead
        </Button>
      )}
    </>
  )
  if (browsing) return <div className="catalog">{content}</div>
  return (
    <div
      ref={dialog}
      className="catalog"
      role="dialog"
      aria-label={`Add to ${listName}`}
      data-layer
      onKeyDown={({ key }) => {
        if (key !== 'Escape') return
        if (query === '') onClose?.()
        else setQuery('')
      }}
    >
      {content}
    </div>
  )
}

/** The entry that was just added, for a moment. */
function useAdded() {
  const [added, setAdded] = useState<string | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useAtClose(() => {
    clearTimeout(timer.current)
    setAdded(null)
  })
  const mark = useCallback((key: string) => {
    setAdded(key)
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setAdded(null), ADDED_FOR_MS)
  }, [])
  return [added, mark] as const
}
