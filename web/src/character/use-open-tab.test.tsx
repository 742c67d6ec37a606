import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { FocusContext, type FocusTarget } from '../sheet/types.ts'
import { answered, STORED } from './fixtures/stored.ts'
import { useOpenTab } from './use-open-tab.ts'

const TABS = [
  { name: 'Play', sections: [{ type: 'list', list: 'gear', only: { kind: ['Consumable'] } }] },
  { name: 'Gear', sections: [{ type: 'list', list: 'gear' }] },
]
const { sheet } = answered(STORED)

function OpenTab() {
  const [open] = useOpenTab('small', TABS, sheet, true)
  return TABS[open]?.name
}

test('a link in the chat turns the sheet before any section of the open tab can follow it', () => {
  const focus: FocusTarget = { kind: 'row', list: 'gear', index: 0 }
  const drawn = renderToStaticMarkup(
    <FocusContext value={{ share: null, focus, clearFocus() {} }}>
      <OpenTab />
    </FocusContext>,
  )
  expect(drawn).toBe('Gear')
})
