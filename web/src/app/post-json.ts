import { isRecord } from '../stored/storage.ts'

export type Posted = Record<string, unknown> & { status: number }

/** Resolves with refusals too, by their status; rejects only when nobody answers. */
export async function postJson(address: string, body: unknown): Promise<Posted> {
  const answer = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })
  const fields: unknown = await answer.json().catch(() => null)
  return { ...(isRecord(fields) ? fields : {}), status: answer.status }
}
