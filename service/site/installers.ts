import { newestFile, type Published } from './newest-file.ts'

/**
 * The packages in which people install the app. Of the Linux ones the Debian package leads: on today's Ubuntu it
 * alone can ask for the permission that the app's windows need.
 */
export const INSTALLERS = {
  windows: {
    file: /^Quorvell-Setup-(\d+\.\d+\.\d+(?:\.\d+)?)\.exe$/,
    label: 'Download for Windows',
  },
  deb: {
    file: /^Quorvell-(\d+\.\d+\.\d+(?:\.\d+)?)\.deb$/,
    label: 'Download for Ubuntu, Debian or Mint',
  },
  linux: {
    file: /^Quorvell-(\d+\.\d+\.\d+(?:\.\d+)?)\.AppImage$/,
    label: 'Download for any Linux (AppImage)',
  },
  linuxTar: {
    file: /^Quorvell-(\d+\.\d+\.\d+(?:\.\d+)?)\.tar\.gz$/,
    label: 'Download for Linux (.tar.gz)',
  },
} as const

export type InstallerKind = keyof typeof INSTALLERS

export interface Installer extends Published {
  kind: InstallerKind
  /** In whole ones, for people. */
  megabytes: string
}

/** The current one of each kind, as far as there is one. */
export type Builds = Record<InstallerKind, Installer | null>

export function findInstaller(folder: string, kind: InstallerKind = 'windows'): Installer | null {
  const found = newestFile(folder, INSTALLERS[kind].file)
  return found && { ...found, kind, megabytes: String(Math.round(found.bytes / 1024 / 1024)) }
}

export function allBuilds(folder: string): Builds {
  return {
    windows: findInstaller(folder),
    deb: findInstaller(folder, 'deb'),
    linux: findInstaller(folder, 'linux'),
    linuxTar: findInstaller(folder, 'linuxTar'),
  }
}

export function installerAddress({ name }: Pick<Installer, 'name'>): string {
  return `/download/${encodeURIComponent(name)}`
}
