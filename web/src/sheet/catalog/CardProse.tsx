import './CardProse.css'

/** Long texts: the first needs no heading, each later one stands under its name. */
export function CardProse({ prose }: { prose: readonly { name: string; text: string }[] }) {
  return prose.map(({ name, text }, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text is known by its place
    <section className="card-prose" key={place}>
      {place > 0 && name && <h4 className="label">{name}</h4>}
      <p>{text}</p>
    </section>
  ))
}
