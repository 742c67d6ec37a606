import { seatColours } from '../stored/profile.ts'
import { Button } from '../ui/Button.tsx'
import { SidePanel } from '../ui/SidePanel.tsx'
import { ThemeToggle } from './ThemeToggle.tsx'

export function SettingsPanel({
  color,
  onColor,
  onClose,
}: {
  color: string
  onColor: (color: string) => void
  onClose: () => void
}) {
  return (
    <SidePanel
      label="Settings"
      head={<h2 className="name">Settings</h2>}
      closeLabel="Close settings"
      onClose={onClose}
    >
      <ThemeToggle />
      {seatColours.map((each) => (
        <Button
          key={each}
          size="icon"
          style={{ background: each }}
          aria-label={`Colour ${each}`}
          aria-pressed={each === color}
          onClick={() => onColor(each)}
        />
      ))}
    </SidePanel>
  )
}
