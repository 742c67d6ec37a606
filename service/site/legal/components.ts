/** The software of others that the desktop application brings along: its name, its package here, and its licence. */
export const COMPONENTS: readonly (readonly [name: string, package_: string, licence: string])[] = [
  ['Alegreya', '@fontsource-variable/alegreya', 'OFL-1.1'],
  ['Source Sans 3', '@fontsource-variable/source-sans-3', 'OFL-1.1'],
  ['compression', 'compression', 'MIT'],
  ['Express', 'express', 'MIT'],
  ['React', 'react', 'MIT'],
  ['React DOM', 'react-dom', 'MIT'],
  ['Socket.IO', 'socket.io', 'MIT'],
  ['Socket.IO client', 'socket.io-client', 'MIT'],
  ['ws', 'ws', 'MIT'],
  ['Zustand', 'zustand', 'MIT'],
]
