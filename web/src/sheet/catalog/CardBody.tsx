import { LongTexts } from './LongTexts.tsx'
import './CardBody.css'

/** What a card says, whether it lies on the sheet or was shared into the chat. */
export function CardBody({
  facts,
  texts,
}: {
  facts: readonly { name: string; value: string }[]
  texts: readonly { name: string; text: string }[]
}) {
  return (
    <>
      {facts.length > 0 && (
        <dl className="card-facts">
          {facts.map(({ name, value }) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      <LongTexts texts={texts} />
      {texts.length === 0 && <p className="card-silent">No description for this one.</p>}
    </>
  )
}
