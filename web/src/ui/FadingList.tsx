import { type ReactNode, useEffect, useRef } from 'react'
import './FadingList.css'

/** A scrolling list whose edges fade where there is more of it. */
export function FadingList({ children }: { children: ReactNode }) {
  const list = useRef<HTMLDivElement>(null)
  const rows = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const { current: outer } = list
    const { current: inner } = rows
    if (!outer || !inner) return
    const fade = () => {
      const left = outer.scrollHeight - outer.clientHeight - outer.scrollTop
      outer.toggleAttribute('data-more-above', outer.scrollTop > 1)
      outer.toggleAttribute('data-more-below', left > 1)
    }
    // Tells of the first size too, so nothing has to be worked out before.
    const sizes = new ResizeObserver(fade)
    sizes.observe(outer)
    sizes.observe(inner)
    outer.addEventListener('scroll', fade, { passive: true })
    return () => {
      sizes.disconnect()
      outer.removeEventListener('scroll', fade)
    }
  }, [])
  return (
    <div ref={list} className="fading-list">
      <div ref={rows}>{children}</div>
    </div>
  )
}
