import { CANONICAL, PLAY_ADDRESS } from '../../ground/hosts/hosts.ts'

const SIGNATURE = ['Thanks,', 'Quorvell', ...(CANONICAL ? [PLAY_ADDRESS] : [])].join('\n')

/** The text of a mail: its paragraphs, and the signature that ends every one. */
export function letter(...paragraphs: string[]): string {
  return [...paragraphs, SIGNATURE].join('\n\n')
}
