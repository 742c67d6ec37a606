import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import './late.css'

/**
 * A part of the page whose script comes when it is first shown. React's own `lazy` would do, but keeps everybody
 * waiting for 300 ms, however quickly the script is there.
 */
export function late<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): (props: Props) => ReactNode {
  let code: ComponentType<Props> | null = null
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each part, as `lazy` is
  return function Late(props: Props) {
    const [Part, setPart] = useState(() => code)
    const [fault, setFault] = useState<unknown>(null)
    useEffect(() => {
      if (code) return
      load().then((part) => {
        code = part
        setPart(() => part)
      }, setFault)
    }, [])
    // To whoever holds the place of this part.
    if (fault) throw fault
    return Part ? <Part {...props} /> : <Waiting />
  }
}

export function Waiting() {
  return (
    <p className="waiting" role="status">
      One moment…
    </p>
  )
}
