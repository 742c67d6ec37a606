import type { CSSProperties } from 'react'
import './HealthWord.css'

/** How somebody is, in the colour that the game system gives the word. */
export function HealthWord({ word, color }: { word: string; color: string }) {
  const style: CSSProperties & Record<'--band', string> = { '--band': color }
  return (
    <span className="health-word" style={style}>
      {word}
    </span>
  )
}
