import type { ReactNode } from 'react'
import './Field.css'
import './SearchBox.css'

/** A field to search by, and under it what was found: `Rows` as a rule. */
export function SearchBox({
  label,
  placeholder = label,
  value,
  onChange,
  beside,
  children,
}: {
  /** Also stands in the empty field, unless there are better words for that. */
  label: string
  placeholder?: string
  value: string
  onChange: (value: string) => void
  /** In one line with the field, such as how many to add. */
  beside?: ReactNode
  children?: ReactNode
}) {
  return (
    <search className="search-box">
      <div>
        <input
          className="input"
          type="search"
          aria-label={label}
          placeholder={placeholder}
          autoComplete="off"
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
        {beside}
      </div>
      {children}
    </search>
  )
}
