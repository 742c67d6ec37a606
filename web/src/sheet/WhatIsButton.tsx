import './WhatIsButton.css'

/** Opens what the rules say of a thing, without pressing the row it stands in. */
export function WhatIsButton({ label, onOpen }: { label: string; onOpen: () => void }) {
  const question = `What is ${label}?`
  return (
    <button
      type="button"
      className="what-is"
      aria-label={question}
      title={question}
      onClick={(event) => {
        event.stopPropagation()
        onOpen()
      }}
    >
      ?
    </button>
  )
}
