/*
 * Three end-to-end tests drive the running application and check the usage events that arrive in
 * its test cloud. Each test starts one application in a temporary folder, steers it through its
 * page and through messages posted to the engine, and passes one of the topic tables to
 * expectTold. That function waits for the events, compares their field names with the table and
 * returns a lookup for checking values. Killing the engine and clearing the cache come after the
 * other topics have been checked, because later events could no longer be relied on.
 */
import { once } from 'node:events'
import { cp, mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { signInLink } from '../../platform/cloud/contract.ts'
import { readEvents, signUpForLink } from '../../platform/cloud/testing.ts'
import type { DriveResource } from '../../platform/engine/contract.ts'
import { PROJECT_COMPLETE_MASK } from '../../platform/engine/contract.ts'
import type { Switches } from '../../platform/engine/server/switches.ts'
import type { AppStore } from '../../src/core/store.ts'
import { makeShoot } from '../shoot.ts'
import { type App, type AppOptions, launch, routeOf, startApp, until } from './app.ts'
import { cardTopics, programTopics, shootTopics } from './usageTopics.ts'

/**
 * These globals live in the page, not in the test process, so dt works only inside functions
 * handed to page.evaluate or page.waitForFunction. The wider dispatch accepts plain objects with a
 * type and a payload. Callers must wait for setFeatureFlag before using it.
 */
declare const dt: {
  store: Omit<AppStore, 'dispatch'> & { dispatch(action: object): void }
  setFeatureFlag?(name: string, isOn: boolean): void
}

/**
 * Set anew before each test. The function place reads it when called, so it gives a usable path
 * only inside a test, and tests running at the same time would overwrite each other's folder.
 */
let home: string
const place = (name: string) => join(home, name)
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'tessary-told-'))
})
// By now the test's "await using" has disposed of the application. The retries cover files that
// stay busy for a moment longer.
afterEach(() => rm(home, { recursive: true, force: true, maxRetries: 5 }))

/** Starts the application. Its file dialogs return these folders, one after the other. */
async function start(folders: readonly string[], options: AppOptions = {}): Promise<App> {
  // Names may repeat, because a recursive mkdir accepts a folder that exists.
  for (const name of folders) await mkdir(place(name), { recursive: true })
  // One entry per dialog, each a list with one path: 'one', 'one' becomes [[home/one],
  // [home/one]]. The names must therefore follow the order in which the test opens its dialogs.
  const answers = JSON.stringify(folders.map(name => [place(name)]))
  return startApp({ ...options, env: { QUORRIN_TEST_SWITCHES: 'true', TESSARY_DIALOG_ANSWERS: answers } })
}
/**
 * Tells the engine what to report next, such as a set of drives or a single event, so that no real
 * card or classifier is needed.
 */
const flip = ({ engine }: App, switches: Switches) =>
  fetch(`${engine}/_test`, { method: 'POST', body: JSON.stringify(switches) })
/**
 * Sends the message of a menu click from within the page, because page locators cannot reach a
 * native menu. The action is passed as an argument since the function is serialised and cannot see
 * the test's variables.
 */
const command = ({ page }: App, action: string) =>
  page.evaluate(action => tessaryApi.messages.send('html-system-menu-item-clicked', action as never), action)
const dispatch = ({ page }: App, type: string, payload: unknown) =>
  page.evaluate(action => dt.store.dispatch(action), { type, payload })
/**
 * Gives a usable id only while a shoot is open.
 */
const openProjectId = ({ page }: App) => page.evaluate(() => dt.store.getState().projects.activeProjectId!)
const isComplete = ({ page }: App) =>
  page.evaluate(mask => {
    const { projects, activeProjectId } = dt.store.getState().projects
    // All bits of the mask must be set. With a mask of 6, a status of 7 is complete, but a status
    // of 2 is not, because 2 & 6 gives 2.
    return (projects[activeProjectId!]!.status & mask) === mask
  }, PROJECT_COMPLETE_MASK)
const offeredCard = ({ page }: App) =>
  page.evaluate(() => {
    // Gives undefined both when no modal is open and when the open one does not belong to a card,
    // so a poll can simply go on.
    const { activeModal } = dt.store.getState().modals
    return activeModal && 'mountPoint' in activeModal ? activeModal.mountPoint : undefined
  })

/** Makes the engine report that the open shoot is a wedding. */
async function recogniseWedding(app: App): Promise<void> {
  const attributes = { shoot_type: 'wedding', shoot_type_confidence: 0.9 }
  // The event must name the shoot that is open at this moment, so this cannot be prepared before a
  // shoot is open.
  const document = { data: { type: 'project', id: await openProjectId(app), attributes } }
  await flip(app, { event: { name: 'project_shoot_type_classified', document } as Switches['event'] })
}

