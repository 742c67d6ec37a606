import { useState } from 'react'
import type { SheetFeature } from '../../../../engine/types.ts'
import { useShare } from '../catalog/use-share.ts'
import { isWanted } from '../list/order.ts'
import { textOption } from '../options.ts'
import { SectionHeading } from '../SectionHeading.tsx'
import { type SectionProps, useFocus } from '../types.ts'
import { Feature } from './Feature.tsx'
import { FeatureUses } from './FeatureUses.tsx'
import { featureId, useFocusedFeature } from './use-focused-feature.ts'
import './FeaturesSection.css'

/** What a character can do because of its choices, by the level that brought it. */
export function FeaturesSection({ section, ...context }: SectionProps) {
  const { only, flat, showCost } = section
  const set = context.sheet.features.find(({ key }) => key === section.set)
  const items = set?.items.filter((item) => isWanted(only, item)) ?? []
  const [open, setOpen] = useState<string | null>(null)
  const sharing = useShare()
  const { share } = useFocus()
  useFocusedFeature(set?.key, items, setOpen)
  if (!set || (only && items.length === 0)) return null

  const name = textOption(section.name) ?? set.name
  return (
    <section className="features" aria-label={name}>
      <SectionHeading text={name} />
      {items.length === 0 && (
        <p className="hint">Nothing yet — choose a class on the Character tab.</p>
      )}
      {partsOf(items, flat === true).map(({ heading, features }) => (
        <div key={heading}>
          {heading && <h4 className="label">{heading}</h4>}
          <ul>
            {features.map((item) => (
              <li key={item.key}>
                <Feature
                  id={featureId(set.key, item.key)}
                  feature={item}
                  cost={showCost === true ? item.actionType : undefined}
                  isOpen={open === item.key}
                  onToggle={() => setOpen(open === item.key ? null : item.key)}
                  sharing={sharing.of(item.key)}
                  onShare={
                    share &&
                    (() =>
                      sharing.share(item.key, () =>
                        share({ kind: 'feature', set: set.key, key: item.key }),
                      ))
                  }
                />
                {typeof item.resource === 'string' && (
                  <FeatureUses {...context} resource={item.resource} />
                )}
              </li>
            ))}
          </ul>
        </div>
      ))}
      {!only && set.next.length > 0 && (
        <p className="hint">
          Next level brings: <b>{set.next.map((feature) => feature.name).join(', ')}</b>
        </p>
      )}
      {!only && set.hint && <p className="hint">{set.hint}</p>}
    </section>
  )
}

function partsOf(items: readonly SheetFeature[], flat: boolean) {
  if (flat) return items.length > 0 ? [{ heading: '', features: items }] : []
  return [...new Set(items.map(({ level }) => level))].map((level) => ({
    heading: `Level ${level}`,
    features: items.filter((item) => item.level === level),
  }))
}
