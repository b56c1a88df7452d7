/*
 * Runs the home workflows together against a fake engine and checks where the photographer ends
 * up: the route, the tabs, the messages and the projects that the engine still holds. `answer`
 * replaces `fetch` and works on the `engine` object, `report` plays the engine's status events,
 * and `drop` starts a creation from a folder. Time is fake, so code that waits for a timer moves
 * on only when a test advances the clock. The program is started once and shared; `beforeEach`
 * resets tabs and engine, but not the preferences.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK, SCAN_PROBLEMS } from '../../../platform/engine/contract.ts'
import { smallDocument } from '../../../test/smallProject.ts'
import { appStore } from '../../app/store.ts'
import { requestLogout } from '../../core/actions.ts'
import { analytics } from '../../core/analytics.ts'
import { appHistory } from '../../core/appHistory.ts'
import { routeChanged } from '../../core/surroundings.ts'
import { filterValueAdded } from '../../images/images.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { NEW_PROJECT_TAB_ID } from '../../ingest/remembered.ts'
import { preferencesActions } from '../../preferences/state.ts'
import * as state from '../../projects/state.ts'
import { tabManager } from '../../projects/tabManager.ts'
import { shipFormValuesProjectSpecific } from '../../ship/remembered.ts'
import type { Profile } from '../../styles/profiles.ts'
import { toastQueue } from '../../ui/toasts/toast.ts'
import { projectEvents } from '../engineEvents.ts'
import { folderQuestion } from '../folderQuestion.ts'
import { openDraftProject } from '../tabs/open.ts'
import { homeWorkflows } from '../workflows.ts'

// This promise is already resolved, so code that awaits the capabilities goes on without asking an
// engine.
vi.mock('../../clients/capabilities/workflows.ts', () => ({ capabilitiesKnown: Promise.resolve() }))

/** The projects in the engine, and the requests that it rejects. */
const engine = {
  projects: {} as Record<string, object>,
  refuses: {} as Record<string, [status: number, answer: string]>,
  /** How long it takes to find a folder, and to create a project from it. */
  takesMs: 0,
}
/**
 * The duration is read when the wait begins, so a test can change it for later steps without
 * affecting a wait under way. With 0 no timer is set at all.
 */
const takeTime = async () => engine.takesMs && (await new Promise(done => setTimeout(done, engine.takesMs)))

async function answer(address: string, { method = 'GET', body }: RequestInit = {}): Promise<Response> {
  const [, id = ''] = /projects\/([\w-]+)/.exec(address) ?? []
  // Only creating and deleting are slow; reading and changing are answered without a timer. A
  // refusal is looked up after the wait, so it can still be set while a request is under way.
  if (method === 'POST' || method === 'DELETE') await takeTime()
  const refusal = engine.refuses[method]
  if (refusal) return new Response(refusal[1], { status: refusal[0] })
  const given = body ? JSON.parse(String(body)).data : undefined
  // Creating a project from a path that the engine already has returns the existing project under
  // its old id, not the id that was sent.
  const known = Object.keys(engine.projects).find(id => method === 'POST' && pathOf(id) === given.attributes.path)
  if (known) {
    Object.assign(engine.projects[known]!, { status: 0 }) // it is rescanned
    return Response.json({ data: { type: 'project', id: known, attributes: engine.projects[known] } })
  }
  // The given attributes come last, so they win over the defaults of a project that has not been
  // read yet.
  if (method === 'POST') engine.projects[given.id] = { status: 0, available: true, asset_count: 0, ...given.attributes }
  // A PATCH without a body, such as a request for a rescan, is accepted but changes nothing here.
  if (method === 'PATCH' && given) Object.assign(engine.projects[id]!, given.attributes)
  if (method === 'DELETE') delete engine.projects[id]
  const resource = (id: string) => ({ type: 'project', id, attributes: engine.projects[id] })
  // A GET lists all projects, whatever its address; other methods answer with the one project they
  // concern.
  return Response.json({
    data: method === 'GET' ? Object.keys(engine.projects).map(resource) : resource(given?.id ?? id),
  })
}

const pathOf = (id: string) => (engine.projects[id] as { path?: string }).path

/** Answers every request for images with three images. */
vi.spyOn(Worker.prototype, 'postMessage').mockImplementation(function (this: Worker, { id, url }) {
  // The reply carries the id of its request and is marked as the last part, so one message
  // completes the answer. It is sent in a microtask, after `postMessage` has returned.
  const part = { id, ...smallDocument({ a: {}, b: {}, c: {} }), isLast: true }
  if (url) queueMicrotask(() => this.dispatchEvent(new MessageEvent('message', { data: part })))
})

