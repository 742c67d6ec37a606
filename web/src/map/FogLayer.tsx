import { memo, useEffect, useRef } from 'react'
import type { Polygon } from '../../../protocol/index.ts'
import { useSettings } from '../stored/settings.ts'
import { drawFogMask } from './fogMask.ts'
import './FogLayer.css'

/** Covers the whole map until it has worked out what can be seen. */
export const FogLayer = memo(function FogLayer({
  fog,
  aspect,
}: {
  fog: Polygon[]
  aspect: number
}) {
  const layer = useRef<HTMLDivElement>(null)
  const mask = useRef('')
  const { effects, intensity } = useSettings().settings

  useEffect(() => {
    let wanted = true
    const show = (drawn: string) => {
      if (!wanted) return URL.revokeObjectURL(drawn)
      if (layer.current) layer.current.style.maskImage = drawn && `url(${drawn})`
      URL.revokeObjectURL(mask.current)
      mask.current = drawn
    }
    if (fog.length === 0) show('')
    else drawFogMask(fog, aspect).then(show, console.error)
    return () => {
      wanted = false
    }
  }, [fog, aspect])
  useEffect(() => () => URL.revokeObjectURL(mask.current), [])

  return (
    <div ref={layer} className="fog">
      {effects && intensity === 'full' && (
        <div className="fog-smoke">
          <i />
          <i />
          <i />
        </div>
      )}
    </div>
  )
})
