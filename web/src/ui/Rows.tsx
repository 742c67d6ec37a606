import type { ReactNode } from 'react'
import './Rows.css'

/** A list of things, each a `Row` or a `PickRow`. */
export function Rows({ label, children }: { label: string; children: ReactNode }) {
  return (
    <ul className="rows" aria-label={label}>
      {children}
    </ul>
  )
}

interface Thing {
  name: ReactNode
  facts?: ReactNode
}

/** One line of name, one of facts, and at its end what can be done with it. */
export function Row({ name, facts, children }: Thing & { children?: ReactNode }) {
  return (
    <li>
      <div>
        <b>{name}</b>
        {facts && <small>{facts}</small>}
      </div>
      {children}
    </li>
  )
}

/** A thing that is taken by a press anywhere on its row. */
export function PickRow({ name, facts, onPick }: Thing & { onPick: () => void }) {
  return (
    <li>
      <button type="button" className="row-pick" onClick={onPick}>
        <b>{name}</b>
        {facts && <small>{facts}</small>}
      </button>
    </li>
  )
}
