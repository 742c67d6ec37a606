/*
 * Lays out the tiles that statTiles works out, as buttons or as plain boxes. A tile can be pressed
 * only when the section has a roll template and also lists the tile's key as rollable. Both kinds
 * share the same inner text, which adds a limit, a bar or a waiting level where the tile has one.
 * The plain boxes also carry the marks and the title for a value that is over its limit.
 */
import { Press } from '../../ui/Press.tsx'
import { keysOption, textOption } from '../options.ts'
import type { SectionProps } from '../types.ts'
import { Bar } from './Bar.tsx'
import { rowsOf } from './rows-of.ts'
import { type StatTile, statTiles } from './stat-tiles.ts'
import './StatRow.css'

/** Values that are worked out, side by side. Some are rolled by pressing them. */
export function StatRow({ section, pack, sheet, roll }: SectionProps) {
  const tiles = statTiles(pack, sheet, section)
  const template = textOption(section.rollWith)
  const rollable = keysOption(section.rollable)
  if (tiles.length === 0) return null
  // A tile with a bar counts twice in the layout: five tiles, one of them with a bar, are laid out
  // as six.
  return (
    <div className="stats" style={rowsOf(tiles.length + tiles.filter(({ bar }) => bar).length)}>
      {tiles.map((tile) =>
        template && rollable.includes(tile.key) ? (
          <Press
            key={tile.key}
            asks
            className="stat"
            data-bar={tile.bar !== null || undefined}
            title={`Roll ${tile.label}`}
            onClick={() => roll({ kind: 'stat', key: tile.key, template, label: tile.label })}
          >
            <TileText tile={tile} />
          </Press>
        ) : (
          <div
            key={tile.key}
            className="stat"
            data-bar={tile.bar !== null || undefined}
            data-over={tile.over !== null || undefined}
            data-waits={tile.waits !== null || undefined}
            title={tile.over === null ? undefined : `That is more than your ${tile.over}.`}
          >
            <TileText tile={tile} />
          </div>
        ),
      )}
    </div>
  )
}

/**
 * Null means that a part is absent, so a limit of 0 is still written out. Being over wins when a
 * tile is both over and waiting: the bar then says over, while the label below still names the
 * level that waits.
 */
function TileText({ tile: { text, limit, label, bar, over, waits } }: { tile: StatTile }) {
  return (
    <>
      <span className="stat-value">
        <b>{text}</b>
        {limit !== null && <small> / {limit}</small>}
      </span>
      {bar && (
        <Bar
          value={bar.value}
          max={bar.limit}
          label={label}
          state={over !== null ? 'over' : waits !== null ? 'full' : undefined}
        />
      )}
      <span className="stat-label">{waits === null ? label : `Level ${waits} waits`}</span>
    </>
  )
}
