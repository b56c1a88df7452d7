/*
 * Resets a demo project again and again through the settings screen and checks what is left
 * afterwards. A temporary home holds the app's data, the demo shoot and a second shoot, which is
 * open at first and so gives the reset another project to remove. After two full rounds the test
 * makes the reset impossible in two ways, first by a failing engine and then by a missing folder,
 * and expects a message and an untouched project each time.
 */
import { mkdir, mkdtemp, readdir, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { makeShoot } from '../shoot.ts'
import { routeOf, startApp, until } from './app.ts'

test('the demo project begins anew as often as wanted, and nothing goes while that cannot be done', async () => {
  const home = await mkdtemp(join(tmpdir(), 'tessary-demo-'))
  const [data, demo, other, moved] = ['data', 'demo', 'other', 'moved'].map(name => join(home, name)) as string[]
  await mkdir(join(data!, 'cloud'), { recursive: true })
  // The flag file has to exist before the app starts, so that the Demo Mode entry is there to be
  // clicked.
  await writeFile(join(data!, 'cloud/feature-flags.json'), JSON.stringify({ demoMode: true }))
  await makeShoot({ count: 3, size: 800 }, demo!)
  await makeShoot({ count: 3, size: 800 }, other!)
  // One dialog answer is enough, because the folder is chosen once and later resets use it again.
  const env = { TESSARY_DIALOG_ANSWERS: JSON.stringify([[demo]]), QUORRIN_TEST_SWITCHES: 'true' }
  try {
    await using app = await startApp({ data, folder: other, env })
    const { page } = app
    const rating = page.getByTestId('active-image-rating').getByRole('img')
    const projects = async () => {
      const { data } = await (await fetch(`${app.engine}/projects`)).json()
      return data.map(({ attributes }: { attributes: { name: string } }) => attributes.name)
    }
    const openScreen = async () => {
      await page.keyboard.press('Control+,')
      await page.getByRole('button', { name: 'Demo Mode' }).click()
    }
    // Looks into subfolders too and ignores case, so more/A.XMP counts as a sidecar.
    const sidecars = async () => (await readdir(demo!, { recursive: true })).filter(name => /xmp$/i.test(name))

    await rating.waitFor()
    await openScreen()
    await page.getByText('Enable Demo Mode').click()
    // No folder is chosen yet, so this click must bring the request for one instead of a reset.
    await page.getByTestId('reset-demo-data').click()
    await page.getByText('Please select a demo project path').waitFor()
    await page.getByTestId('path-selector').click()
    await page.getByText('Please select a demo project path').waitFor({ state: 'detached' })
    await page.getByTestId('reset-demo-data').click()
    await page.getByText('Delete another project too?').waitFor()
    await page.getByTestId('confirmation-modal-confirm').click()
    await page.getByRole('tab', { name: 'Demo Project' }).waitFor()

    // The second round starts from a project that a reset has made, which shows that the reset can
    // be repeated.
    for (const _ of ['once', 'and again']) {
      await until(async () => (await routeOf(page)) === '/project/loupe')
      await rating.waitFor()
      await page.keyboard.press('4')
      await expect.poll(() => rating.getAttribute('aria-label')).toBe('4 out of 5 stars')
      await mkdir(join(demo!, 'more'), { recursive: true })
      // A rating alone might not leave a file in a subfolder, so one is put there by hand. The
      // reset has to remove it as well, or the list of sidecars below would not be empty.
      await writeFile(join(demo!, 'more/A.XMP'), '')
      await openScreen()
      await page.getByTestId('reset-demo-data').click()
      await expect.poll(() => rating.getAttribute('aria-label')).toBe('0 out of 5 stars')
      expect(await projects()).toEqual(['Demo Project'])
      expect(await sidecars()).toEqual([])
    }

    const answer = (answer: object | null) =>
      fetch(`${app.engine}/_test`, { method: 'POST', body: JSON.stringify({ operation: 'getProjects', answer }) })
    // From here the engine answers the question for projects with an error, until null takes the
    // prepared answer away again.
    await answer({ status: 500 })
    await openScreen()
    // The message disappears after three seconds, and a click may take that long on a busy machine.
    const refusedWith = (text: string) =>
      Promise.all([page.getByText(text).waitFor(), page.getByTestId('reset-demo-data').click()])
    await refusedWith("Your projects can't be reached right now")
    await answer(null)
    // With the engine working again, moving the folder away leaves its absence as the reason for
    // the refusal.
    await rename(demo!, moved!)
    await refusedWith("The folder of the demo project can't be read")
    // The project is still listed after both refusals, so nothing was deleted before the reset
    // knew that it could finish.
    expect(await projects()).toEqual(['Demo Project'])
  } finally {
    // The app is declared inside the try block and has therefore been shut down by the time its
    // folders are removed here.
    await rm(home, { recursive: true, force: true, maxRetries: 5 })
  }
})
