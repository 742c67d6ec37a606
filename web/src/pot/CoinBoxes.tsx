import { type LootRequest, MAX_THING_NAME, type PotView } from '../../../protocol/index.ts'
import { selectAll } from '../ui/select-all.ts'
import './CoinBoxes.css'

/** Coins and a thing, as they are typed. The server reads the counts. */
export interface TypedLoot {
  purse: Record<string, string>
  name: string
}

export const NOTHING: TypedLoot = { purse: {}, name: '' }

export const lootOf = ({ purse, name }: TypedLoot): LootRequest => ({ purse, name: name.trim() })

/** A box for each coin of the game, and one for anything else. */
export function CoinBoxes({
  coins,
  typed,
  onType,
}: {
  coins: PotView['coins']
  typed: TypedLoot
  onType: (typed: TypedLoot) => void
}) {
  const { purse, name } = typed
  return (
    <div className="coin-boxes">
      {coins.length > 0 && (
        <div>
          {coins.map((coin) => (
            <label key={coin.field} title={coin.name}>
              <input
                className="input"
                aria-label={coin.name}
                inputMode="numeric"
                autoComplete="off"
                placeholder="0"
                value={purse[coin.field] ?? ''}
                onFocus={selectAll}
                onChange={({ target }) =>
                  onType({ name, purse: { ...purse, [coin.field]: target.value } })
                }
              />
              <span>{coin.short}</span>
            </label>
          ))}
        </div>
      )}
      <input
        className="input"
        aria-label="An item"
        autoComplete="off"
        placeholder="…and/or an item"
        maxLength={MAX_THING_NAME}
        value={name}
        onChange={({ target }) => onType({ purse, name: target.value })}
      />
    </div>
  )
}