/** Answers the prompt while it is still moving, because it disappears after some seconds. */
const answerPrompt = ({ page }: App, name: 'Yes' | 'No') =>
  page.getByTestId('shoot-type-prompt').getByRole('button', { name }).dispatchEvent('click')

/**
 * expectTold takes these names away before it compares, so the topic tables leave them out.
 */
const ofAll = [
  ...['log_sequence', 'ms_since_app_start', 'machine_datetime', 'run_id', 'install_id'],
  ...['app_version_number', 'quorrin_version_number', 'current_route'],
]

/** Waits for events of all topics. Checks that they have all data and no secrets. Returns the first of each topic. */
async function expectTold(app: App, topics: Readonly<Record<string, string>>, secrets: readonly string[] = []) {
  // Reads the events afresh at each call, so that polling sees new arrivals. Only a leading
  // tessary_ is cut off, which makes the topics match the keys of the tables.
  const arrived = () => Map.groupBy(readEvents(join(app.data, 'cloud')), ({ topic }) => topic.replace(/^tessary_/, ''))
  const missing = () => Object.keys(topics).filter(topic => !arrived().has(topic))
  await expect.poll(missing, { timeout: 120_000 }).toEqual([]) // a broken connection is restored after 20 s
  // Faults are collected first, so that one failing run shows the mismatches of all topics
  // together.
  const faults: object[] = []
  for (const [topic, fields] of Object.entries(topics)) {
    const names = new Set(fields.split(' ').filter(Boolean))
    // Each event of a topic is compared, not only the first, so a field that is missing just once
    // is found too.
    for (const { data } of arrived().get(topic)!) {
      const told = new Set(Object.keys(data)).difference(new Set(ofAll))
      // With the fields "choice modal_shown_count?", an event that has only choice passes. An
      // event with modal_shown_count and x lacks choice and has x as an unexpected name.
      const lacks = [...names].filter(name => !name.endsWith('?') && !told.has(name))
      const has = [...told].filter(name => !names.has(name) && !names.has(`${name}?`))
      if (lacks.length || has.length) faults.push({ topic, lacks, has })
    }
  }
  expect(faults).toEqual([])
  // The map is spread into an array because JSON.stringify would turn a Map into {}. The text also
  // holds topics that the caller did not ask for, so a secret in one of those fails the test as
  // well.
  const text = JSON.stringify([...arrived()])
  // The last segment of the engine's address counts as a secret in every call.
  for (const secret of [app.engine.split('/').at(-1)!, ...secrets]) expect(text).not.toContain(secret)
  expect(text).not.toMatch(/token(=|":")(?!\[REDACTED\])/)
  // Only the first event of a topic can be looked up, so the value checks in the tests describe
  // the earliest occurrence, such as the first rating.
  const first = new Map([...arrived()].map(([topic, [event]]) => [topic, event!.data]))
  return (topic: string) => first.get(topic)!
}

/** Creates a folder that the engine takes for a memory card. */
async function makeCard(name: string, count: number): Promise<DriveResource> {
  // The photographs go into DCIM/100 below the mount point. The caller must still hand the
  // returned drive to flip, otherwise the engine does not report it.
  await cp(await makeShoot({ count, size: 600 }), place(`${name}/DCIM/100`), { recursive: true })
  const attributes = { mount_point: place(name), name, mount_name: name, drive_type: 'DigitalCard' }
  return { type: 'drive', id: name, attributes } as DriveResource
}

