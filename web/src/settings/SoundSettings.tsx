import type { Settings } from '../stored/settings.ts'
import { CheckBox } from '../ui/CheckBox.tsx'
import { Field } from '../ui/Field.tsx'
import { Slider } from '../ui/Slider.tsx'

const CONSENT: Record<Settings['audioConsent'], { name: string; hint: string }> = {
  ask: {
    name: 'Ask me',
    hint: 'You’ll be asked the first time the table plays something.',
  },
  granted: {
    name: 'Allowed',
    hint: 'You said yes -- music the GM plays is allowed to make a sound on this screen.',
  },
  denied: {
    name: 'Off',
    hint: 'You said not now. The table can still play music; this screen will just stay quiet.',
  },
}
const CHOICES: Settings['audioConsent'][] = ['ask', 'granted', 'denied']

const VOLUMES = [
  { key: 'volume', label: 'Master volume', hint: 'Everything you hear from the table.' },
  { key: 'sfxVolume', label: 'Effects', hint: 'Swings, arrows, spells landing.' },
  {
    key: 'musicVolume',
    label: 'Music',
    hint: 'What the GM is playing, on top of their table volume.',
  },
] as const

export function SoundSettings({
  settings,
  onChange,
}: {
  settings: Settings
  onChange: (change: Partial<Settings>) => void
}) {
  const { audioConsent, muted, sfx } = settings
  return (
    <>
      <Field label="Table music" hint={CONSENT[audioConsent].hint}>
        <select
          className="input"
          value={audioConsent}
          onChange={({ target }) =>
            onChange({ audioConsent: CHOICES.find((choice) => choice === target.value) ?? 'ask' })
          }
        >
          {CHOICES.map((choice) => (
            <option key={choice} value={choice}>
              {CONSENT[choice].name}
            </option>
          ))}
        </select>
      </Field>
      <CheckBox
        label="Mute everything"
        note="Effects and music, for this screen only."
        checked={muted}
        onChange={(on) => onChange({ muted: on })}
      />
      {VOLUMES.map(({ key, label, hint }) => (
        <Slider
          key={key}
          label={label}
          hint={hint}
          value={settings[key]}
          disabled={muted}
          onChange={(level) => onChange({ [key]: level })}
        />
      ))}
      <CheckBox
        label="Effect sounds"
        note="The whoosh with the swing, the boom with the fireball. Made by the app, not recordings."
        checked={sfx}
        onChange={(on) => onChange({ sfx: on })}
      />
    </>
  )
}
