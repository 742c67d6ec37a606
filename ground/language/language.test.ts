import { describe, expect, it } from 'vitest'
import { fold, offendingTerm, prepare, refuseName, squash } from './language.ts'
import { INNOCENT, TERMS } from './terms.ts'

// Names are built from the list, so that no slur has to be written down a second time.
const loose = TERMS.filter((entry) => entry.loose).map((entry) => entry.term)
const wholeWords = TERMS.filter((entry) => !entry.loose && !entry.term.includes(' '))
const first = loose[0] ?? ''
const word = wholeWords[0]?.term ?? ''

describe('names', () => {
  it('are refused for every listed term, alone and among other words', () => {
    for (const { term } of TERMS) {
      expect(offendingTerm(term), term).not.toBeNull()
      expect(offendingTerm(`Sir ${term} Jess`), term).not.toBeNull()
    }
  })

  it.each([
    ['accents', first.replace('e', 'é')],
    ['full-width letters', first.replace('n', 'ｎ').toUpperCase()],
    ['digits and symbols', first.replace('i', '!').replace('g', '9').replace('e', '3')],
    ['Cyrillic letters', first.replace('i', '\u0456').replace('e', '\u0415')],
    ['Greek letters', first.replace('n', '\u03b7')],
    ['gaps', [...first].join('. ')],
    ['hyphens', [...word].join('-')],
    ['stretching', first.replace('i', 'iiii')],
    ['other letters around a loose term', `xx${first}xx`],
    ['a word before it that ends like an innocent one', `Jess ${first}s`],
  ])('are refused in spite of %s', (_, name) => {
    expect(refuseName(name)).not.toBeNull()
  })

  it('pass when they only contain a whole-word term', () => {
    expect(offendingTerm(`a${word}tha`)).toBeNull()
    expect(offendingTerm('Spice Merchant of Pakistan')).toBeNull()
  })

  it('pass when they are real words, places and surnames that contain a loose term', () => {
    const letters = loose.map((term) => squash(fold(term)))
    for (const name of INNOCENT) {
      expect(
        letters.some((term) => squash(fold(name)).includes(term)),
        name,
      ).toBe(true)
      expect(offendingTerm(name), name).toBeNull()
      expect(offendingTerm(`Old ${name} Road`), name).toBeNull()
    }
  })

  it.each(['', '☠ ♥ ☠', '龍', 'Ser Brannigan of the Oni Gate', 'Scunthorpe', 'Dungeon 4: 2nd try'])(
    'pass when there is nothing wrong with them: %j',
    (name) => expect(refuseName(name)).toBeNull(),
  )

  it('are refused by the name of their box, without the word', () => {
    const sentence = refuseName(first, 'That map name') ?? ''
    expect(sentence).toMatch(/^That map name can’t be used here\./)
    expect(sentence).not.toContain(first)
  })
})

it('a term that comes down to two letters stops the program at its start', () => {
  expect(() => prepare([{ term: 'a-a-b', loose: true }], [])).toThrow('"a-a-b" comes down to "ab"')
})