test('the statistics hear how photographs come from cards, and that the engine has given up', async () => {
  // Each chooseFolders call uses four answers: two for the destination and two for the backup. Two
  // calls use eight, and the ninth, a folder on card A, answers "Choose a folder of images" near
  // the end.
  const folders = ['one', 'one', 'backup', 'backup', 'two', 'two', 'backup', 'backup', 'A/DCIM/100']
  await using app = await start(folders)
  const { page } = app
  const button = (name: string) => page.getByRole('button', { name })
  // Chooses, removes and chooses again, so that both the selected and the unselected topics occur
  // and a destination and a backup remain for the copying. The name of the removal button differs
  // between the two dialogs.
  const chooseFolders = async (removal: string) => {
    for (const name of ['Browse', removal, 'Browse']) await button(name).first().click()
    const backup = page.getByTestId('add-backup-folder')
    await backup.click()
    await button('Remove backup folder').click()
    await backup.click()
    await button('Remove backup folder').waitFor()
  }
  const goHome = () => page.getByTestId('go-to-home').click()

  await page.evaluate(() => {
    const key = 'shoot-type-tracking-projects-created' // after so many shoots, the program asks about the next one
    for (const name of [key, `${key}-since-last-asked`]) localStorage.setItem(name, '99')
  })
  // The cards hold 4, 5 and 6 photographs, so the counts in the events and on the page show which
  // card is meant.
  const first = await makeCard('first', 4)
  // The mount point has to equal that of the drive reported in the next step.
  await dispatch(app, 'modal/showModal', { type: 'ingest-prompt', mountPoint: place('first') })
  await flip(app, { drives: [first] })
  await page.getByTestId('confirmation-modal-confirm').click()
  await page.getByTestId('ingest-modal-get-started-button').click()
  await page.locator('[data-testid^=ingest-image-]').first().waitFor()
  await chooseFolders('Remove destination folder')
  await page.getByTestId('ingest-button').click()
  await page.getByTestId('active-image-name').waitFor()
  await recogniseWedding(app)
  await answerPrompt(app, 'Yes')
  // Reports one skipped backup folder for the open shoot. The same message empties the list of
  // drives, so the first card is no longer there when the second one comes.
  const skipped = { id: await openProjectId(app), attributes: { skipped_destinations: [place('backup')] } }
  await flip(app, {
    drives: [],
    event: { name: 'ingest_backups_skipped', document: { data: skipped } } as Switches['event'],
  })
  await command(app, 'PROJECT_INGEST')
  await page.getByTestId('ingest-button').waitFor()
  await goHome()

  await flip(app, { drives: [await makeCard('second', 5)] })
  // The first click changes the selection of the session and the second restores it, so all five
  // photographs are still copied.
  await page.getByText('5 photos').click()
  await page.getByText('5 photos').click()
  await chooseFolders('Clear destination')
  await page.getByTestId('quick-ingest-settings-button').click()
  // Two clicks leave the setting as it was; the words in the list are not used.
  for (const _ of ['on', 'off']) await page.getByTestId('rename-files').click()
  await page.getByRole('menuitem').last().click()
  await button('Save as default').click()
  await page.getByTestId('quick-ingest-confirm').click()
  await page.getByTestId('active-image-name').waitFor()
  await goHome()
  await flip(app, { drives: [await makeCard('third', 6)] })
  await button('Choose individual photos').click()
  await page.getByTestId('ingest-button').waitFor()
  await goHome()

  await flip(app, { drives: [await makeCard('A', 3), await makeCard('B', 3)] })
  // Waiting for the mount point keeps the second Escape from closing the modal of the first card.
  for (const card of ['A', 'B']) {
    await expect.poll(() => offeredCard(app)).toBe(place(card)) // the cards are offered one after the other
    await page.getByTestId('quick-ingest-modal').waitFor()
    await page.keyboard.press('Escape')
  }
  await command(app, 'NEW_PROJECT')
  await page.getByTestId('trigger-new-ingest').click()
  await page.getByTestId('ingest-button').waitFor()
  await goHome()

  // The function is not there from the beginning, and calling it too early would throw.
  await page.waitForFunction(() => dt.setFeatureFlag)
  await page.evaluate(() => dt.setFeatureFlag!('shootTypeDetection', false)) // then photographers are asked
  // Without the folder name as a default, the program asks for a name, which is submitted below.
  await dispatch(app, 'preferences/setUseFolderNameAsProjectName', false)
  await command(app, 'NEW_PROJECT')
  await button('Choose a folder of images').click()
  await button('Continue From Memory Card').click()
  await page.getByTestId('new-project-submit-name').click()
  await page.getByText('Engagement').click()
  await page.getByTestId('active-image-name').waitFor()

  // This topic can only come once the engine has been killed, so waiting for it here would end in
  // a timeout.
  const { quorrin_brainfail, ...topics } = cardTopics
  const told = await expectTold(app, topics)
  const engine = async () => (await app.processes()).find(({ command }) => command.includes('--edit-workspace-dir'))
  // Each round kills the engine process that is running at that time, including one started as a
  // replacement. The loop ends only when the program shows its error page.
  await until(async () => {
    const running = await engine()
    if (running) process.kill(running.id, 'SIGKILL')
    return (await routeOf(page)) === '/error-page'
  })
  await expectTold(app, { quorrin_brainfail })
  // The 4 belongs to the first card and the 5 further down to the second.
  expect(told('ingest_user_selection')).toMatchObject({ all_images: true, file_count: 4, origin_count: 1 })
  expect(told('ingest_backup_finished')).toMatchObject({ status: 'complete', assets_backed_up: 4, failed_files: 0 })
  expect(told('quick_ingest_copy_create_finished')).toMatchObject({ result: 'success', photos_copied_count: 5 })
  expect(told('quick_ingest_modal_not_opened')).toMatchObject({ number_of_cards_mounted: 2 })
  expect(told('shoot_type_closed')).toMatchObject({ type: 'engagement', other_type: null })
})

