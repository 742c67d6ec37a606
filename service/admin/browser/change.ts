import { post } from '../../../ground/browser/requests.ts'
import type { DeskPosts } from '../../../protocol/admin.ts'
import type { Desk } from './desk.ts'
import { problem } from './tell.ts'

type Changes = Omit<DeskPosts['/admin/api/account']['sent'], 'id'>

/** Changes an account, and answers whether it was, once everything is drawn. */
export async function change({ refresh }: Desk, id: string, changes: Changes): Promise<boolean> {
  const answer = await post('/admin/api/account', { id, ...changes })
  if ('error' in answer) {
    problem(answer.error)
    return false
  }
  await refresh()
  return true
}
