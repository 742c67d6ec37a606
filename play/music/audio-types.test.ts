import { expect, it } from 'vitest'
import { identifyAudio } from './audio-types.ts'

const bytes = (...parts: (string | number[])[]) =>
  Buffer.concat(
    parts.map((part) =>
      typeof part === 'string' ? Buffer.from(part, 'latin1') : Buffer.from(part),
    ),
  )

it.each([
  ['mp3', bytes('ID3\x04', [0, 0])],
  ['mp3', bytes([0xff, 0xfb, 0x90, 0x64])],
  ['ogg', bytes('OggS', [0, 2])],
  ['wav', bytes('RIFF', [36, 0, 0, 0], 'WAVEfmt ')],
  ['flac', bytes('fLaC', [0, 0])],
  ['m4a', bytes([0, 0, 0, 32], 'ftypM4A ')],
  ['m4a', bytes([0, 0, 0, 24], 'ftypmp42')],
  [null, bytes('RIFF', [36, 0, 0, 0], 'WEBPVP8 ')],
  [null, bytes([0, 0, 0, 32], 'ftypheic')],
  [null, bytes([0xff, 0xfe, 0x41, 0x00])], // UTF-16 text
  [null, bytes([0xff, 0xd8, 0xff, 0xe0])], // a JPEG
  [null, bytes('<html><script>')],
  [null, bytes('')],
])('leading bytes tell %s', (extension, sent) => {
  expect(identifyAudio(sent)?.extension ?? null).toBe(extension)
})
