import { expect, test } from 'vitest'
import { getErrorPageHtml } from './errorPage.ts'

test('details of any content are copied unchanged and cannot break out of the script', () => {
  const details = `it's C:\\photos\n</script><script>alert(1)</script>\u2028\u2029"`
  const html = getErrorPageHtml(details, 'http://tessary.localhost/index.html', 'en')
  expect(html.match(/<\/script>/g)).toHaveLength(1)
  const literal = /field\.value = ('.*')/.exec(html)![1]
  // biome-ignore lint/security/noGlobalEval: reads the text as the page would
  expect(globalThis.eval(literal!)).toBe(details)
})

test.each([
  ['de-AT', 'Erneut versuchen'],
  ['ES', 'Reintentar'],
  ['pt-BR', 'Retry'],
])('%s reads %s', (locale, text) => expect(getErrorPageHtml('', '', locale)).toContain(text))
