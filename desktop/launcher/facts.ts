import { fill, make, part } from '../../ground/browser/elements.ts'
import type { AppInfo } from '../bridge-contract.ts'

const PLATFORMS: Record<string, string> = { win32: 'Windows', darwin: 'macOS' }

export function showFacts({ version, installerVersion, platform, shell, runtime }: AppInfo): void {
  part('version', HTMLElement).textContent = `Quorvell ${version}`
  const facts: [string, string][] = [
    ['Game version', version],
    ['Installed from', installerVersion ? `installer ${installerVersion}` : ''],
    ['Platform', PLATFORMS[platform] ?? platform],
    [shell.name, shell.version],
    [runtime.name, runtime.version],
  ]
  fill(
    part('facts', HTMLElement),
    ...facts
      .filter(([, value]) => value)
      .map(([label, value]) => make('div', {}, make('dt', {}, label), make('dd', {}, value))),
  )
}
