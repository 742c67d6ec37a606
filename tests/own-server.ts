// One server for all tests of the file that imports this. It ends after the last of them, and its data goes with it.
import { afterAll } from 'vitest'
import { removeData, startServer } from './game-server.ts'

export const server = await startServer()
afterAll(async () => {
  await server.stop()
  removeData(server)
})
