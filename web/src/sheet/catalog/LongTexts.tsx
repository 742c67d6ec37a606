import './LongTexts.css'

/** What the rules say of a thing: the first text needs no heading, each later one stands under its name. */
export function LongTexts({ texts }: { texts: readonly { name: string; text: string }[] }) {
  return texts.map(({ name, text }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text is known by its place
    <section className="long-text" key={place}>
      {place > 0 && name && <h3 className="label">{name}</h3>}
      <p>{text}</p>
    </section>
  ))
}