let program: ReturnType<typeof start>
function start() {
  analytics.getState = appStore.getState
  // The workflows read the route from the store, so each change of the history has to be passed on
  // to it.
  appHistory.subscribe(() => appStore.dispatch(routeChanged(appHistory.getSnapshot().pathname)))
  for (const workflow of homeWorkflows) workflow(appStore)
  return { ...{ appStore, appHistory, tabManager, state, projectEvents, folderQuestion, openDraftProject, toastQueue } }
}

// Timers and globals are replaced before `start` runs, so that the workflows set fake timers and
// send their requests to `answer`.
beforeAll(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', answer)
  const path = { basename: (path: string) => path.split('/').at(-1) }
  const tessaryApi = {
    environment: { platform: 'win32', quorrinPort: 0 },
    log: { info() {}, warn() {}, error() {} },
    fileHelper: { path },
    fileSystem: { getFilesAmong: () => takeTime().then(() => []) },
  }
  vi.stubGlobal('tessaryApi', tessaryApi)
  program = start()
  await vi.advanceTimersByTimeAsync(10_000) // the program has started
})

// Tabs are closed before the engine gets its new projects. Afterwards one finished shoot with
// three photographs, `old`, is in the engine, and fetching makes the store follow.
beforeEach(async () => {
  const { appStore, state, tabManager } = program
  tabManager.closeAll({ trigger: 'test' })
  tabManager.blur({ trigger: 'test' })
  engine.refuses = {}
  engine.takesMs = 0
  engine.projects = {
    old: { status: PROJECT_COMPLETE_MASK, available: true, asset_count: 3, name: 'old', path: '/old' },
  }
  appStore.dispatch(state.fetchProjects())
  await settle()
})

/**
 * With 0 the clock stands still, but pending promises and timers that are already due still run.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const drop = async (path: string) => {
  program.openDraftProject({ trigger: 'drag_drop', filePaths: [path] })
  await settle()
  // The newest project is the last key, because ids are kept in the order of insertion. If the
  // folder already had a shoot and nothing was added, this is not a new id.
  return Object.keys(engine.projects).at(-1)!
}
/** Sends an event about a project, as the engine does. */
const report = async (id: string, attributes: object, problem?: string) => {
  // The engine is changed first, so a later GET agrees with the event. For an id that it does not
  // hold, the values go into a throwaway object and reach only the event.
  Object.assign(engine.projects[id] ?? {}, attributes)
  const meta = problem ? { errors: [{ title: problem }] } : undefined
  const data = {
    type: 'project',
    id,
    attributes: { available: true, asset_count: 0, ...engine.projects[id], ...attributes },
  }
  program.projectEvents.project_status_changed!({ data, meta } as never)
  await settle()
}
const where = () => program.appHistory.getSnapshot()
const openTab = (entityId: string) => program.tabManager.open({ entityType: 'project', entityId }, { trigger: 'test' })
const tabs = () => {
  const { tabs, activeTabId } = program.appStore.getState().tabBar
  // A star marks updates and an exclamation mark the active tab: `old!` is open, while `old*`
  // waits in the background with news.
  return tabs.map(tab => `${tab.entityId}${tab.hasUpdates ? '*' : ''}${tab.id === activeTabId ? '!' : ''}`)
}

test('a folder becomes a shoot in the tab where it was dropped', async () => {
  const id = await drop('/new')
  expect(where().pathname).toBe('/importing')
  await report(id, { status: 1, asset_count: 3 })
  // No fake time has passed since the drop, so these two steps show that the importing screen
  // stands for exactly 1500 ms.
  await settle(1499)
  expect(where().pathname).toBe('/importing')
  await settle(1)
  expect([where().pathname, ...tabs()]).toEqual(['/project/loupe', `${id}!`])
})

test.each([
  ['has photographs again', { status: 1, asset_count: 3 }],
  ['is still empty', { status: 4 }],
])('an existing shoot that had lost all photographs opens once its folder is read: it %s', async (_, found) => {
  // With a count of 0 the known shoot cannot be opened at once; the workflow first waits for
  // discovery. Both outcomes, photographs found or none, must end that wait.
  Object.assign(engine.projects.old!, { asset_count: 0 })
  program.appStore.dispatch(program.state.fetchProjects())
  await settle()
  await drop('/old')
  await report('old', found)
  await settle(2000)
  expect([where().pathname, ...tabs()]).toEqual(['/project/loupe', 'old!'])
})

