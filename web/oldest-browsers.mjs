// The oldest browsers that Quorvell works in. README.md names them too, and web/public/old-browser.js tells whoever
// has an older one. A phone's browser has the number of its sister on computers.
export const OLDEST = { chrome: '116', edge: '116', firefox: '121', safari: '16.4' }

/** As the tools that build for browsers take them. */
export const TARGETS = Object.entries(OLDEST).map(([name, version]) => name + version)
