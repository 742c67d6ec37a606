export function SectionHeading({ text }: { text: string | undefined }) {
  return text ? <h3 className="label section-heading">{text}</h3> : null
}
