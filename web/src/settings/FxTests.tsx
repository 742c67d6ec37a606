// Buttons that let a player hear and see what the settings do, without an attack.
import type { Fx, FxKind } from '../../../protocol/index.ts'
import { getAudioContext } from '../sound/audio-graph.ts'
import { playAttackSound } from '../sound/play-attack-sound.ts'
import { publishFx } from '../table/fx.ts'
import { Button } from '../ui/Button.tsx'

async function hear(kind: FxKind, travel = 0): Promise<void> {
  // The press itself may be what lets this page make a sound, and that takes a moment.
  await getAudioContext()?.resume()
  playAttackSound(kind, { travel })
}

export function SoundTests({ disabled }: { disabled: boolean }) {
  return (
    <div className="settings-tests">
      <span>Test:</span>
      <Button size="small" disabled={disabled} onClick={() => hear('cast')}>
        Chime
      </Button>
      <Button size="small" disabled={disabled} onClick={() => hear('fireball', 0.5)}>
        Boom
      </Button>
    </div>
  )
}

const EFFECTS: { name: string; kind: FxKind; variant?: Fx['variant'] }[] = [
  { name: 'Arrow', kind: 'arrow' },
  { name: 'Bullet', kind: 'bullet' },
  { name: 'Swing', kind: 'swing' },
  { name: 'Fireball', kind: 'fireball' },
  { name: 'Magic missile', kind: 'missile' },
  { name: 'Golden missile', kind: 'missile', variant: 'gold' },
]

export function FxTests({ disabled }: { disabled: boolean }) {
  return (
    <div className="settings-tests">
      <span>Try one on the map:</span>
      {EFFECTS.map(({ name, kind, variant = null }) => (
        <Button
          key={name}
          size="small"
          disabled={disabled}
          onClick={() => {
            const at = Date.now()
            const [from, to] = [
              { x: 0.25, y: 0.55 },
              { x: 0.75, y: 0.45 },
            ]
            publishFx({ id: `test-${at}`, kind, variant, at, from, to })
          }}
        >
          {name}
        </Button>
      ))}
    </div>
  )
}
