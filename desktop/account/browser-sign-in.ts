import { type Refused, refused } from '../bridge-contract.ts'
import { SERVICE } from '../service.ts'
import type { LauncherAccount } from './account.ts'

const ON_THIS_COMPUTER = ['127.0.0.1', 'localhost']

/** Sends somebody to the service's own page, and answers once they have let this app in, or won't. */
export async function signInWithBrowser(
  account: LauncherAccount,
  page: 'sign-up' | 'sign-in',
  openOutside: (url: string) => boolean,
): Promise<Awaited<ReturnType<LauncherAccount['waitForSignIn']>>> {
  const started = await account.startBrowserSignIn(page)
  if (!started.ok) return started
  const fault = faultOf(started.url)
  if (fault) return fault
  openOutside(started.url)
  return account.waitForSignIn()
}

function faultOf(address: string): Refused | null {
  if (!URL.canParse(address)) {
    return refused('The service gave an address that could not be read.')
  }
  const { protocol, hostname, host } = new URL(address)
  if (protocol !== 'https:' && !ON_THIS_COMPUTER.includes(hostname)) {
    return refused('Refusing to open a sign-in page that is not over https.')
  }
  if (host !== new URL(SERVICE).host) {
    return refused('Refusing to open a sign-in page on another site.')
  }
  return null
}