test('the statistics hear with its circumstances what a photographer does in a shoot', async () => {
  await makeShoot({ count: 12, size: 1200 }, place('shoot'))
  // The answers serve the copying, the moving and the change of source folder, in this order. The
  // last one therefore opens the folder that already holds the copied photograph.
  await using app = await start(['copies', 'moved', 'copies'], { folder: place('shoot') })
  const { page } = app
  const { keyboard } = page
  // Exact matching keeps "Delete" or "Reset" from also finding longer labels. It has no effect on
  // a regular expression.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true })
  const gone = (id: string) => page.getByTestId(id).waitFor({ state: 'detached' })
  await page.getByTestId('active-image-name').waitFor()
  for (const key of ['4', '6', 't', 'Control+]', 'Control+Alt+0']) await keyboard.press(key)
  await keyboard.press('f')
  // The same key opens and closes this mode, so each change must be complete before the next key
  // is pressed.
  await page.getByTestId('zen-mode').waitFor()
  await keyboard.press('f')
  await gone('zen-mode')
  await keyboard.press('n')
  await page.getByTestId('survey-mode').waitFor()
  await keyboard.press('Shift+N')
  await keyboard.press('Escape')
  await gone('survey-mode')

  await keyboard.press('c')
  const corner = (await page.getByTestId('crop-handle-11').boundingBox())!
  // Grips the handle 16 pixels inside its box and drags it 116 pixels to the left and 76 up. The
  // intermediate steps make the page see a movement instead of a jump.
  await page.mouse.move(corner.x + 16, corner.y + 16)
  await page.mouse.down()
  await page.mouse.move(corner.x - 100, corner.y - 60, { steps: 5 })
  await page.mouse.up()
  const name = () => page.getByTestId('active-image-name').textContent()
  const cropped = await name()
  await keyboard.press('ArrowDown') // the next photograph must not be reported as cropped
  await expect.poll(name).not.toBe(cropped)
  await keyboard.press('ArrowUp')
  await expect.poll(name).toBe(cropped)
  await button('Batch Apply…').click()
  await button('Photo selection').click()
  await page.getByRole('menuitemradio', { name: 'All photos' }).click()
  // The label counts the whole shoot, so this has to come before photographs are moved and
  // deleted.
  await button('Apply To 12 Photos').click()
  await button('Reset').click()
  await keyboard.press('c')
  await gone('crop-mode')

  await command(app, 'CHANGE_CAPTURE_TIME')
  await page.getByTestId('offset-hour').fill('1')
  await button(/Change times for/).click()
  await gone('offset-hour')
  await command(app, 'RENAME_IMAGES')
  await page.getByText('Rename images').waitFor()
  await keyboard.press('Escape')
  await command(app, 'COPY_FILES')
  await button('Done').click()
  // Goes on to another photograph, so that the copied one is not the one moved.
  await keyboard.press('ArrowDown')
  await command(app, 'MOVE_FILES')
  await button('Done').click()
  await keyboard.press('Delete')
  await button('Delete').click()
  await keyboard.press('Control+e')
  await page.getByTestId('ship-images').waitFor()
  await keyboard.press('Escape')
  await gone('ship-images')
  await expect.poll(() => isComplete(app)).toBe(true) // the engine looks for near-duplicates again
  await page.getByTestId('stack').first().click()
  await page.getByRole('menuitem').first().click()
  await command(app, 'TOGGLE_FACE_PANEL')

  await recogniseWedding(app)
  // The first test answers "Yes"; refusing here brings the rejection, and the menu then brings the
  // correction to another type.
  await answerPrompt(app, 'No')
  await button('Shoot Type').click()
  await page.getByRole('menuitemradio', { name: 'Event' }).click()
  await command(app, 'REFRESH_SOURCE_FOLDER')
  await page.getByTestId('active-image-name').waitFor()
  await command(app, 'CHANGE_SOURCE_FOLDER')
  // Only the clearing below causes this topic, so the first check must not wait for it.
  const { clear_app_cache, ...topics } = shootTopics
  const told = await expectTold(app, topics)
  await command(app, 'CLEAR_APP_DATA_CACHE') // also deletes events that are not sent yet
  await page.getByTestId('confirmation-modal-confirm').click()
  await expectTold(app, { clear_app_cache })
  expect(told('rate_images')).toMatchObject({ rating: '4', image_count: 1, project_creation_number: 1 })
  expect(told('image_viewed')).toMatchObject({ image_data_source: 'preview', style_id: null })
  // The panel was opened before the drag, so the crop still spans the full width from 0 to 1.
  expect(told('crop_panel_opened')).toMatchObject({ crop_left: 0, crop_right: 1, rotation: null })
  // Moving to the next photograph and back must not attach the crop to a different one.
  expect(told('crop_applied').image_id).toBe(told('crop_panel_opened').image_id)
  expect(told('copy_files_outcome')).toMatchObject({ success: true, attempted_count: 1, success_count: 1 })
  expect(told('change_capture_times_modal_closed')).toMatchObject({ choice: 'change_times', offset_hours: 1 })
})

