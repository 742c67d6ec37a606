import { isRecord, record, text } from '../../../ground/input/read.ts'
import {
  allFitting,
  isNumber,
  isText,
  membersFitting,
  orNull,
  shape,
} from '../../../ground/input/shape.ts'
import { MAX_SHOP_NAME, type PotItem, type StockLine } from '../../../protocol/index.ts'
import type { PartyStore } from '../../tables/room.ts'

const isPotItem = shape<PotItem>({
  id: isText,
  ref: orNull(isText),
  name: isText,
  quantity: isNumber,
  note: isText,
})

const isStockLine = shape<StockLine>({
  id: isText,
  ref: isText,
  list: isText,
  price: orNull(isNumber),
  left: orNull(isNumber),
})

export function partyFrom(saved: unknown): PartyStore | null {
  if (!isRecord(saved)) return null
  const shop = record(saved.shop)
  return {
    purse: membersFitting(saved.purse, isNumber),
    loot: allFitting(saved.loot, isPotItem),
    shop: {
      open: shop.open === true,
      name: text(shop.name, MAX_SHOP_NAME),
      stock: allFitting(shop.stock, isStockLine),
    },
  }
}