test.each([
  ['is not known as a shoot', 4],
  ['was emptied here', PROJECT_COMPLETE_MASK],
])('an empty folder that %s is reported at once, even if the event arrives before the answer', async (_, status) => {
  engine.takesMs = 100
  program.openDraftProject({ trigger: 'drag_drop', filePaths: ['/old'] })
  // The folder lookup ends at 100 ms and the creation is answered at 200 ms, so an event at 150 ms
  // falls between request and answer. No second event follows, so the program must not wait for
  // one.
  await settle(150)
  Object.assign(engine.projects.old!, { asset_count: 0 })
  await report('old', { status }, SCAN_PROBLEMS.nothingFound)
  await settle(2000)
  expect([where().pathname, ...tabs()]).toEqual(['/project/loupe', 'old!'])
})

test('a photographer who has opened another shoot stays there, and the new one gets a tab', async () => {
  openTab('old')
  // The drop opens a draft tab and makes it active. Returning to `old` leaves that draft without
  // cancelling it, so the result opens in the background with a star.
  const id = await drop('/new')
  openTab('old')
  await report(id, { status: 1, asset_count: 3 })
  await settle(2000)
  expect([where().pathname, ...tabs()]).toEqual(['/project/loupe', 'old!', `${id}*`])
  expect(program.appStore.getState().projects.activeProjectId).toBe('old')
})

test.each([
  ['while its disk wakes up', 50],
  ['before the engine has answered', 150],
  ['while its folder is listed', 250],
])('closing the tab of a new shoot %s cancels it', async (_, after) => {
  openTab('old')
  engine.takesMs = 100
  program.openDraftProject({ trigger: 'drag_drop', filePaths: ['/wrong'] })
  expect(where().pathname).toBe('/importing') // no key reaches the open shoot
  // At 50 and 150 ms the workflow has no id yet, so a project that still results is deleted once
  // the answer arrives. At 250 ms the id is known and the deletion starts with the closing of the
  // tab. The 2000 ms that follow leave room for both.
  await settle(after)
  program.tabManager.closeActive({ trigger: 'test' })
  await settle(2000)
  expect([where().pathname, ...tabs(), ...Object.keys(engine.projects)]).toEqual(['/project/loupe', 'old!', 'old'])
})

test('a folder that is dropped again while its disk wakes up keeps its new shoot', async () => {
  const drop = () => program.openDraftProject({ trigger: 'drag_drop', filePaths: ['/slow'] })
  engine.takesMs = 100
  drop()
  // At 110 ms the first attempt has found its folder and its creation is under way until 200 ms,
  // so closing the tab cannot stop it.
  await settle(110)
  program.tabManager.closeActive({ trigger: 'test' })
  engine.takesMs = 10 // the folder is found at once, but is not a project yet
  drop()
  await settle(5)
  // The second lookup, begun with 10 ms, is still running, but its creation will take 100 ms and
  // end at about 220 ms. By then the first attempt has made the project at 200 ms. Instead of
  // deleting it, the first attempt hands it over, and the second goes on with it as a new shoot.
  engine.takesMs = 100
  await settle(400)
  const id = Object.keys(engine.projects).at(-1)!
  expect(pathOf(id)).toBe('/slow')
  await report(id, { status: 1, asset_count: 3 })
  await settle(2000)
  expect([where().pathname, ...tabs()]).toEqual(['/project/loupe', `${id}!`])
})

test('a photographer who goes home while a disk wakes up stays there, and the new shoot gets a tab', async () => {
  engine.takesMs = 100
  program.openDraftProject({ trigger: 'drag_drop', filePaths: ['/new'] })
  await settle(50)
  // Going home, unlike closing the tab, does not cancel the creation; it only makes the draft tab
  // inactive.
  program.tabManager.blur({ trigger: 'test' })
  await settle(200)
  const id = Object.keys(engine.projects).at(-1)!
  await report(id, { status: 1, asset_count: 3 })
  await settle(2000)
  expect([where().pathname, ...tabs()]).toEqual(['/projects', `${id}*`])
})

test('an empty folder leaves no project behind, whatever else the engine reports', async () => {
  const id = await drop('/empty')
  // Not awaiting this report lets the next event arrive before the failure has been dealt with. An
  // event about another project must not hide the problem of this one.
  void report(id, { status: 4 }, SCAN_PROBLEMS.nothingFound)
  await report('old', { status: PROJECT_COMPLETE_MASK })
  expect(where()).toMatchObject({
    pathname: '/project/new/source',
    state: { importError: { name: 'UNSUPPORTED_FILETYPES' } },
  })
  expect(Object.keys(engine.projects)).toEqual(['old'])
})

