// What a track is, by its leading bytes. Its name and the type that came with it say nothing.

export interface AudioType {
  extension: string
  type: string
}

const SIGNATURES: (AudioType & { fits(bytes: Buffer): boolean })[] = [
  { extension: 'mp3', type: 'audio/mpeg', fits: isMp3 },
  { extension: 'ogg', type: 'audio/ogg', fits: (bytes) => reads(bytes, 0, 'OggS') },
  {
    extension: 'wav',
    type: 'audio/wav',
    fits: (bytes) => reads(bytes, 0, 'RIFF') && reads(bytes, 8, 'WAVE'),
  },
  { extension: 'flac', type: 'audio/flac', fits: (bytes) => reads(bytes, 0, 'fLaC') },
  { extension: 'm4a', type: 'audio/mp4', fits: isM4a },
]

export const EXTENSIONS = SIGNATURES.map(({ extension }) => extension)

export function identifyAudio(bytes: Buffer): AudioType | null {
  const found = SIGNATURES.find(({ fits }) => fits(bytes))
  return found ? { extension: found.extension, type: found.type } : null
}

function reads(bytes: Buffer, at: number, text: string): boolean {
  return bytes.toString('latin1', at, at + text.length) === text
}

/** A tag in front, or straight away the head of a frame: 11 set bits, then "layer III". */
function isMp3(bytes: Buffer): boolean {
  if (reads(bytes, 0, 'ID3')) return true
  const [first = 0, second = 0, third = 0] = bytes
  const layer3 = first === 0xff && (second & 0xe6) === 0xe2
  const realRates = third >> 4 !== 0xf && (third & 0x0c) !== 0x0c
  return layer3 && realRates
}

/** Phones and recorders write the general names of the container instead of the one for music. */
function isM4a(bytes: Buffer): boolean {
  const brands = ['M4A ', 'M4B ', 'mp41', 'mp42', 'isom', 'iso2']
  return reads(bytes, 4, 'ftyp') && brands.some((brand) => reads(bytes, 8, brand))
}
