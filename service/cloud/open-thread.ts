// Runs in a thread of its own: a large game takes long to open.
import { readFileSync } from 'node:fs'
import { parentPort, workerData } from 'node:worker_threads'
import { looksEncrypted, Secrets } from '../../ground/secrets/secrets.ts'

export interface OpenOrder {
  path: string
  key: Uint8Array
}

const { path, key }: OpenOrder = workerData
const held = readFileSync(path, 'utf8').trim()
const text = looksEncrypted(held) ? new Secrets(Buffer.from(key)).decrypt(held) : held
parentPort?.postMessage(Buffer.from(text))
