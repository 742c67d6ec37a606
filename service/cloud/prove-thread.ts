// Runs in a thread of its own: opens a large game whole, to see whether it is the one that was kept. That takes long.
import { readFileSync } from 'node:fs'
import { parentPort, workerData } from 'node:worker_threads'
import { looksEncrypted, Secrets } from '../../ground/secrets/secrets.ts'

export interface ProveOrder {
  path: string
  key: Uint8Array
}

const { path, key }: ProveOrder = workerData
const held = readFileSync(path, 'utf8').trim()
if (looksEncrypted(held)) new Secrets(Buffer.from(key)).decrypt(held)
parentPort?.postMessage(true)
