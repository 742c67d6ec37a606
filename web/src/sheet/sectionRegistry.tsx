// From a section's type, as a game system names it, to what draws it. A type that isn't here draws nothing.
import type { ComponentType } from 'react'
import { ColumnsSection, StackSection } from './layoutSections.tsx'
import type { SectionProps } from './types.ts'

export const sectionRegistry: Record<string, ComponentType<SectionProps>> = {
  columns: ColumnsSection,
  stack: StackSection,
}

export function renderSection(props: SectionProps) {
  const Section = Object.hasOwn(sectionRegistry, props.section.type)
    ? sectionRegistry[props.section.type]
    : undefined
  return Section ? <Section {...props} /> : null
}
