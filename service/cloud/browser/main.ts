import { fill, make, part } from '../../../ground/browser/elements.ts'
import { read } from '../../../ground/browser/requests.ts'
import { handOver } from './hand-over.ts'
import { keptCards } from './kept.ts'
import { signInCard } from './sign-in.ts'

const view = part('view', HTMLElement)
const handed = handOver(part('handed', HTMLElement), () => signedIn, load)
let signedIn = false

async function load(): Promise<void> {
  const answer = await read('/api/cloud')
  signedIn = !('error' in answer)
  if (!('error' in answer)) fill(view, ...keptCards(answer, load))
  else if (answer.status === 401) fill(view, signInCard(welcome))
  else fill(view, make('p', { class: 'notice', 'data-look': 'bad', role: 'alert' }, answer.error))
}

async function welcome(): Promise<void> {
  await load()
  handed.welcome()
}

load().finally(handed.listen)
