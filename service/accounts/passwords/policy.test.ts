import { expect, test } from 'vitest'
import { checkEmail, checkPassword, checkUsername } from './policy.ts'

const ann = { username: 'Annabel', email: 'bel.ann@example.org' }

test.each([
  ['nine lanterns under the bridge', null],
  ['🏰🐉🗝️ ein Schloß am See', null],
  ['short words', /at least 12/],
  ['🐉'.repeat(11), /at least 12/],
  [String.fromCodePoint(...Array.from({ length: 129 }, (_, i) => 0x4e00 + i)), /or fewer/],
  ['DungeonMaster1', /on lists of common/],
  ['aaaaaaaaaaaaa', /too easy/],
  ['!!Princess!!2024!!', /too easy/],
  ['lkjhgfdsapoi', /too easy/],
  ['lamp7lamp7lamp7', /too easy/],
  ['lamp7 lamp7 xy', null],
  ['my name is ANNABEL', /username or email/],
  ['bel.ann likes lanterns', /username or email/],
  ['ｑｕｏｒｖｅｌｌ lanterns', /name of this app/],
])('the password “%s” is judged', (password, problem) => {
  const { ok, problems } = checkPassword(password, ann)
  expect(ok).toBe(problem === null)
  expect(problems).toEqual(problem ? [expect.stringMatching(problem)] : [])
})

test.each([
  [' Ann-Marie_2 ', 'ann-marie_2'],
  ['ＡＮＮ', 'ann'],
  ['Al', /3 to 24/],
  ['a'.repeat(25), /3 to 24/],
  ['Ann Marie', /letters, numbers/],
  ['Änne', /letters, numbers/],
  ['Moderator', /reserved/],
  [{ toString: 1 }, /3 to 24/],
])('the username %j is judged', (input, result) => {
  const verdict = checkUsername(input)
  if (typeof result === 'string') expect(verdict).toMatchObject({ ok: true, key: result })
  else expect(verdict).toEqual({ ok: false, problem: expect.stringMatching(result) })
})

test.each([
  [' Ann@Example.ORG ', 'ann@example.org'],
  ['ann+ｔａｂｌｅ@example.org', 'ann+table@example.org'],
  ['', /Enter your/],
  [`${'a'.repeat(250)}@b.org`, /Enter your/],
  ['ann@localhost', /doesn’t look/],
  ['@example.org', /doesn’t look/],
  ['ann bea@example.org', /doesn’t look/],
  ['ann@bea@example.org', /doesn’t look/],
  ['ann@example.org>', /doesn’t look/],
  [`${'a'.repeat(65)}@example.org`, /doesn’t look/],
])('the address “%s” is judged', (input, result) => {
  const verdict = checkEmail(input)
  if (typeof result === 'string') expect(verdict).toEqual({ ok: true, email: result })
  else expect(verdict).toEqual({ ok: false, problem: expect.stringMatching(result) })
})
