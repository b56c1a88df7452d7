import { HELP_CENTRE } from '../addresses.ts'
import { getMainMessage } from '../texts.ts'

/** Returns the page to show when the real page cannot be loaded. It needs no other files. */
export function getErrorPageHtml(details: string, retryAddress: string, locale?: string): string {
  const text = (id: Parameters<typeof getMainMessage>[0]) => getMainMessage(id, locale)
  return `<!doctype html>
<html>
<head>
<meta charset="utf-8">
<title>Orvelle Tessary</title>
<style>
  :root { color-scheme: light dark }
  body { margin: 0; height: 100vh; display: grid; place-items: center; background: light-dark(#dadada, #1d1624);
    color: light-dark(#2d2d2d, #fff);
    font: 15px/1.5 system-ui, sans-serif; -webkit-app-region: drag }
  main { max-width: 800px; padding: 24px; display: grid; justify-items: center; gap: 16px; text-align: center;
    -webkit-app-region: no-drag }
  h1 { margin: 0; font-size: 24px; font-weight: 600 }
  p { margin: 0; max-width: 52ch }
  a { color: light-dark(#4716a3, #c0a5f3) }
  button { font: inherit; padding: 8px 20px; border-radius: 6px; border: 1px solid #827d88; background: none;
    color: inherit; cursor: pointer }
  button:hover { border-color: currentColor }
  button.primary { background: #8c5ae9; border-color: #8c5ae9; color: #fff }
  #notice { position: fixed; bottom: 32px; padding: 8px 16px; border-radius: 6px; background: #2e2639;
    color: #fff;
    animation: notice 2000ms forwards }
  @keyframes notice { 0% { opacity: 0 } 10%, 80% { opacity: 1 } 100% { opacity: 0 } }
</style>
</head>
<body>
<main>
  <h1>${text('errorPage.title')}</h1>
  <p>${text('errorPage.bodyPrefix')}<a href="${HELP_CENTRE}en/" target="_blank" rel="noreferrer">${text('errorPage.bodyLink')}</a>${text('errorPage.bodySuffix')}</p>
  <div>
    <button class="primary" id="retry">${text('errorPage.retry')}</button>
    <button id="copy">${text('errorPage.copyDetails')}</button>
  </div>
</main>
<script>
  document.getElementById('retry').onclick = () => { location.href = '${escapeForScript(retryAddress)}' }
  document.getElementById('copy').onclick = () => {
    const field = document.createElement('textarea') // a page at such an address has no clipboard of its own
    field.value = '${escapeForScript(details)}'
    document.body.append(field)
    field.select()
    document.execCommand('copy')
    field.remove()
    document.getElementById('notice')?.remove()
    const notice = document.createElement('div')
    notice.id = 'notice'
    notice.textContent = '${escapeForScript(text('errorPage.copiedToast'))}'
    notice.onanimationend = () => notice.remove()
    document.body.append(notice)
  }
</script>
</body>
</html>`
}

function escapeForScript(value: string): string {
  return value
    .replaceAll('\\', '\\\\')
    .replaceAll("'", "\\'")
    .replaceAll('\n', '\\n')
    .replaceAll('</', '<\\/')
    .replaceAll('\u2028', '\\u2028')
    .replaceAll('\u2029', '\\u2029')
}
