// The two sections that hold others.
import { sectionsOf } from './options.ts'
import { renderSection } from './section-registry.tsx'
import './layout-sections.css'
import type { SectionProps } from './types.ts'

function Nested(props: SectionProps) {
  // The layout is a fixed list: a section is known by its place in it.
  return sectionsOf(props.section.of).map((section, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the place is the identity
    <div key={place} className="sheet-section">
      {renderSection({ ...props, section })}
    </div>
  ))
}

/** Side by side; one under another where the panel is narrow. */
export function ColumnsSection(props: SectionProps) {
  if (sectionsOf(props.section.of).length === 0) return null
  return (
    <div className="section-columns">
      <Nested {...props} />
    </div>
  )
}

export function StackSection(props: SectionProps) {
  return (
    <div className="section-stack">
      <Nested {...props} />
    </div>
  )
}
