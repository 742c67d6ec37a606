import { expect, test } from 'vitest'
import { metaTags } from './head-tags.ts'

test('a stranger’s title and words stay inside their attributes', () => {
  const title = `"><script>alert('x')</script>`
  const { html } = metaTags({ title, description: title, url: 'https://play.example/t/1' })
  expect(html).not.toMatch(/<script|'/)
  expect(html).toContain('content="&quot;&gt;&lt;script&gt;alert(&#39;x&#39;)&lt;/script&gt;"')
  expect(html.match(/https:\/\/play\.example\/t\/1/g)).toHaveLength(2)
})
