// From a section's type, as a game system names it, to what draws it. A type that isn't here draws nothing.
import type { ComponentType } from 'react'
import { BrowseSection } from './catalog/BrowseSection.tsx'
import { ChoiceDetail } from './fields/ChoiceDetail.tsx'
import { CurrencySection } from './fields/CurrencySection.tsx'
import { FieldGroup } from './fields/FieldGroup.tsx'
import { IdentitySection } from './fields/IdentitySection.tsx'
import { NotesSection } from './fields/NotesSection.tsx'
import { RidersSection } from './fields/RidersSection.tsx'
import { ColumnsSection, StackSection } from './layout-sections.tsx'
import { ListSection } from './list/ListSection.tsx'
import { AttributeBlock } from './numbers/AttributeBlock.tsx'
import { CheckList } from './numbers/CheckList.tsx'
import { ResourcesSection } from './numbers/ResourcesSection.tsx'
import { SkillList } from './numbers/SkillList.tsx'
import { StatRow } from './numbers/StatRow.tsx'
import { SectionBoundary } from './SectionBoundary.tsx'
import { FeaturesSection } from './spells/FeaturesSection.tsx'
import type { SectionProps } from './types.ts'

export const sectionRegistry: Record<string, ComponentType<SectionProps>> = {
  columns: ColumnsSection,
  stack: StackSection,
  identity: IdentitySection,
  resourceBar: ResourcesSection,
  statRow: StatRow,
  attributeBlock: AttributeBlock,
  checkList: CheckList,
  skillList: SkillList,
  fieldGroup: FieldGroup,
  notes: NotesSection,
  list: ListSection,
  browse: BrowseSection,
  features: FeaturesSection,
  currency: CurrencySection,
  choiceDetail: ChoiceDetail,
  riders: RidersSection,
}

export function renderSection(props: SectionProps) {
  const Section = Object.hasOwn(sectionRegistry, props.section.type)
    ? sectionRegistry[props.section.type]
    : undefined
  return Section ? (
    <SectionBoundary {...props}>
      <Section {...props} />
    </SectionBoundary>
  ) : null
}
