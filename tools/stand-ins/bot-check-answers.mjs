// The bot check's provider, as the server knows it: loaded with `node --import`, it answers what the server asks
// of it, and nothing leaves this machine. Each token opens its own door, once.
const VERIFY = 'https://challenges.cloudflare.com/turnstile/v0/siteverify'
const outside = globalThis.fetch
const spent = new Set()

globalThis.fetch = async (address, options) => {
  if (String(address) !== VERIFY) return outside(address, options)
  const token = String(new URLSearchParams(options.body).get('response'))
  const [who, action] = token.split(':')
  const code =
    who !== 'person' ? 'invalid-input-response' : spent.has(token) && 'timeout-or-duplicate'
  spent.add(token)
  return Response.json(code ? { success: false, 'error-codes': [code] } : { success: true, action })
}
