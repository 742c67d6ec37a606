import { useEffect, useState } from 'react'
import { postJson } from '../../service/post-json.ts'

const PAUSE_MS = 350

/** What the service finds wrong with a password while it is typed; null until it has looked at this one. */
export function usePasswordCheck(
  password: string,
  username: string,
  email: string,
): readonly string[] | null {
  const key = JSON.stringify([password, username, email])
  const [checked, setChecked] = useState<{ key: string; problems: string[] }>()
  useEffect(() => {
    if (!password) return
    let wanted = true
    const timer = setTimeout(async () => {
      const asked = { password, username, email }
      const answer = await postJson('/api/auth/check-password', asked).catch(() => null)
      if (!answer || !wanted) return
      setChecked({ key, problems: 'problems' in answer ? answer.problems : [] })
    }, PAUSE_MS)
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [key, password, username, email])
  return password && checked?.key === key ? checked.problems : null
}
