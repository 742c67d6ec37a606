import { type ComponentType, type ReactNode, useEffect, useState } from 'react'
import './late.css'

interface Late<Props> {
  (props: Props): ReactNode
  /** Fetches it for somebody who is about to open it. */
  prepare(): void
}

/**
 * A part of the page whose script comes when it is first shown. React's own `lazy` would do, but keeps everybody
 * waiting for 300 ms, however quickly the script is there.
 */
export function late<Props extends object>(load: () => Promise<ComponentType<Props>>): Late<Props> {
  let code: ComponentType<Props> | null = null
  const fetched = async () => {
    code ??= await load()
    return code
  }
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each part, as `lazy` is
  function Late(props: Props) {
    const [Part, setPart] = useState(() => code)
    const [fault, setFault] = useState<unknown>(null)
    useEffect(() => {
      if (!Part) fetched().then((part) => setPart(() => part), setFault)
    }, [Part])
    // To whoever holds the place of this part.
    if (fault) throw fault
    if (Part) return <Part {...props} />
    return (
      <p className="waiting" role="status">
        One moment…
      </p>
    )
  }
  // What doesn't come now is asked for again when it is shown.
  return Object.assign(Late, { prepare: () => void fetched().catch(() => {}) })
}
