import { fill, make, part } from '../../ground/browser/elements.ts'
import { answered, app } from './app.ts'

const select = part('window-size', HTMLSelectElement)
const note = part('window-note', HTMLElement)

export async function drawWindowSize(): Promise<void> {
  select.addEventListener('change', choose)
  const known = await answered(app.windowChoices())
  if (!known) return
  const { choices, chosen, screen } = known
  fill(select, ...choices.map(({ id, label }) => make('option', { value: id }, label)))
  select.value = chosen
  note.textContent = screen.width
    ? `Your screen is ${screen.width} × ${screen.height}. Sizes bigger than it aren’t offered.`
    : 'Takes effect the next time a game window opens.'
}

async function choose(): Promise<void> {
  const answer = await answered(app.chooseWindow(select.value))
  // Whatever was kept is what the list shows.
  if (answer?.chosen) select.value = answer.chosen
  note.textContent = answer?.ok
    ? 'Saved. It takes effect the next time a game window opens.'
    : 'That could not be saved — the window will open the way it always has.'
}