test('a folder without read permission leaves no project behind, and is not reported as empty', async () => {
  const id = await drop('/refused')
  // The status is the same as for an empty folder; only the title of the problem leads to a
  // different error name.
  await report(id, { status: 4 }, SCAN_PROBLEMS.unreadable)
  expect(where()).toMatchObject({ state: { importError: { name: 'UNREADABLE_FOLDER' } } })
  expect(Object.keys(engine.projects)).toEqual(['old'])
})

test('a folder that disappears while it is listed leaves no project behind, only a message', async () => {
  const id = await drop('/card')
  // No new status is sent: the loss of availability alone has to end the wait for discovery.
  await report(id, { available: false }, SCAN_PROBLEMS.folderAway)
  expect(where().pathname).toBe('/project/new/source')
  expect(Object.keys(engine.projects)).toEqual(['old'])
})

test.each([
  ['on a memory card', [409, 'card'], '/project/new/suggest-ingest'],
  ['that the engine rejects', [400, 'no'], '/project/new/source'],
] as const)('a folder %s leads to the right page', async (_, refusal, expected) => {
  // The table is `as const`, so its tuples are read-only and have to be copied for
  // `engine.refuses`.
  engine.refuses.POST = [...refusal]
  await drop('/new')
  expect(where().pathname).toBe(expected)
})

test.each<[string, () => unknown, string[]]>([
  ['its tab is closed', () => program.tabManager.closeActive({ trigger: 'test' }), ['old']],
  ['it is cancelled', () => program.appStore.dispatch(program.state.cancelProjectCreation()), ['old']],
  ['another shoot is opened', () => openTab('old'), ['old', 'new']],
])('a shoot that waits for its name, when %s', async (_, leave, expected) => {
  const { setUseFolderNameAsProjectName } = preferencesActions
  // With this preference off, the creation stops after the engine's answer and waits for a name.
  // The project already exists by then, so leaving the page has to either delete or keep it.
  program.appStore.dispatch(setUseFolderNameAsProjectName(false))
  const id = await drop('/new')
  expect(where().pathname).toBe('/project/new/name')
  leave()
  await settle()
  program.appStore.dispatch(program.state.cancelProjectCreation()) // sent for a later shoot
  await settle()
  // The id is generated, so it is replaced by `new` for the comparison. Only opening another shoot
  // keeps the project, and the later cancellation must not delete it.
  expect(Object.keys(engine.projects).map(one => (one === id ? 'new' : one))).toEqual(expected)
  // `beforeEach` does not reset preferences, so the following tests depend on this line.
  program.appStore.dispatch(setUseFolderNameAsProjectName(true))
})

test('a folder that already has a shoot opens it with all its stars, even from the archive', async () => {
  // The extra bit makes the status differ from that of a plainly finished project, which must not
  // keep the shoot from opening.
  await report('old', { status: PROJECT_COMPLETE_MASK | 8 })
  await drop('/old')
  // No time is advanced: a known shoot with photographs opens directly, without discovery or the
  // 1500 ms of the importing screen.
  await settle()
  expect([where().pathname, ...tabs()]).toEqual(['/project/loupe', 'old!'])
  expect(Object.keys(engine.projects)).toEqual(['old'])
})

test('a scan that ends in the background marks its tab, once', async () => {
  const { appStore, state, tabManager } = program
  openTab('old')
  tabManager.blur({ trigger: 'test' })
  appStore.dispatch(state.rescanProject({ id: 'old' }))
  await settle()
  // The photographs are found but the project is not complete, so there is no star yet.
  await report('old', { status: 1 })
  expect(tabs()).toEqual(['old'])
  await report('old', { status: PROJECT_COMPLETE_MASK })
  expect(tabs()).toEqual(['old*'])
  openTab('old')
  tabManager.blur({ trigger: 'test' })
  // The star was cleared by opening the tab. Repeating the finished status must not bring it back,
  // since no scan has ended in between.
  await report('old', { status: PROJECT_COMPLETE_MASK })
  expect(tabs()).toEqual(['old'])
})

