import type { Response } from 'express'

/** Sends a file bit by bit: whoever asks for many and takes none of them in would fill the memory. */
export function sendFromDisk(response: Response, path: string, missing: () => void): void {
  // The data folder may lie within a hidden one.
  response.sendFile(path, { cacheControl: false, dotfiles: 'allow' }, (fault) => {
    if (!fault || response.headersSent) return
    response.removeHeader('Cache-Control')
    missing()
  })
}
