// What differs between the systems that the app runs on. Nothing else in the shell asks which one it is.
import { linux } from './linux.ts'
import { windows } from './windows.ts'

export interface System {
  /** The browser that draws the windows, as a name or a path; null when there is none. */
  findBrowser(): string | null
  /** Where the browser may keep its profile, which is mostly the app's own folder. */
  browserFolder(dataFolder: string): string
  /** Where it can read this page of the app, with what lies beside it. */
  readable(page: string): string
  /** What to do when there is none. */
  noBrowser: string
  /** What this system's browsers are told beside what all of them are. */
  browserFlags(name: string): string[]
  /** What these browsers would lay over our pages, by the names of their features. */
  unwanted: readonly string[]
  /** Without a screen there is nobody who could see or answer anything. */
  hasScreen(): boolean
  /** Opens a file, a folder or an address as a double-click would; empty, or why not. */
  open(what: string): Promise<string>
  showInFolder(file: string): Promise<void>
  /** For somebody who pressed an icon when no window can be shown. */
  notify(title: string, text: string): Promise<unknown>
  /** Starts a program that nobody sees and that goes on without the app; empty, or why not. */
  startUnseen(program: string, given: readonly string[]): Promise<string>
}

export const systemOf = (platform: NodeJS.Platform): System =>
  platform === 'win32' ? windows : linux

export const system = systemOf(process.platform)
