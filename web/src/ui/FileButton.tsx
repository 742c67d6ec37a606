import { type RefObject, useRef } from 'react'
import { Button, type ButtonProps } from './Button.tsx'

interface Choice {
  accept: string
  onFile: (file: File) => void
}

/** Lets somebody choose a file from their device. */
export function FileButton({ accept, onFile, ...rest }: Omit<ButtonProps, 'onClick'> & Choice) {
  const chooser = useRef<HTMLInputElement>(null)
  return (
    <>
      <Button {...rest} onClick={() => chooser.current?.click()} />
      <FileChooser ref={chooser} accept={accept} onFile={onFile} />
    </>
  )
}

/** Out of sight, until something else on the page clicks it. */
export function FileChooser({
  ref,
  accept,
  onFile,
}: Choice & { ref: RefObject<HTMLInputElement | null> }) {
  return (
    <input
      ref={ref}
      type="file"
      hidden
      accept={accept}
      onChange={({ target }) => {
        const [file] = target.files ?? []
        // The same file may be chosen again.
        target.value = ''
        if (file) onFile(file)
      }}
    />
  )
}
