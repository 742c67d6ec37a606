// Installs what the system lacks, where this process may. Elsewhere whoever needs it says what to do.
import { spawnSync } from 'node:child_process'

export function installFromDebian(packages, forWhat) {
  if (packages.length === 0 || process.getuid?.() !== 0) return
  const apt = (...args) =>
    spawnSync('apt-get', args, {
      stdio: ['ignore', 'ignore', 'inherit'],
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    }).status === 0
  console.log(`\n▸ Installing ${packages.join(' and ')} for ${forWhat}`)
  if (apt('update', '-qq')) apt('install', '-y', '-qq', ...packages)
}
