import type { StairView, TokenView } from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button } from '../../ui/Button.tsx'
import { selectAll } from '../../ui/select-all.ts'
import { signKeys } from '../../ui/sign-keys.ts'
import { useTyped } from '../../ui/use-typed.ts'
import { STAIR_SIGNS } from './SceneShelf.tsx'
import { sizesAround } from './sizes-around.ts'
import './TokenBar.css'

const USUAL_FEET = 5

export function TokenBar({
  token,
  table,
  feet,
  isGM,
  sizes,
  stairs,
  report,
}: {
  token: TokenView
  table: TableHandle
  feet: number
  isGM: boolean
  /** What a player may choose from; null for a GM. */
  sizes: number[] | null
  stairs: StairView[]
  report: Report
}) {
  const { id, label, reach } = token
  const size = token.size || 1
  const { smaller, bigger } = sizesAround(size, isGM ? null : sizes)
  const step = (name: string, sign: string, next: number | null) => (
    <Button
      asks
      size="small"
      aria-label={name}
      title={name}
      disabled={!next}
      onClick={() => next && report(table.setTokenSize(id, next))}
    >
      {sign}
    </Button>
  )
  const squares = Math.round((reach ?? 0) / (feet || USUAL_FEET))
  return (
    <section className="token-bar" aria-label={label}>
      <b className="name">{label}</b>
      <span className="token-bar-size">
        Size
        {step('Smaller', '−', smaller)}
        <output>
          {size} × {size} squares
        </output>
        {step('Bigger', '+', bigger)}
      </span>
      {!isGM && (sizes ?? []).length <= 1 && (
        <small>A spell or a potion has to change your size.</small>
      )}
      <small>
        {reach
          ? `Reaches ${reach} ft — ${squares} ${squares === 1 ? 'square' : 'squares'}`
          : 'This game doesn’t use reach.'}
      </small>
      {isGM && <HeightField key={id} token={token} table={table} />}
      {isGM && stairs.length > 0 && (
        <label>
          Send
          <select
            className="input"
            aria-label={`Send ${label} through a staircase`}
            value=""
            onChange={({ target }) => report(table.sendToken(id, target.value))}
          >
            <option value="">Nowhere</option>
            {stairs.map((stair) => (
              <option key={stair.id} value={stair.id}>
                {STAIR_SIGNS[stair.direction]} {stair.label}
              </option>
            ))}
          </select>
        </label>
      )}
      {isGM && (
        <Button
          asks
          size="small"
          look="quiet"
          onClick={() => {
            if (window.confirm(`Take ${label} off the map?`)) table.removeToken(id)
          }}
        >
          Remove
        </Button>
      )}
    </section>
  )
}

function HeightField({ token, table }: { token: TokenView; table: TableHandle }) {
  const { text, type, leave } = useTyped(String(token.elevation || 0))
  return (
    <label>
      Height
      <input
        className="input"
        inputMode={signKeys()}
        aria-label={`How far off the ground ${token.label} is, in feet`}
        value={text}
        onFocus={selectAll}
        onChange={({ target }) => {
          const typed = target.value.replaceAll(/[^\d-]/g, '')
          type(typed)
          table.setElevation(token.id, Number(typed) || 0)
        }}
        onBlur={leave}
      />
    </label>
  )
}
