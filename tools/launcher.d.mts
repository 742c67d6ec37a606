/** Writes `index.html`, `page.js` and `preload.js` into the folder. */
export function buildLauncher(folder: string): Promise<void>
