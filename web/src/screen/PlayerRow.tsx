import type { PlayerRecord } from '../../../protocol/index.ts'
import type { TableHandle } from '../table/handle.ts'
import { Avatar } from '../ui/Avatar.tsx'
import { Button } from '../ui/Button.tsx'
import { Tag, TierTag } from '../ui/Tag.tsx'
import { reportPlayer } from './report-player.ts'
import './PlayerRow.css'

export function PlayerRow({
  player,
  mine,
  forGM,
  table,
}: {
  player: PlayerRecord
  mine: boolean
  forGM: boolean
  table: TableHandle
}) {
  const { id, name, color, character, tier, online, presence, isGM, coGM } = player
  const reconnecting = presence === 'reconnecting'
  return (
    <li className="player-row" data-away={(!online && !reconnecting) || undefined}>
      <Avatar name={name} color={color} size={30} dim={!online} />
      <div>
        <span className="player-name">
          {name}
          {mine && ' (you)'}
        </span>
        <span className="player-facts">
          {character && <span>{character}</span>}
          <TierTag tier={tier} />
          {!online && (
            <Tag className={reconnecting ? 'fading' : ''}>
              {reconnecting ? 'reconnecting' : 'away'}
            </Tag>
          )}
        </span>
      </div>
      {isGM && (
        <Tag look="gold" title={coGM ? 'Co-GM, appointed by the host' : 'Game Master'}>
          {coGM ? 'Co-GM' : 'GM'}
        </Tag>
      )}
      {!mine && !forGM && (
        <Button
          asks
          look="quiet"
          size="icon"
          title={`Report ${name} to Quorvell`}
          aria-label={`Report ${name}`}
          onClick={() => reportPlayer(table, id, name)}
        >
          ⚑
        </Button>
      )}
      {!mine && forGM && (
        <Button
          asks
          look="quiet"
          size="icon"
          title={`Remove ${name} from the table`}
          aria-label={`Remove ${name}`}
          onClick={() => remove(table, id, name)}
        >
          ✕
        </Button>
      )}
    </li>
  )
}

function remove(table: TableHandle, seatId: string, name: string): void {
  const sure = window.confirm(
    `Remove ${name} from the table? They can’t rejoin until you let them back in. Their character waits for them.`,
  )
  if (sure) table.kick(seatId)
}