test.each<[string, () => unknown, () => unknown]>([
  [
    'rescanned',
    () => program.appStore.dispatch(program.state.rescanProject({ id: 'old' })),
    () => report('old', { status: 1 }),
  ],
  [
    'not rescanned because the engine refuses',
    () => {
      engine.refuses.PATCH = [500, 'no']
      program.appStore.dispatch(program.state.rescanProject({ id: 'old' }))
    },
    () => {},
  ],
  [
    'replaced by one that the engine rejects',
    () => {
      // The chosen path has to differ from `/old`, or the workflow would stop before sending the
      // request that is refused here.
      engine.refuses.PATCH = [400, 'no']
      program.folderQuestion.ask = async () => '/elsewhere'
      program.appStore.dispatch(program.state.changeProjectSource({ id: 'old' }))
    },
    () => {},
  ],
])('after its folder is %s, a shoot shows the same photograph with the same filters', async (_, begin, goOn) => {
  openTab('old')
  await settle()
  // The second photograph is made active, so that a return to the first one would be noticed.
  program.appStore.dispatch(setActiveImageId({ value: 'b', trigger: 'test', navigationType: 'adhoc' }))
  program.appStore.dispatch(filterValueAdded({ filterType: 'SHOW_BY_RATING', filterParam: null }))
  const { filters } = program.appStore.getState().images
  begin()
  await settle()
  await goOn()
  // This covers the time for which the importing screen stands after a successful rescan. The
  // refused cases need no event to come back.
  await settle(1500)
  const { images, viewer, projects } = program.appStore.getState()
  expect([where().pathname, viewer.activeImageId, projects.activeProjectId]).toEqual(['/project/loupe', 'b', 'old'])
  expect(images.filters).toEqual(filters)
  // A refused request must also end the scan that was begun for it, so no status of 0 may remain.
  expect(projects.projects.old?.status).not.toBe(0)
})

test('all shoots follow the latest preference for sharp previews', async () => {
  const { setGeneratePreviewsActive } = preferencesActions
  // The copy is a separate object. If both ids shared one, a single request would seem to have
  // changed both shoots.
  engine.projects.other = { ...engine.projects.old }
  program.appStore.dispatch(program.state.fetchProjects())
  await settle()
  // The three changes follow each other without a pause, so their runs overlap. A run for true has
  // to give up, or it could leave its value in a shoot after the last false.
  for (const isWanted of [false, true, false]) program.appStore.dispatch(setGeneratePreviewsActive(isWanted))
  await settle()
  expect(Object.values(engine.projects)).toMatchObject([{ generate_previews: false }, { generate_previews: false }])
})

test.each([
  ['a dropped folder', { filePaths: ['/new'] }],
  ['a new attempt after a failed one', { importError: { name: '', message: '' } }],
  ['photographs from a card', { mountPoint: '/card' }],
])('a shoot created in order to use a preset has it selected: %s', async (_, next) => {
  const trigger = 'test'
  const chosenIn = (id: string) => shipFormValuesProjectSpecific.get()[id]?.edit?.selectedProfiles
  const profile = { id: 'film', name: 'Film' } as Profile
  program.openDraftProject({ trigger, profile })
  // The second draft does not mention the preset, so it must take it over from the first one.
  program.openDraftProject({ trigger, ...next })
  await settle(500)
  const incompleteIngestions = [{ id: 'copies', projectId: 'copied', status: 'Copying' }]
  // Photographs from a card get their project from an ingestion instead of a dropped folder. The
  // draft tab is replaced by the tab of that project, and the preset has to follow along this path
  // too.
  program.appStore.dispatch(program.state.incompleteIngestionsFetched({ incompleteIngestions }))
  const tab = { entityType: 'projectWithIngestions', entityId: 'copied' }
  if ('mountPoint' in next) program.tabManager.replaceByEntity('draft-project', NEW_PROJECT_TAB_ID, tab, { trigger })
  else if ('importError' in next) await drop('/new')
  const id = 'mountPoint' in next ? 'copied' : Object.keys(engine.projects).at(-1)!
  await report(id, { status: 1, asset_count: 3 })
  await settle(2000)
  expect(chosenIn(id)).toEqual([profile])

  // The counterpart: a preset whose draft was left by going home must not be applied to the next
  // shoot.
  program.openDraftProject({ trigger, profile })
  program.tabManager.blur({ trigger }) // the photographer changes their mind
  const other = await drop('/other')
  await report(other, { status: 1, asset_count: 3 })
  await settle(2000)
  expect(chosenIn(other)).toBeUndefined()
})

test('signing out while a folder is listed keeps the new shoot for the next sign-in', async () => {
  await settle(20_000) // messages of other tests are gone
  const id = await drop('/new')
  // Signing out ends the wait for discovery while the draft is no longer active. The workflow then
  // stops without a message and without deleting the project, so both ids remain in the engine.
  program.appStore.dispatch(requestLogout())
  await settle(2000)
  expect([program.toastQueue.current(), Object.keys(engine.projects)]).toEqual([[], ['old', id]])
})
