import { expect, test, vi } from 'vitest'
import { MemoryMailer } from '../mail/mailer.ts'
import { makePost } from './post.ts'

test('a mail is in the outbox when the provider refuses it, or hasn’t taken it before the server stops', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const provider = {
    send: ({ to }: { to: string }) =>
      to === 'ann'
        ? Promise.resolve()
        : to === 'bea'
          ? Promise.reject('full')
          : new Promise<void>(() => {}),
  }
  const outbox = new MemoryMailer()
  const { post, flush } = makePost(provider, outbox)
  for (const to of ['ann', 'bea', 'cid']) post({ to, subject: 'Hello', text: '' })
  const kept = () => outbox.sent.map(({ to }) => to)
  await expect.poll(kept).toEqual(['bea'])
  flush()
  expect(kept()).toEqual(['bea', 'cid'])
})
