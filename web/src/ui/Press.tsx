import { type ComponentProps, createContext, useContext, useLayoutEffect, useRef } from 'react'
import { passFocusOn } from './pass-focus-on.ts'
import { useUnderWay } from './use-under-way.ts'
import './Press.css'

/** Whether the table can be asked for anything. */
export const HasLine = createContext(true)

export interface PressProps extends ComponentProps<'button'> {
  /** It asks something of the table, and is off while there is no line to it. */
  asks?: boolean
  /** Off for a moment, as while something beside it is under way. Unlike `disabled`, this leaves it the focus. */
  off?: boolean
  /** What it opened, such as a menu, has sent something. */
  'aria-busy'?: boolean
}

/**
 * The bare button under every other. Until what it sent has come to its end, it shows that this is on its way, and
 * another press does nothing.
 */
export function Press({ asks = false, off = false, onClick, ...rest }: PressProps) {
  const hasLine = useContext(HasLine)
  const form = useContext(FormState)
  const [underWay, attempt] = useUnderWay()
  const ofForm = rest.type === 'submit' ? form : 'ready'
  const pressed = useRef<HTMLElement>(null)
  useLayoutEffect(
    () => () => {
      // Some go once they are pressed, others with the table’s answer, as the end of a turn does.
      if (pressed.current) passFocusOn(pressed.current)
    },
    [],
  )
  const waits = underWay || ofForm === 'under way' || rest['aria-busy'] === true
  const isOff = off || waits || ofForm === 'off' || (asks && !hasLine)
  return (
    <button
      type="button"
      {...rest}
      aria-disabled={isOff || undefined}
      aria-busy={waits || undefined}
      data-off={isOff || undefined}
      onClick={(event) => {
        if (isOff) event.preventDefault()
        else {
          pressed.current = event.currentTarget
          attempt(() => onClick?.(event))
        }
      }}
    />
  )
}

const FormState = createContext<'ready' | 'off' | 'under way'>('ready')

/** A form that asks something of the table. Its submit button does as a `Press`, and so does the Enter key. */
export function AskForm({
  onSubmit,
  ...rest
}: Omit<ComponentProps<'form'>, 'onSubmit'> & { onSubmit: () => unknown }) {
  const hasLine = useContext(HasLine)
  const [underWay, attempt] = useUnderWay()
  const form = useRef<HTMLFormElement>(null)
  useLayoutEffect(() => {
    const { current } = form
    return () => {
      if (current) passFocusOn(current)
    }
  }, [])
  return (
    <FormState value={underWay ? 'under way' : hasLine ? 'ready' : 'off'}>
      <form
        {...rest}
        ref={form}
        onSubmit={(event) => {
          event.preventDefault()
          if (hasLine) attempt(onSubmit)
        }}
      />
    </FormState>
  )
}
