export type Posted<Answer = Record<string, unknown>> = Partial<Answer> & { status: number }

/** Resolves with refusals too, by their status; rejects only when nobody answers. A blob is JSON already. */
export async function postJson<Answer = Record<string, unknown>>(
  address: string,
  body: unknown,
): Promise<Posted<Answer>> {
  const answer = await fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: body instanceof Blob ? body : JSON.stringify(body),
  })
  const fields: Partial<Answer> = await answer.json().catch(() => ({}))
  return { ...fields, status: answer.status }
}
