// Passwords that everybody thinks of, which is why whoever guesses tries them first.

/** Whole passwords in lower case. Shorter ones are refused by their length already. */
export const COMMON_PASSWORDS: ReadonlySet<string> = new Set(
  `
    123456789012 1234567890123 12345678901234 123456789123 123123123123 111111111111 000000000000
    123456123456 112233445566 121212121212 987654321098 147258369147 123qweasdzxc 1q2w3e4r5t6y
    1qaz2wsx3edc qwertyuiopas qwertyuiop12 qwertyuiop123 qwerty123456 qwerty1234567 asdfghjkl123
    zxcvbnm12345 password1234 password12345 password123456 passwordpassword password1!password
    iloveyou1234 iloveyouforever letmein12345 welcome12345 welcome123456 changeme1234 administrator
    administrator1 trustno1trustno1 princess1234 sunshine1234 football1234 baseball1234 basketball12
    superman1234 batman123456 starwars1234 monkey123456 dragon123456 master123456 shadow123456
    michael12345 jennifer1234 charlie12345 qazwsxedcrfv mypassword123 secretpassword
    correcthorsebatterystaple thequickbrownfox abcdefghijkl abc123abc123 aaaaaaaaaaaa passw0rd1234
    p@ssw0rd1234 p@ssword1234 dungeonsanddragons dungeonmaster dungeonmaster1 rollforinitiative
    criticalhit20 natural20natural20
  `
    .trim()
    .split(/\s+/),
)

/** Words that digits and signs around them don't make safe. */
export const COMMON_WORDS: ReadonlySet<string> = new Set(
  `
    password passwords passw pass qwerty qwertyuiop asdf asdfgh asdfghjkl zxcvbnm letmein welcome
    iloveyou admin administrator login master dragon monkey shadow sunshine princess football baseball
    basketball soccer hockey superman batman starwars trustno freedom whatever secret changeme default
    hello helloworld abc abcdef qazwsx michael jennifer charlie jordan hunter killer pokemon minecraft
    fortnite computer internet dungeon dungeons dragons dungeonsanddragons dungeonmaster wizard goblin
    tabletop rpg
  `
    .trim()
    .split(/\s+/),
)

/** Along the keyboard, or counting. A password that lies within one, in either direction, is a run. */
export const RUNS = [
  '0123456789012345678901234567890',
  'abcdefghijklmnopqrstuvwxyz',
  'qwertyuiopasdfghjklzxcvbnm',
  '1qaz2wsx3edc4rfv5tgb6yhn7ujm8ik9ol0p',
  '1q2w3e4r5t6y7u8i9o0p',
]
