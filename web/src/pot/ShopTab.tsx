import { useEffect, useMemo, useRef, useState } from 'react'
import { MAX_SHOP_NAME, refused, type StockLine } from '../../../protocol/index.ts'
import { TextBox } from '../sheet/fields/TextBox.tsx'
import { Button } from '../ui/Button.tsx'
import { PanelPart } from '../ui/PanelPart.tsx'
import { PickRow, Rows } from '../ui/Rows.tsx'
import { SearchBox } from '../ui/SearchBox.tsx'
import { keepShelves } from './keep-shelves.ts'
import type { PotTabProps } from './PotTab.tsx'
import { ShelfLine } from './ShelfLine.tsx'
import { bookPrice, nameOf, search, waresOf } from './shelf.ts'
import './ShopTab.css'

/** What the GM offers, and what it costs. Only the GM sees it while it is shut. */
export function ShopTab({ table, pack, isGM, say }: PotTabProps) {
  const { open, name, stock } = table.use(({ pot }) => pot.shop)
  const wares = useMemo(() => waresOf(pack), [pack])
  const [changeShelves] = useState(() => keepShelves(table))
  const [query, setQuery] = useState('')
  const found = useMemo(() => search(wares, query), [wares, query])

  // Under a long shelf they would show up out of sight.
  const books = useRef<HTMLDivElement>(null)
  const finds = found.length > 0
  useEffect(() => {
    if (finds) books.current?.scrollIntoView({ block: 'nearest' })
  }, [finds])

  async function buy(id: string) {
    const answer = await table.buy(id)
    const broke = !refused(answer) && answer.broke
    say(answer, broke ? `Bought. A ${broke} piece was broken for change.` : 'Bought.')
  }
  const changeLine = (id: string, change: Partial<StockLine>) =>
    say(
      changeShelves((lines) =>
        lines.map((line) => (line.id === id ? { ...line, ...change } : line)),
      ),
    )
  return (
    <PanelPart
      title={name.trim() || 'Shop'}
      beside={
        isGM && (
          <Button
            asks
            size="small"
            className={open ? 'shop-open' : undefined}
            title={open ? 'Close the shop' : 'Open the shop'}
            onClick={() => say(table.setShop({ open: !open }))}
          >
            {open ? 'Open' : 'Closed'}
          </Button>
        )
      }
    >
      {isGM && (
        <TextBox
          aria-label="What the shop is called"
          placeholder="The Trading Post"
          maxLength={MAX_SHOP_NAME}
          value={name}
          onChange={(typed) => say(table.setShop({ name: typed }))}
        />
      )}
      {stock.length === 0 ? (
        <p className="hint">Nothing on the shelves yet.</p>
      ) : (
        <Rows label="On the shelves">
          {stock.map((line) => (
            <ShelfLine
              key={line.id}
              line={line}
              wares={wares}
              onBuy={open ? () => buy(line.id) : undefined}
              onChange={isGM ? (change) => changeLine(line.id, change) : undefined}
              onRemove={() =>
                say(changeShelves((lines) => lines.filter(({ id }) => id !== line.id)))
              }
            />
          ))}
        </Rows>
      )}
      {isGM && (
        <div ref={books} className="shop-books">
          <SearchBox
            label="Search the books"
            placeholder="Put something on the shelf…"
            value={query}
            onChange={setQuery}
          >
            {finds && (
              <Rows label="In the books">
                {found.map((entry) => (
                  <PickRow
                    key={entry.key}
                    name={nameOf(entry)}
                    facts={bookPrice(entry) || 'no price in the book'}
                    onPick={() => {
                      const line = { ref: entry.key, list: wares.list, price: null, left: null }
                      say(changeShelves((lines) => [...lines, line]))
                      setQuery('')
                    }}
                  />
                ))}
              </Rows>
            )}
          </SearchBox>
          <p className="hint">
            Priced as the book has it. Put a number on a line to charge something else — a frontier
            town is allowed to be expensive.
          </p>
        </div>
      )}
    </PanelPart>
  )
}
