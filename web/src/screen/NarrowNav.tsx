// On narrow screens one region shows at a time, and this bar says which.
import { useState } from 'react'
import { NARROW, useMedia } from '../ui/use-media.ts'
import { MoreMenu } from './MoreMenu.tsx'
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

  const inMenu = panels.filter((each) => each.more)
  const menuPanel = inMenu.some(({ key, gmOnly }) => gmOnly && key === panel)
  const openers = (forGM: boolean) =>
    inMenu
      .filter(({ gmOnly = false }) => gmOnly === forGM)
      .map(({ key, more: words = '' }) => ({ words, act: () => onPanel(key) }))
  return (
    <>
      {more && (
        <MoreMenu
          items={[
            ...openers(true),
            { words: `🪑 At the table${isGM ? ' & settings' : ''}`, act: onDetails },
            ...openers(false),
          ]}
          onLeave={onLeave}
          onClose={() => setMore(false)}
        />
      )}
      <nav className="bottom-bar" aria-label="Parts of the table">
        <Part
          icon="🗺️"
          name="Map"
          on={panel === null && view === 'map'}
          onClick={() => onView('map')}
        />
        <Part
          icon="💬"
          name="Chat"
          on={panel === null && view === 'chat'}
          onClick={() => onView('chat')}
        />
        {/* The own character comes first here. */}
        {panels
          .toReversed()
          .map(({ key, icon, name }) =>
            icon && name ? (
              <Part
                key={key}
                icon={icon}
                name={name}
                on={panel === key}
                onClick={() => onPanel(key)}
              />
            ) : null,
          )}
        <Part
          icon="⋯"
          name="More"
          on={more || menuPanel}
          expanded={more}
          onClick={() => setMore(true)}
        />
      </nav>
    </>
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
