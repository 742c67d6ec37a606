import { memo, useState } from 'react'
import type { TokenView } from '../../../protocol/index.ts'
import { tableAssetUrl } from '../service/relay.ts'
import { contrastColour } from '../ui/seat-colour.ts'
import { clickToken, moveToken } from './gestures.ts'
import type { Hands } from './hands.ts'
import { TOKEN_HINT } from './KeyHints.tsx'
import { hasArt, TokenSymbol } from './token-art.tsx'
import { standsAt, variables } from './variables.ts'
import './TokenButton.css'

export const TokenButton = memo(function TokenButton({
  token,
  color,
  tableId,
  hands,
  movable,
  own,
  picked,
  aimed,
  reach,
  onRemove,
}: {
  token: TokenView
  /** A player’s token follows the colour of its seat. */
  color: string
  tableId: string
  hands: Hands
  movable: boolean
  /** Whether it is this seat's. */
  own: boolean
  picked: boolean
  aimed: boolean
  /** The radius of its reach in widths of the map; null draws no ring. Seen while it is picked or held. */
  reach: number | null
  onRemove: ((token: TokenView) => void) | undefined
}) {
  const { label, size, health, seatId, elevation } = token
  const title = health ? `${label} — ${health.name}` : label
  return (
    <button
      type="button"
      className="token map-piece"
      title={title}
      aria-label={elevation ? `${title}, ${heightInWords(elevation)}` : title}
      aria-describedby={movable ? TOKEN_HINT : undefined}
      aria-pressed={picked}
      data-movable={movable || undefined}
      data-aimed={aimed || undefined}
      data-player={seatId ? true : undefined}
      data-own={own || undefined}
      style={variables({
        ...standsAt(token),
        '--size': size || 1,
        '--token': color,
        '--on-token': contrastColour(color),
      })}
      onPointerDown={(event) => hands.pointer.pressToken(event, token)}
      onClick={({ detail }) => {
        // What a mouse or a finger does is told apart from a drag elsewhere.
        if (detail === 0) clickToken(hands.desk(), token)
      }}
      onDoubleClick={onRemove && (() => onRemove(token))}
      onKeyDown={(event) => {
        const piece = event.currentTarget
        if (movable) {
          hands.keys.pressPiece(event, token, (desk) => moveToken(desk, piece, token.id))
        }
      }}
    >
      {reach !== null && <i className="token-reach" style={variables({ '--reach': reach })} />}
      <Face token={token} tableId={tableId} />
      <Hurt token={token} />
      <Height feet={elevation} />
    </button>
  )
})

/** Letters and heights are drawn by the style sheet: the button's own name says who it is. */
function Face({ token: { art, symbol, label }, tableId }: { token: TokenView; tableId: string }) {
  const [missing, setMissing] = useState<string | null>(null)
  if (art && art !== missing) {
    const address = tableAssetUrl(tableId, 'image', art)
    return (
      <span className="token-face">
        <img src={address} alt="" draggable={false} onError={() => setMissing(art)} />
      </span>
    )
  }
  if (hasArt(symbol)) {
    return (
      <span className="token-face">
        <TokenSymbol symbol={symbol} />
      </span>
    )
  }
  return <span className="token-face" data-drawn={[...label].slice(0, 2).join('')} />
}

const LOW = 0.25

/** A player's character has a bar; of anybody else only the word for their health is known, as a colour. */
function Hurt({ token: { hurt, health } }: { token: TokenView }) {
  if (hurt === null) {
    return (
      health && (
        <i className="token-health" title={health.name} style={{ background: health.color }} />
      )
    )
  }
  return (
    <i className="token-hurt" data-low={hurt <= LOW || undefined}>
      <i style={{ width: `${Math.round(hurt * 100)}%`, background: health?.color }} />
    </i>
  )
}

function Height({ feet }: { feet: number }) {
  if (!feet) return null
  const drawn = `${feet > 0 ? '▲' : '▼'}${Math.abs(feet)}`
  return <span className="token-height" title={heightInWords(feet)} data-drawn={drawn} />
}

const heightInWords = (feet: number) => `${feet > 0 ? '+' : ''}${feet} ft`
