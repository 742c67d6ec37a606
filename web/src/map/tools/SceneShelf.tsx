import { useState } from 'react'
import {
  MAX_MAP_NAME,
  MAX_SIGN,
  type SceneSummary,
  type StairDirection,
  type StairView,
} from '../../../../protocol/index.ts'
import type { TableHandle } from '../../table/handle.ts'
import type { Report } from '../../table/use-report.ts'
import { Button, type ButtonProps } from '../../ui/Button.tsx'
import { AskForm, Press } from '../../ui/Press.tsx'
import { TOUCH, useMedia } from '../../ui/use-media.ts'
import type { Placing } from '../gestures.ts'
import { intoView } from './into-view.ts'
import './SceneShelf.css'

export const STAIR_SIGNS: Record<StairDirection, string> = { up: '↥', down: '↧', across: '→' }
const DIRECTIONS: { direction: StairDirection; name: string; sign: string }[] = [
  { direction: 'up', name: 'Up', sign: 'Up' },
  { direction: 'down', name: 'Down', sign: 'Down' },
  { direction: 'across', name: 'Across', sign: 'Stairs' },
]

interface ShelfProps {
  table: TableHandle
  library: SceneSummary[]
  stairs: StairView[]
  placing: Placing | null
  onPlace: (placing: Placing | null) => void
  report: Report
}

export function SceneShelf({ table, library, stairs, placing, onPlace, report }: ShelfProps) {
  const [name, setName] = useState('')
  const touch = useMedia(TOUCH)
  const add = async () => {
    if (await report(table.addScene(name.trim() || 'New map'))) setName('')
  }
  const showing = library.find((scene) => scene.showing)
  const elsewhere = library.filter((scene) => !scene.showing)
  // Stairs are only built on the map that the table sees.
  const working = elsewhere.some(({ editing }) => editing)
  return (
    <section ref={intoView} className="map-drawer scene-shelf" aria-label="Maps">
      <h3 className="label">Maps</h3>
      <ul>
        {library.map((scene) => (
          <Scene key={scene.id} scene={scene} table={table} report={report} />
        ))}
      </ul>
      <AskForm onSubmit={add}>
        <input
          className="input"
          aria-label="Name of the new map"
          maxLength={MAX_MAP_NAME}
          placeholder="Second floor"
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <Button type="submit">Add a blank map</Button>
      </AskForm>
      {elsewhere.length > 0 && !working && (
        <StairMaker scenes={elsewhere} placing={placing} onPlace={onPlace} />
      )}
      {stairs.length > 0 && (
        <p>
          {showing && `${showing.label}: `}
          {stairs.length === 1 ? '1 stair' : `${stairs.length} stairs`}. {touch ? 'Tap' : 'Click'}{' '}
          one on the map to take the party through; double-{touch ? 'tap' : 'click'} to remove it.
        </p>
      )}
    </section>
  )
}

function Scene({
  scene: { id, label, showing, editing, hasImage, tokens },
  table,
  report,
}: Pick<ShelfProps, 'table' | 'report'> & { scene: SceneSummary }) {
  const working = editing && !showing
  const kind = showing ? 'on the table' : hasImage ? 'image' : 'blank grid'
  const count = tokens === 0 ? '' : ` · ${tokens} ${tokens === 1 ? 'token' : 'tokens'}`
  const rename = () => {
    const next = window.prompt('Call this map:', label)?.trim()
    if (next) report(table.renameScene(id, next))
  }
  const remove = () => {
    if (window.confirm(`Remove "${label}" and everything drawn on it?`)) {
      report(table.removeScene(id))
    }
  }
  return (
    <li data-showing={showing || undefined}>
      <Press
        asks
        disabled={showing}
        title={showing ? 'On the table now' : `Put ${label} on the table — everyone will see it`}
        onClick={() => report(table.showScene(id))}
      >
        <b>{label}</b>
        <small>
          {kind}
          {count}
        </small>
      </Press>
      <Deed
        name={working ? `Stop working on ${label}` : `Work on ${label} without showing it`}
        title={
          working ? 'You are working on this one' : 'Open it to work on — the table won’t see it'
        }
        aria-pressed={working}
        onClick={() => report(table.editScene(working ? null : id))}
      >
        ✎
      </Deed>
      <Deed name={`Rename ${label}`} title="Rename this map" onClick={rename}>
        Aa
      </Deed>
      <Deed name={`Remove ${label}`} title="Remove this map" onClick={remove}>
        ✕
      </Deed>
    </li>
  )
}

function Deed({ name, ...rest }: ButtonProps & { name: string }) {
  return <Button asks look="quiet" size="icon" aria-label={name} {...rest} />
}

function StairMaker({
  scenes,
  placing,
  onPlace,
}: Pick<ShelfProps, 'placing' | 'onPlace'> & { scenes: SceneSummary[] }) {
  const [direction, setDirection] = useState<StairDirection>('across')
  const [sign, setSign] = useState('')
  const unsigned = DIRECTIONS.find((each) => each.direction === direction)?.sign ?? 'Stairs'
  return (
    <fieldset className="stair-maker">
      <legend className="label">Stairs</legend>
      <div>
        <select
          className="input"
          aria-label="Which way these stairs go"
          value={direction}
          onChange={({ target }) => {
            const chosen = DIRECTIONS.find((each) => each.direction === target.value)
            if (chosen) setDirection(chosen.direction)
          }}
        >
          {DIRECTIONS.map((each) => (
            <option key={each.direction} value={each.direction}>
              {STAIR_SIGNS[each.direction]} {each.name}
            </option>
          ))}
        </select>
        <input
          className="input"
          aria-label="What the stairs are called, for the players"
          maxLength={MAX_SIGN}
          placeholder="Sign (optional)"
          value={sign}
          onChange={({ target }) => setSign(target.value)}
        />
      </div>
      <div>
        {scenes.map(({ id, label }) => {
          const chosen = placing?.id === id
          return (
            <Button
              key={id}
              size="small"
              aria-pressed={chosen}
              title={`Then click the map where the stairs to ${label} are`}
              onClick={() =>
                onPlace(chosen ? null : { id, label: sign.trim() || unsigned, direction })
              }
            >
              ↥ {label}
            </Button>
          )
        })}
      </div>
    </fieldset>
  )
}