test('the statistics hear of sign-in, start, help and updates, also when the database is cleared', async () => {
  const data = place('data')
  const folder = await makeShoot({ count: 3, size: 600 })
  // The data folder is fixed here because a second process has to be started with the same one.
  await using app = await start([], { data, signedOut: true })
  const { page } = app
  await dispatch(app, 'modal/showModal', { type: 'reset-password' })
  await page.getByTestId('reset-password-email').waitFor()
  await page.keyboard.press('Escape')
  const password = 'sheep over hedges'
  const token = await signUpForLink(app.cloud!, { email: 'anna@example.com', password })
  // The second process receives the link and the folder, passes them on and exits. The window of
  // the first process then shows the shoot, which the next line waits for.
  await once(await launch(data, { folder, args: [signInLink('orvelletessary', token)] }), 'exit')
  await page.getByTestId('active-image-name').waitFor()
  const help = ['OPEN_TESSARY_QUICKSTART', 'OPEN_EDIT_QUICKSTART', 'OPEN_CHANGELOG']
  for (const action of [...help, 'TOGGLE_DEV_TOOLS']) await command(app, action)
  const { toggle_developer_tools } = programTopics
  // The script goes on to the reload only after this event has arrived.
  await expectTold(app, { toggle_developer_tools })
  // The flag must be stored before the reload, because it is the next start that fails with ERR02.
  await page.evaluate(() => localStorage.setItem('triggerErr02', 'true'))
  await command(app, 'RELOAD')
  await page.getByTestId('timeout-error-page').getByRole('button').first().click()
  await page.getByTestId('active-image-name').waitFor()

  await page.evaluate(() => {
    const { messages } = tessaryApi
    // Keeps the original function, so that the replacement can pass on other messages without
    // calling itself. A reload would undo the replacement, so it comes after the last one.
    const { send } = messages
    const sendOthers: typeof send = (channel, ...args) => {
      if (channel !== 'restart-and-install-update') send(channel, ...args)
    }
    Object.assign(messages, { send: sendOthers }) // the program waits for the update in vain
  })
  // From here the test moves the page's timers itself: 21 seconds let the prompt expire and 61
  // seconds let the installation time out, without real waiting.
  await page.clock.install()
  await recogniseWedding(app)
  await page.getByTestId('shoot-type-prompt').waitFor()
  await page.clock.runFor(21_000)
  await page.getByTestId('shoot-type-prompt').waitFor({ state: 'detached' })
  await recogniseWedding(app)
  await dispatch(app, 'modal/showModal', { type: 'update-ready', modalShownCount: 1 })
  await page.getByTestId('trigger-update').click()
  // Comes while the update is still pending, so that a repeated request for the restart is
  // covered.
  await page.keyboard.press('Enter')
  await page.clock.runFor(61_000)
  await page.getByTestId('install-failed-message').waitFor()
  // Timers must run by themselves again for the remaining steps.
  await page.clock.resume()
  await page.getByRole('button', { name: 'Ask me later' }).click()
  await command(app, 'CLEAR_DATABASE')
  await page.getByRole('button', { name: 'Clear database' }).click()
  // The token travelled in the sign-in link and the password in the sign-up, and neither may
  // appear in an event.
  const told = await expectTold(app, programTopics, [token, password])
  expect(told('startup_error')).toEqual(expect.objectContaining({ error: expect.stringMatching(/^ERR02 - /) }))
})
