// What this browser looks and sounds like. Nothing here changes anybody else's table.
import { fpsCaps, useSettings } from '../stored/settings.ts'
import { CheckBox } from '../ui/CheckBox.tsx'
import { ColourSwatches } from '../ui/ColourSwatches.tsx'
import { Field } from '../ui/Field.tsx'
import { PanelTitle } from '../ui/PanelTitle.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { FxTests, SoundTests } from './FxTests.tsx'
import { SoundSettings } from './SoundSettings.tsx'
import { ThemeToggle } from './ThemeToggle.tsx'
import './SettingsPanel.css'

export function SettingsPanel({
  color,
  onColor,
  onClose,
}: {
  color: string
  onColor: (color: string) => void
  onClose: () => void
}) {
  const { settings, updateSettings } = useSettings()
  const { effects, intensity, fps, muted, sfx } = settings
  return (
    <SidePanel
      label="Settings"
      head={<PanelTitle title="Settings" />}
      closeLabel="Close settings"
      onClose={onClose}
    >
      <div className="settings">
        <section>
          <h3 className="label">Look</h3>
          <div className="settings-row">
            Theme <ThemeToggle />
          </div>
          <ColourSwatches chosen={color} onChoose={onColor} />
          <small>How your name and token show up to everyone else at the table.</small>
        </section>
        <section>
          <h3 className="label">Sound</h3>
          <SoundSettings settings={settings} onChange={updateSettings} />
          <SoundTests disabled={muted || !sfx || !effects} />
        </section>
        <section>
          <h3 className="label">Animations</h3>
          <CheckBox
            label="Attack and spell effects"
            note="Arrows, swings, fireballs and magic missiles on the map. Only what you can see."
            checked={effects}
            onChange={(on) => updateSettings({ effects: on })}
          />
          <Field label="Intensity" hint="Light means fewer sparks and shorter trails.">
            <select
              className="input"
              value={intensity}
              disabled={!effects}
              onChange={({ target }) =>
                updateSettings({ intensity: target.value === 'light' ? 'light' : 'full' })
              }
            >
              <option value="full">Full</option>
              <option value="light">Light</option>
            </select>
          </Field>
          <Field
            label="Frame rate cap"
            hint="As fast as your screen, or a cap to save a laptop’s battery."
          >
            <select
              className="input"
              value={fps}
              onChange={({ target }) => updateSettings({ fps: Number(target.value) })}
            >
              {fpsCaps.map((cap) => (
                <option key={cap} value={cap}>
                  {cap === 0 ? 'Uncapped' : `${cap} fps`}
                </option>
              ))}
            </select>
          </Field>
          <FxTests disabled={!effects} />
        </section>
      </div>
    </SidePanel>
  )
}
