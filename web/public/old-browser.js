// Tells whoever has an older browser than the page needs, before the page starts: that would only stay blank. Old
// browsers have to be able to read this, so it is written as nobody writes any more.

/** Each of these came with the first version that will do: Chrome and Edge 116, Firefox 121, Safari 16.4. */
function isOldBrowser() {
  try {
    return !(
      CSS.supports('offset-anchor: auto') &&
      CSS.supports('selector(:has(a))') &&
      CSS.supports('height: 1lh')
    )
  } catch (_) {
    return true
  }
}

function tell(line, page) {
  line.textContent =
    'This browser is too old for Quorvell. Update it, or open this page in another one: Chrome or Edge 116, Firefox 121, Safari 16.4 or anything newer. An iPhone or iPad needs iOS 16.4.'
  line.style.cssText = 'max-width: 34em; margin: 0 auto; padding: 2em 1em; font-size: 1.2em'
  document.body.insertBefore(line, document.body.firstChild)
  // Without its place the table's page doesn't start. Pages that can be read as they are stay below the line.
  if (page) page.parentNode.removeChild(page)
}

if (isOldBrowser()) tell(document.createElement('p'), document.getElementById('root'))
