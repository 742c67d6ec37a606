import { memo, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { Polygon } from '../../../protocol/index.ts'
import { useSettings } from '../stored/settings.ts'
import { useMedia } from '../ui/use-media.ts'
import { drawFog, drawSeen, fogSize } from './fog.ts'
import type { Extent } from './viewport.ts'

/** Smoke that takes a minute across the map needs no more steps a second. */
const SMOKE_STEP_MS = 125

/** Covers the whole map until it has worked out what is seen. */
export const FogLayer = memo(function FogLayer({
  fog,
  extent,
}: {
  fog: Polygon[]
  extent: Extent
}) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [seen, setSeen] = useState<HTMLCanvasElement | null>(null)
  const { effects, intensity } = useSettings().settings
  const smoky = effects && intensity === 'full'
  const still = useMedia('(prefers-reduced-motion: reduce)')
  const { w, h } = fogSize(extent)

  useEffect(() => {
    let wanted = true
    drawSeen(fog, extent).then((drawn) => {
      if (wanted) setSeen(drawn)
    }, console.error)
    return () => {
      wanted = false
    }
  }, [fog, extent])

  useLayoutEffect(() => {
    const pen = canvas.current?.getContext('2d')
    if (!pen) return
    const draw = () => {
      try {
        drawFog(pen, seen, smoky ? (still ? 0 : performance.now() / 1000) : null)
      } catch (fault) {
        // What can be done without is drawn last, and the table goes on without it.
        console.error(fault)
      }
    }
    draw()
    const themed = new MutationObserver(draw)
    themed.observe(document.documentElement, { attributeFilter: ['data-theme'] })
    const drift = () => {
      // What a hand moves comes first.
      if (!pen.canvas.matches('.map-window:active *')) draw()
    }
    const drifting = smoky && !still ? setInterval(drift, SMOKE_STEP_MS) : undefined
    return () => {
      themed.disconnect()
      clearInterval(drifting)
    }
  }, [seen, smoky, still])

  return <canvas ref={canvas} className="map-fog" width={w} height={h} />
})
