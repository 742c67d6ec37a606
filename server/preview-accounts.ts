// Starts the server with accounts that live in memory only, whatever the settings say.
process.env.QUORVELL_ACCOUNTS = 'preview'
await import('./start.ts')
