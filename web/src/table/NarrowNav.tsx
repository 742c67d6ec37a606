// On narrow screens one region shows at a time, and this bar says which.
import { useState } from 'react'
import { ThemeToggle } from '../settings/ThemeToggle.tsx'
import { Button } from '../ui/Button.tsx'
import { NARROW, useMedia } from '../ui/useMedia.ts'
import type { PanelKey, TablePanel } from './panels.tsx'
import './NarrowNav.css'

export function NarrowNav({
  panels,
  isGM,
  panel,
  view,
  onPanel,
  onView,
  onDetails,
  onLeave,
}: {
  panels: readonly TablePanel[]
  isGM: boolean
  panel: PanelKey | null
  view: 'map' | 'chat'
  onPanel: (key: PanelKey) => void
  onView: (view: 'map' | 'chat') => void
  onDetails: () => void
  onLeave: () => void
}) {
  const narrow = useMedia(NARROW)
  const [more, setMore] = useState(false)
  if (!narrow) return null

  const go = (act: () => void) => () => {
    setMore(false)
    act()
  }
  const inMenu = panels.filter((each) => each.more)
  const menuPanel = inMenu.some(({ key, gmOnly }) => gmOnly && key === panel)
  return (
    <>
      {more && (
        <div className="more-menu" role="menu" data-layer aria-label="More">
          {inMenu.map(({ key, gmOnly, more: words }) =>
            gmOnly ? <MenuItem key={key} words={words} onClick={go(() => onPanel(key))} /> : null,
          )}
          <MenuItem words={`🪑 At the table${isGM ? ' & settings' : ''}`} onClick={go(onDetails)} />
          {inMenu.map(({ key, gmOnly, more: words }) =>
            gmOnly ? null : <MenuItem key={key} words={words} onClick={go(() => onPanel(key))} />,
          )}
          <div className="more-row" role="none">
            <ThemeToggle />
            <Button role="menuitem" look="quiet" onClick={onLeave}>
              Leave
            </Button>
          </div>
        </div>
      )}
      <nav className="bottom-bar" aria-label="Parts of the table">
        <Part
          icon="🗺️"
          name="Map"
          on={panel === null && view === 'map'}
          onClick={go(() => onView('map'))}
        />
        <Part
          icon="💬"
          name="Chat"
          on={panel === null && view === 'chat'}
          onClick={go(() => onView('chat'))}
        />
        {panels.map(({ key, icon, name }) =>
          icon && name ? (
            <Part
              key={key}
              icon={icon}
              name={name}
              on={panel === key}
              onClick={go(() => onPanel(key))}
            />
          ) : null,
        )}
        <Part
          icon="⋯"
          name="More"
          on={more || menuPanel}
          expanded={more}
          onClick={() => setMore(!more)}
        />
      </nav>
    </>
  )
}

function MenuItem({ words, onClick }: { words: string | undefined; onClick: () => void }) {
  return (
    <button type="button" role="menuitem" onClick={onClick}>
      {words}
    </button>
  )
}

function Part({
  icon,
  name,
  on,
  expanded,
  onClick,
}: {
  icon: string
  name: string
  on: boolean
  expanded?: boolean
  onClick: () => void
}) {
  return (
    <button
      type="button"
      aria-current={on ? 'true' : undefined}
      aria-expanded={expanded}
      aria-haspopup={expanded === undefined ? undefined : 'menu'}
      onClick={onClick}
    >
      <i aria-hidden="true">{icon}</i>
      {name}
    </button>
  )
}
