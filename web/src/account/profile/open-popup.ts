type Opened = { ok: true } | { ok: false; blocked: boolean }

const SIZE = 'popup,width=560,height=760'

/**
 * Opens a small window, and sends it on once its address is known. It is opened first, or the browser would no
 * longer count it as wanted by whoever pressed the button.
 */
export async function openPopup(
  makeAddress: () => Promise<string | null | undefined>,
  { name = 'quorvell' } = {},
): Promise<Opened> {
  const popup = openWindow(name)
  if (!popup) return { ok: false, blocked: true }
  try {
    // Somebody else's page comes into it, which has no business here.
    popup.opener = null
    popup.document.title = 'Quorvell'
    popup.document.body.textContent = 'One moment…'
  } catch {
    // It may still show what it was opened for the last time.
  }
  const address = await makeAddress().catch(() => null)
  if (!address) {
    popup.close()
    return { ok: false, blocked: false }
  }
  try {
    popup.location.replace(address)
    popup.focus()
    return { ok: true }
  } catch {
    return { ok: false, blocked: false }
  }
}

function openWindow(name: string): Window | null {
  try {
    return window.open('', name, SIZE)
  } catch {
    return null
  }
}
