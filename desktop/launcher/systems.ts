import { make, part } from '../../ground/browser/elements.ts'
import type { PackProblem, PackVerdict, Refused } from '../bridge-contract.ts'
import { answered, app, reason } from './app.ts'
import { refill } from './refill.ts'
import { sheet } from './sheet.ts'
import { showError } from './show-error.ts'

const dialog = part('systems', HTMLDialogElement)
const summary = part('systems-summary', HTMLElement)
const nameField = part('system-name', HTMLInputElement)
const makeButton = part('make-system', HTMLButtonElement)
const error = part('system-error', HTMLElement)

export function startSystems(): void {
  sheet(dialog)
  part('open-systems', HTMLButtonElement).addEventListener('click', () => {
    dialog.showModal()
    drawSystems()
  })
  part('systems-folder', HTMLButtonElement).addEventListener('click', () =>
    answered(app.systems.showFolder()),
  )
  part('new-system', HTMLFormElement).addEventListener('submit', (event) => {
    event.preventDefault()
    makeSystem()
  })
  app.systems.onChanged(drawSystems)
  drawSystems()
}

async function drawSystems(): Promise<void> {
  const list = await answered(app.systems.list())
  const yours = list?.yours ?? []
  refill(part('your-systems', HTMLElement), ...yours.map(systemRow))
  refill(part('built-in-systems', HTMLElement), ...(list?.builtIn ?? []).map(systemRow))
  part('no-systems', HTMLElement).hidden = yours.length > 0
  const broken = yours.filter(({ ok }) => !ok).length
  summary.dataset.look = broken > 0 ? 'bad' : 'plain'
  summary.textContent = summaryOf(yours.length, broken)
}

function summaryOf(yours: number, broken: number): string {
  if (broken > 0) return `${broken} of yours need${broken === 1 ? 's' : ''} fixing.`
  return yours > 0 ? `You have made ${yours}.` : 'The rules your games are played with.'
}

function systemRow(system: PackVerdict): HTMLLIElement {
  const { ok, name, version, problems, more = 0 } = system
  const [label, open] = actionFor(system)
  return make(
    'li',
    {},
    make('b', {}, ok && version ? `${name}  ·  v${version}` : name),
    make(
      'button',
      { type: 'button', class: 'button', 'data-look': 'link', 'data-id': system.file, click: open },
      label,
    ),
    make('span', { class: ok ? 'works' : 'broken' }, ok ? 'works' : 'needs fixing'),
    problems.length > 0 &&
      make(
        'div',
        { class: 'problems' },
        ...problems.map((problem) => make('p', {}, lineOf(problem))),
        more > 0 &&
          make('p', {}, `…and ${more} more. Fixing the first usually clears some of the rest.`),
      ),
  )
}

function lineOf({ line, message }: PackProblem): string {
  return line ? `Line ${line}: ${message}` : message
}

function actionFor({ source, readable, id, file }: PackVerdict): [string, () => void] {
  // The editor's first page, where a game that works can be copied.
  if (source !== 'yours') return ['Make my own version', () => open(app.systems.edit('start'))]
  if (readable === false) return ['Fix the file', () => open(app.systems.open(file))]
  return ['Edit', () => open(id ? app.systems.edit(id) : app.systems.open(file))]
}

async function open(opening: Promise<{ ok: true } | Refused>): Promise<void> {
  showError(error)
  const answer = await answered(opening)
  if (!answer?.ok) showError(error, reason(answer, 'That didn’t work.'))
}

async function makeSystem(): Promise<void> {
  const name = nameField.value.trim()
  if (!name) return showError(error, 'Give it a name first.')
  makeButton.disabled = true
  const made = await answered(app.systems.create(name, part('pool', HTMLInputElement).checked))
  makeButton.disabled = false
  if (!made?.ok) return showError(error, reason(made, 'That didn’t work.'))
  // It is made, even where the editor didn’t open.
  showError(error, made.note)
  nameField.value = ''
  await drawSystems()
}
