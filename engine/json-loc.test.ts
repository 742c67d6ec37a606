/*
 * Checks the JSON reader from both sides: faulty texts must fail with an exact message, line and
 * column, and valid ones must give the same value as `JSON.parse`. Further tests look up paths in
 * the location tree, including paths that lead nowhere and a key that occurs twice.
 */
import { expect, test } from 'vitest'
import { JsonParseError, locate, parseWithLocations } from './json-loc.ts'

test.each([
  ['{"a": 1,}', 'trailing comma before "}"', 1, 9],
  ['[1, 2,]', 'trailing comma before "]"', 1, 7],
  ['{\n// note\n}', 'comments are not allowed in a .system.json file', 2, 1],
  ["{'a': 1}", 'strings must use double quotes, not single quotes', 1, 2],
  ["['a']", 'strings must use double quotes, not single quotes', 1, 2],
  ['{a: 1}', 'object keys must be strings wrapped in double quotes', 1, 2],
  ['{"a" 1}', 'expected ":" after key "a"', 1, 6],
  ['{"a": 1 "b": 2}', 'expected "," or "}"', 1, 9],
  ['[01]', 'expected "," or "]"', 1, 3],
  ['\ufeff{}', 'unexpected character "\ufeff"', 1, 1],
  ['{"a": "x\n"}', 'unterminated string (line ended before the closing quote)', 1, 9],
  ['["abc', 'unterminated string', 1, 6],
  ['"\\q"', 'unknown escape "\\q"', 1, 3],
  ['"\\u12G4"', 'bad \\u escape', 1, 3],
  ['-', 'invalid number', 1, 1],
  ['1 2', 'unexpected content after the end of the JSON document', 1, 3],
  ['', 'unexpected end of file', 1, 1],
  ['['.repeat(100_000), 'brackets are nested too deeply (max 200 levels)', 1, 201],
])('%j fails in plain words', (text, message, line, column) => {
  // Wrapped in a function because each `toThrow` below has to run the reading itself.
  const read = () => parseWithLocations(text, 'a.json')
  expect(read).toThrow(JsonParseError)
  expect(read).toThrow(
    expect.objectContaining({
      rawMessage: `a.json: ${message}`,
      message: `a.json: ${message} (line ${line}, column ${column})`,
      line,
      column,
    }),
  )
})

test('reads what JSON.parse reads', () => {
  const text = `{"n": [0, -1.5e3, 1E-2], "t": "a\\"\\\\\\/\\b\\f\\n\\r\\t\\ud83d\\ude00é",
    "w": [true, false, null, {}, []], "2": 2, "1": 1, "": {"deep": [[{}]]}}`
  const { value } = parseWithLocations(text)
  expect(value).toEqual(JSON.parse(text))
  // `toEqual` ignores the order of members; comparing the written text covers that too, including
  // keys such as "2" and "1", which objects list in numeric order.
  expect(JSON.stringify(value)).toBe(JSON.stringify(JSON.parse(text)))
})

test('every key is an ordinary member', () => {
  const { value, loc } = parseWithLocations('{"a": 1,\n "__proto__": {"b": 2}, "constructor": 3}')
  expect(Object.keys(Object(value))).toEqual(['a', '__proto__', 'constructor'])
  // Had `__proto__` set the prototype, `b` would be reachable here by inheritance.
  expect(Object(value).b).toBeUndefined()
  expect(Object(value).toString).toBeUndefined()
  expect(locate(loc, ['__proto__', 'b'])).toEqual({ line: 2, column: 16 })
})

test('a path leads to its key, or to the nearest thing around it that exists', () => {
  const { value, loc } = parseWithLocations('{"a": 1,\r\n\t"d": [{}, {"k": 1}], "a": 2}')
  expect(value).toEqual({ a: 2, d: [{}, { k: 1 }] })
  // For a repeated key the last one wins, in the value and in the place alike.
  expect(locate(loc, ['a'])).toEqual({ line: 2, column: 23 })
  expect(locate(loc, ['d', 1, 'k'])).toEqual({ line: 2, column: 13 })
  // The object at index 1 has no `formula`, so the answer is that object's opening bracket and the
  // rest of the path is ignored.
  expect(locate(loc, ['d', 1, 'formula', 3])).toEqual({ line: 2, column: 12 })
  expect(locate(loc, ['x', 'd'])).toEqual({ line: 1, column: 1 })
})
