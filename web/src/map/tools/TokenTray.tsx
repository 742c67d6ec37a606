import { useRef, useState } from 'react'
import {
  MAX_TOKEN_NAME,
  NEW_TOKEN_SIZES,
  type NewToken,
  type TokenView,
} from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { DigitBox } from '../../ui/DigitBox.tsx'
import { Field } from '../../ui/Field.tsx'
import { TokenArt, TokenSymbol, tokenColours } from '../token-art.tsx'
import { variables } from '../variables.ts'
import { intoView } from './into-view.ts'
import { nextFree, placement } from './placement.ts'
import { creaturesWithoutToken, nameOf, withoutToken } from './without-token.ts'
import './TokenTray.css'

const MAX_HP_DIGITS = 4

export function TokenTray({
  table,
  tokens,
  report,
}: {
  table: TableHandle
  tokens: TokenView[]
  report: Report
}) {
  const players = table.use((state) => state.players)
  const combatants = table.use(({ encounter }) => encounter.combatants)
  const [symbol, setSymbol] = useState('sword')
  const [color, setColor] = useState(tokenColours[0] ?? '')
  const [name, setName] = useState('')
  const [size, setSize] = useState(1)
  const [hp, setHp] = useState('')
  const added = useRef(0)

  const add = (token: NewToken) => {
    const place = nextFree(added.current, tokens)
    report(table.addToken({ ...placement(place), size, ...token }))
    added.current = place + 1
  }
  const addNew = () => {
    const symbolName = TokenArt.find(({ key }) => key === symbol)?.name
    const points = Number(hp)
    const typed = name.trim()
    // Of several wolves the fight has numbered, whoever types just "wolf" means the next.
    const creature = creatures.find(({ label }) =>
      [label, label.replace(/ \d+$/, '')].some(
        (each) => each.toLowerCase() === typed.toLowerCase(),
      ),
    )
    add({
      color,
      symbol,
      label: creature?.label || typed || symbolName || 'Token',
      ...(creature && { combatantId: creature.id }),
      ...(points ? { hp: points, maxHp: points } : {}),
    })
  }
  const party = withoutToken(players, tokens)
  const creatures = creaturesWithoutToken(combatants, tokens)
  return (
    <section ref={intoView} className="map-drawer token-tray" aria-label="Tokens">
      {party.length > 0 && (
        <fieldset className="token-tray-party">
          <legend className="label">The party</legend>
          <div>
            {party.map((player) => (
              <Button
                asks
                key={player.id}
                size="small"
                title={`Put a token on the map for ${player.name}`}
                onClick={() =>
                  add({
                    label: nameOf(player),
                    seatId: player.id,
                    color: player.color,
                  })
                }
              >
                <i style={{ background: player.color }} />
                {player.name}
              </Button>
            ))}
          </div>
        </fieldset>
      )}
      <fieldset className="token-tray-symbols" style={variables({ '--token': color })}>
        <legend className="label">Symbol</legend>
        <div>
          {TokenArt.map((art) => (
            <button
              key={art.key}
              type="button"
              title={art.name}
              aria-label={art.name}
              aria-pressed={art.key === symbol}
              onClick={() => setSymbol(art.key)}
            >
              <TokenSymbol symbol={art.key} />
            </button>
          ))}
        </div>
      </fieldset>
      <fieldset className="token-tray-colours">
        <legend className="label">Colour</legend>
        <div>
          {tokenColours.map((colour) => (
            <button
              key={colour}
              type="button"
              style={{ background: colour }}
              aria-label={`Colour ${colour}`}
              aria-pressed={colour === color}
              onClick={() => setColor(colour)}
            />
          ))}
        </div>
      </fieldset>
      <div className="token-tray-facts">
        <Field label="Name">
          <input
            className="input"
            maxLength={MAX_TOKEN_NAME}
            placeholder="Wolf"
            autoComplete="off"
            list="creatures-without-token"
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          <datalist id="creatures-without-token">
            {creatures.map(({ id, label }) => (
              <option key={id} value={label} />
            ))}
          </datalist>
        </Field>
        <Field label="Size">
          <select
            className="input"
            value={size}
            onChange={({ target }) => setSize(Number(target.value))}
          >
            {NEW_TOKEN_SIZES.map((squares) => (
              <option key={squares} value={squares}>
                {squares === 1 ? '1 square' : `${squares} squares`}
              </option>
            ))}
          </select>
        </Field>
        <Field label="Hit points">
          <DigitBox
            placeholder="—"
            value={hp}
            onType={(digits) => setHp(digits.slice(0, MAX_HP_DIGITS))}
          />
        </Field>
        <Button asks onClick={addNew}>
          Put it on the map
        </Button>
      </div>
    </section>
  )
}
