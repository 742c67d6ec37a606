import { useState } from 'react'
import { itemFacts, longTexts } from '../../../../protocol/index.ts'
import { Dialog } from '../../ui/Dialog.tsx'
import type { PackFile, PackListFile } from '../pack-file.ts'
import { CardBody } from './CardBody.tsx'
import { type CardRow, pictureAddress } from './picture-address.ts'
import { ShareButton } from './ShareButton.tsx'
import { useShare } from './use-share.ts'
import './ItemCard.css'

interface CardProps {
  list: PackListFile
  row: CardRow
  pack: PackFile
  onClose: () => void
  onShare?: (() => Promise<unknown>) | undefined
}

/** What there is to know of one thing: a row of the character, or an entry of the book. */
export function ItemCard({
  row,
  ...rest
}: Omit<CardProps, 'row'> & { row: CardProps['row'] | null }) {
  return row && <OpenCard {...rest} row={row} />
}

/** Apart, so that what became of sharing one card is forgotten when it closes. */
function OpenCard({ list, row, pack, onClose, onShare }: CardProps) {
  const { values } = row
  const sharing = useShare()
  const { detail, ...usual } = list
  const { state, error } = sharing.of('')
  return (
    <Dialog
      title={String(values.name || 'Item')}
      onClose={onClose}
      actions={onShare && <ShareButton state={state} onShare={() => sharing.share('', onShare)} />}
    >
      <Picture address={pictureAddress(pack, list, row)} />
      {error && <p role="alert">{error}</p>}
      <CardBody
        facts={itemFacts(list, values)}
        texts={longTexts(Array.isArray(detail) ? list : usual, values)}
      />
    </Dialog>
  )
}

/** One that can't be loaded is left out. */
function Picture({ address }: { address: string | null }) {
  const [failed, setFailed] = useState(false)
  if (address === null || failed) return null
  return <img className="item-picture" src={address} alt="" onError={() => setFailed(true)} />
}
