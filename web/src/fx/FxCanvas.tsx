import { memo, useEffect, useRef } from 'react'
import { onFx } from '../table/fx.ts'
import { FxLayer } from './fx-layer.ts'
import './FxCanvas.css'

/** Attacks and spells over all that lies on the map. It is drawn once; what flies never redraws it. */
export const FxCanvas = memo(function FxCanvas() {
  const ref = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const canvas = ref.current
    if (!canvas) return
    const layer = new FxLayer(canvas)
    const stop = onFx((effect) => {
      layer.resize(canvas.clientWidth, canvas.clientHeight)
      layer.play(effect)
    })
    return () => {
      stop()
      layer.destroy()
    }
  }, [])
  return <canvas ref={ref} className="fx" width={0} height={0} />
})
