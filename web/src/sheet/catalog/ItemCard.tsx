import { useState } from 'react'
import { Dialog } from '../../ui/Dialog.tsx'
import type { PackFile, PackListFile } from '../packFile.ts'
import { itemFacts, longTexts, pictureAddress } from './itemCard.ts'
import { LongTexts } from './LongTexts.tsx'
import { ShareButton } from './ShareButton.tsx'
import { useShare } from './useShare.ts'
import './ItemCard.css'

/** What there is to know of one thing: a row of the character, or an entry of the book. */
export function ItemCard({
  list,
  row,
  pack,
  onClose,
  onShare,
}: {
  list: PackListFile
  row: { values: Record<string, unknown> } | null
  pack: PackFile
  onClose: () => void
  onShare?: (() => Promise<unknown>) | undefined
}) {
  const sharing = useShare()
  if (!row) return null
  const { values } = row
  const { state, error } = sharing.of('')
  const facts = itemFacts(list, values)
  const texts = longTexts(list, values)
  return (
    <Dialog
      title={String(values.name || 'Item')}
      onClose={onClose}
      actions={onShare && <ShareButton state={state} onShare={() => sharing.share('', onShare)} />}
    >
      <Picture address={pictureAddress(pack, values)} />
      {error && <p role="alert">{error}</p>}
      {facts.length > 0 && (
        <dl className="item-facts">
          {facts.map(({ name, value }) => (
            <div key={name}>
              <dt>{name}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
      )}
      <LongTexts texts={texts} />
      {texts.length === 0 && <p className="item-silent">No description for this one.</p>}
    </Dialog>
  )
}

/** One that can't be loaded is left out. */
function Picture({ address }: { address: string | null }) {
  const [failed, setFailed] = useState(false)
  if (address === null || failed) return null
  return <img className="item-picture" src={address} alt="" onError={() => setFailed(true)} />
}
