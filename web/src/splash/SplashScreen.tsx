import { type CSSProperties, useState } from 'react'
import { serviceHost } from '../service/address.ts'
import { Wordmark } from '../ui/Wordmark.tsx'
import { Die, Mark, Thumb, Trumpet } from './pictures.tsx'
import { askedFace, rollD20, rollingDie, rollSequence } from './roll.ts'
import { BEST, useSplash, WORST } from './use-splash.ts'
import './SplashScreen.css'

const TOKENS = ['R', 'M', 'G', 'K']
const CALM = '(prefers-reduced-motion: reduce)'

/** A die rolls over the mat before anybody sits down. Whatever is typed goes on to the page under it. */
export function SplashScreen() {
  const [{ face, faces, fold, calm }] = useState(setTheScene)
  const { phase, progress, killed } = useSplash(face, calm)
  if (phase === 'gone') return null
  const landed = phase !== 'rolling'
  const cheering = landed && !killed
  const { x, y, opacity, turn, scale, at } = rollingDie(progress, fold)
  const rolling: CSSProperties = {
    opacity,
    transform: `translate(${x}vmin, ${y}vmin) rotate(${turn}deg) scale(${scale})`,
  }
  return (
    <div
      className="splash"
      aria-hidden="true"
      data-fold={fold || undefined}
      data-landed={landed || undefined}
      data-lifting={phase === 'lifting' || undefined}
      // Whoever clicks it away types on in the box that had the focus.
      onMouseDown={(event) => event.preventDefault()}
    >
      {TOKENS.map((letter) => (
        <i key={letter}>{letter}</i>
      ))}
      {!fold && (
        <div className="splash-name">
          <Mark />
          <Wordmark />
          <hr />
          <p>Tabletop roleplaying, hosted by you.</p>
          <small>{serviceHost()}</small>
        </div>
      )}
      <div className="splash-throw">
        {cheering && <span className="splash-ring" />}
        <div className="splash-die" style={landed ? undefined : rolling}>
          <Die face={landed ? face : (faces[at] ?? face)} />
        </div>
        {cheering && face === BEST && (
          <>
            <Trumpet />
            <Trumpet />
            <strong>Natural 20</strong>
          </>
        )}
        {cheering && face === WORST && (
          <>
            <Thumb />
            <Thumb />
            <strong data-worst>Natural 1</strong>
          </>
        )}
      </div>
    </div>
  )
}

function setTheScene() {
  const { search } = window.location
  const face = askedFace(search) ?? rollD20()
  return {
    face,
    faces: rollSequence(face),
    fold: new URLSearchParams(search).get('splash') === 'fold',
    calm: matchMedia(CALM).matches,
  }
}
