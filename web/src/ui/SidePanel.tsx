import { type ReactNode, useEffect, useLayoutEffect, useRef } from 'react'
import { Button } from './Button.tsx'
import { useKeyboardFocus } from './use-keyboard-focus.ts'
import './SidePanel.css'

/** What lies beside the table: a header, tabs where it has any, one scrolling body, and what always stands under it. */
export function SidePanel({
  label,
  head,
  closeLabel,
  onClose,
  tabs,
  tab,
  foot,
  wide = false,
  takesFocus = false,
  keeps = false,
  children,
}: {
  label: string
  head: ReactNode
  closeLabel: string
  /** Without it, the panel is a part of the page that stays. */
  onClose?: (() => void) | undefined
  tabs?: ReactNode
  /** Each begins at its top, however far the last one was read. */
  tab?: number
  foot?: ReactNode
  /** Takes more of the screen, where there is much to compare. */
  wide?: boolean
  /** It stands where something else had the focus. */
  takesFocus?: boolean
  /** What is typed in it is saved by itself. */
  keeps?: boolean
  children: ReactNode
}) {
  const panel = useRef<HTMLElement>(null)
  const header = useRef<HTMLElement>(null)
  useKeyboardFocus(panel, takesFocus)
  const body = useRef<HTMLDivElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tab has another top
  useLayoutEffect(() => {
    body.current?.scrollTo(0, 0)
    // In a low window the panel itself scrolls. Its header stays away once it has gone.
    const gone = Math.min(panel.current?.scrollTop ?? 0, header.current?.offsetHeight ?? 0)
    panel.current?.scrollTo(0, gone)
  }, [tab])
  /** How far the panel and its body were read when it was closed. */
  const left = useRef<[number, number]>(undefined)
  useLayoutEffect(() => {
    const [whole, part] = [panel.current, body.current]
    return () => {
      left.current = [whole?.scrollTop ?? 0, part?.scrollTop ?? 0]
    }
  }, [])
  // After the effects of what is open in it, which brings itself into view again.
  useEffect(() => {
    if (!left.current) return
    panel.current?.scrollTo(0, left.current[0])
    body.current?.scrollTo(0, left.current[1])
  }, [])
  return (
    <aside
      ref={panel}
      className="side-panel"
      data-layer
      data-wide={wide || undefined}
      data-kept={keeps || undefined}
      aria-label={label}
      tabIndex={-1}
    >
      <header ref={header}>
        {head}
        {onClose && (
          <Button look="quiet" size="icon" aria-label={closeLabel} onClick={onClose}>
            ✕
          </Button>
        )}
      </header>
      {tabs}
      <div ref={body} className="side-panel-body">
        {children}
      </div>
      {foot && <footer>{foot}</footer>}
    </aside>
  )
}
