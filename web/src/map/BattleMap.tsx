import type { TableHandle } from '../table/handle.ts'
import { relayedAssetUrl, tableAssetUrl } from '../table/relay.ts'
import './BattleMap.css'

export function BattleMap({ table }: { table: TableHandle }) {
  const room = table.use((state) => state.room)
  if (!room) return <section className="map" />
  return (
    <section className="map" aria-label="Map">
      {room.map && <img src={relayedAssetUrl(room.map.url)} alt="" />}
      {room.tokens.map(({ id, label, art, color, x, y }) => (
        <span
          key={id}
          className="token"
          title={label}
          style={{ left: `${x * 100}%`, top: `${y * 100}%`, background: color }}
        >
          {art ? <img src={tableAssetUrl(room.id, 'image', art)} alt={label} /> : label.slice(0, 2)}
        </span>
      ))}
    </section>
  )
}
