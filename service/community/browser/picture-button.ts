import { button } from '../../../ground/browser/button.ts'
import { make } from '../../../ground/browser/elements.ts'
import { upload } from '../../../ground/browser/requests.ts'
import { waitBeside } from '../../../ground/browser/say.ts'
import type { ForumPictures } from '../../../protocol/forum.ts'
import type { ServiceRefusal } from '../../../protocol/service.ts'

interface Choosing<Address extends keyof ForumPictures> {
  address: Address
  maxBytes: number
  tooLarge: (kilobytes: number) => string
  /** Beside it, where a slow line is told of. */
  line: HTMLElement
  done(answer: ForumPictures[Address] | ServiceRefusal): void
}

/** Lets somebody choose a picture and sends it, unless it is too large anyway. */
export function pictureButton<Address extends keyof ForumPictures>({
  address,
  maxBytes,
  tooLarge,
  line,
  done,
}: Choosing<Address>): HTMLButtonElement {
  const input = make('input', {
    type: 'file',
    accept: 'image/png,image/jpeg,image/gif,image/webp',
    async change() {
      const file = input.files?.[0]
      if (!file) return
      // The same file may be chosen again.
      input.value = ''
      if (file.size > maxBytes) done({ error: tooLarge(Math.round(file.size / 1024)) })
      else done(await waitBeside(line, upload(address, file)))
    },
  })
  return button('plain', '', () => input.click())
}
