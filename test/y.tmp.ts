import { startApp } from './e2e/app.ts'

const sleep = (ms: number) => new Promise(r => setTimeout(r, ms))
const app = await startApp({ folder: process.argv[2], env: {} })
const t = performance.now()
app.page.on('response', r => {
  if (/thumb|preview/.test(r.url()) && r.status() !== 200)
    console.log(Math.round(performance.now() - t), r.status(), r.url().slice(22, 90))
})
app.page.on('requestfailed', r =>
  console.log(Math.round(performance.now() - t), 'failed', r.url().slice(22, 90), r.failure()?.errorText),
)
await app.page.getByTestId('active-image-name').waitFor()
await sleep(7000)
await app.page.screenshot({ path: '/tmp/shot1.png' })
console.log(
  await app.page.evaluate(() =>
    [...document.querySelectorAll('[role=option] canvas')].map(c => (c as HTMLCanvasElement).width).join(),
  ),
)
await app.end()
process.exit()
