// Warning: this file holds slurs. They are listed so that nobody can put one on other people's screens as a
// name; the filter never shows them to anybody. Blatant slurs only: no slang, no insults, no swearing.

export interface Term {
  term: string
  /** Looked for anywhere in a name. Only for terms that no ordinary word contains. */
  loose: boolean
}

const ANYWHERE = [
  'nigger',
  'niglet',
  'nignog',
  'faggot',
  'poofter',
  'fudgepacker',
  'kaffir',
  'raghead',
  'towelhead',
  'zipperhead',
  'golliwog',
  'pickaninny',
  'jigaboo',
  'mongoloid',
  'shitskin',
]

const WHOLE_WORDS = [
  'nigga',
  'niggas',
  'fag',
  'fags',
  'kike',
  'kikes',
  'spic',
  'spics',
  'chink',
  'chinks',
  'gook',
  'paki',
  'pakis',
  'wog',
  'beaner',
  'wetback',
  'tranny',
  'trannies',
  'retard',
  'porch monkey',
  'jungle bunny',
]

export const TERMS: readonly Term[] = [
  ...ANYWHERE.map((term) => ({ term, loose: true })),
  ...WHOLE_WORDS.map((term) => ({ term, loose: false })),
]

/**
 * Real words, places and surnames that contain the letters of a loose term once doubled letters are written
 * once. Add one here when somebody reports that their name was refused.
 */
export const INNOCENT: readonly string[] = [
  'Nigeria',
  'Nigerien',
  'snigger',
  'cornigerous',
  'crinigerous',
  'lanigerous',
  'pennigerous',
  'spinigerous',
  'Annigeri',
  'Breinigerberg',
  'Ennigerloh',
  'Tenigerbad',
  'Wernigerode',
  'Beniger',
  'Grüniger',
  'Heiniger',
  'Henniger',
  'Hoeniger',
  'Kiniger',
  'Koeniger',
  'Minniger',
  'Pfenniger',
  'Reiniger',
  'Schoeniger',
  'Steiniger',
  'Weniger',
  'fagoting',
  'fagottino',
  'fagottist',
  'fagotto',
  'kafirin',
  'Kafiristan',
  'Kafirkala',
  'Kafirnigan',
  'Craghead',
  'draghead',
]
