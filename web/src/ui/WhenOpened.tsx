import { type ReactNode, useEffect, useState } from 'react'
import './WhenOpened.css'

type Draw<Props> = (props: Props) => ReactNode

/** A part of the page whose code is fetched when somebody first opens it. */
export interface LatePart<Props> {
  code: Draw<Props> | null
  fetch(): Promise<Draw<Props>>
}

export function latePart<Props>(load: () => Promise<Draw<Props>>): LatePart<Props> {
  const part: LatePart<Props> = {
    code: null,
    async fetch() {
      part.code = await load()
      return part.code
    },
  }
  return part
}

export function WhenOpened<Props extends object>({
  part,
  props,
}: {
  part: LatePart<Props>
  props: Props
}) {
  const [Code, setCode] = useState(() => part.code)
  const [failed, setFailed] = useState(false)
  useEffect(() => {
    if (part.code) return
    let wanted = true
    part.fetch().then(
      (code) => {
        if (wanted) setCode(() => code)
      },
      () => {
        if (wanted) setFailed(true)
      },
    )
    return () => {
      wanted = false
    }
  }, [part])
  if (Code) return <Code {...props} />
  return (
    <p className="when-opened hint" role="status">
      {failed ? 'This part of the page didn’t arrive. Load the page again.' : 'One moment…'}
    </p>
  )
}
