import { button } from '../../../ground/browser/button.ts'
import { make } from '../../../ground/browser/elements.ts'
import { post } from '../../../ground/browser/requests.ts'
import { toast } from '../../../ground/browser/toast.ts'
import { underWay } from '../../../ground/browser/under-way.ts'
import type { ForumFront, ShopRequestView } from '../../../protocol/forum.ts'

type Vote = Pick<ShopRequestView, 'votes' | 'voted'>

/** One vote each, and everybody may take theirs back. */
export function voteBox(id: string, request: ShopRequestView, info: ForumFront): HTMLElement {
  const isClosed = request.status === 'declined' || request.status === 'added'
  const count = make('b')
  const cast = async () => {
    const answer = await post('/api/community/vote', { id })
    if ('error' in answer) toast(answer.error)
    else show(answer)
  }
  const vote = button('plain', '', () => underWay(vote, cast))

  function show({ votes, voted }: Vote): void {
    count.textContent = String(votes)
    vote.textContent = voted ? '▲ Voted' : '▲ Vote'
    vote.ariaPressed = String(voted)
  }

  show(request)
  vote.disabled = !info.signedIn || isClosed
  if (!info.signedIn) vote.title = 'Sign in to vote'
  else if (isClosed) vote.title = 'Voting on this one has closed'
  else vote.title = 'One vote each. Press again to take it back.'
  return make('div', { class: 'vote' }, count, vote)
}
