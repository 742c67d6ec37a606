// Nobody waits for what they don't open: the builder, the GM's panels, the splash and the music are fetched when
// somebody first wants them.
import { type ComponentType, type ReactNode, useContext, useEffect, useState } from 'react'
import { loadAnewIfNewer } from './newer-page.ts'
import { HasLine } from './Press.tsx'
import './late.css'

const WAITING = (
  <p className="waiting" role="status">
    One moment…
  </p>
)

/** In milliseconds. */
const AGAIN_AFTER = 1500

interface Late<Props> {
  (props: Props): ReactNode
  /** Fetches it for somebody who is about to open it. */
  prepare(): void
}

/**
 * A part of the page whose script comes when it is first shown. React's own `lazy` would do, but keeps everybody
 * waiting for 300 ms, however quickly the script is there.
 */
export function late<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
  waiting: ReactNode = WAITING,
): Late<Props> {
  let code: ComponentType<Props> | null = null
  const fetched = async () => {
    code ??= await load().catch((fault) => {
      void loadAnewIfNewer()
      throw fault
    })
    return code
  }
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each part, as `lazy` is
  function Late(props: Props) {
    const [Part, setPart] = useState(() => code)
    const [fault, setFault] = useState<unknown>(null)
    const hasLine = useContext(HasLine)
    useEffect(() => {
      // The script is fetched over the next line.
      if (Part || !hasLine) return
      let wanted = true
      const fetchTwice = async () => {
        const part = await fetched().catch(async () => {
          // The line may be gone without the page knowing yet.
          await new Promise((resolve) => setTimeout(resolve, AGAIN_AFTER))
          return wanted ? fetched() : null
        })
        if (part) setPart(() => part)
      }
      fetchTwice().catch((reason) => wanted && setFault(reason))
      return () => {
        wanted = false
      }
    }, [Part, hasLine])
    // `LatePanel` catches it.
    if (fault) throw fault
    return Part ? <Part {...props} /> : waiting
  }
  // What doesn't come now is asked for again when it is shown.
  return Object.assign(Late, { prepare: () => void fetched().catch(() => {}) })
}

/** For what the page can do without: where its script doesn't come, nothing is shown. */
export const spare =
  <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  (): Promise<ComponentType<Props>> =>
    load().catch(() => () => null)

const ahead: (() => Promise<unknown>)[] = []

/** For what people open in the middle of a game, when there may be no line to fetch it over. */
export function soon<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): () => Promise<ComponentType<Props>> {
  ahead.push(load)
  return load
}

/** Fetches all of that while nobody waits for anything. */
export function fetchAhead(): void {
  for (const load of ahead) load().catch(() => {})
}
