/*
 * Types short sequences of keys on a fake clock, once with pauses and once without, and expects
 * the same ratings, filters, view and dialogs at the end. The real viewer, survey, routing and
 * command workflows run on the shared store, while frames, messages and the engine are simulated.
 * Two opened projects are kept as a route and a state, and type() restores one of them before each
 * sequence. It also compares what the engine was told with what the store contains.
 */
import { expect, test, vi } from 'vitest'
import { PROJECT_COMPLETE_MASK } from '../../../platform/engine/contract.ts'
import { keyWindow, press } from '../../../test/keys.ts'
import { type SmallImage, smallDocument } from '../../../test/smallProject.ts'
import { openProjectReady, projectActivated } from '../../core/actions.ts'
import { appHistory } from '../../core/appHistory.ts'
import type { RootState } from '../../core/store.ts'
import { imagesFetched } from '../../images/images.ts'
import { editOf } from '../../images/model/metadataPatch.ts'
import { selectAllImages } from '../../images/select.ts'
import { setActiveImageId } from '../../images/viewer.ts'
import { surveyWorkflow } from '../../panels/survey/workflows.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { projectsFetched } from '../../projects/state.ts'
import { setTabBarState } from '../../projects/tabs.ts'
import { pendingMove } from '../../viewer/navigation.ts'
import { drawingWorkflow } from '../../viewer/workflows/drawing.ts'
import { viewerWorkflows } from '../../viewer/workflows.ts'
import { appStore, stateRestored } from '../store.ts'
import { commandsWorkflow } from './commands.ts'
import { routingWorkflow } from './routing.ts'

// Keys may come faster than the screen is drawn and the store follows. They must mean the same as when they come slowly.

vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] })
/** Lets the engine answer. */
const answered = () => new Promise(done => setImmediate(done))

/** What the engine was told about each photograph. */
const saved = new Map<string, object>()
const surroundings = {
  ...keyWindow,
  devicePixelRatio: 1,
  // Frames come 16 ms later on the fake clock. Without a pause between keys, the next key
  // therefore arrives before anything is drawn.
  requestAnimationFrame: (draw: () => void) => setTimeout(draw, 16),
  MessageChannel: class {
    port1 = { onmessage() {} }
    /**
     * Delivers messages through the faked setTimeout, so that they too wait until the test moves
     * the clock.
     */
    port2 = { postMessage: () => setTimeout(() => this.port1.onmessage()) }
  },
  async fetch(_: string, { method, body }: RequestInit) {
    // Later changes are laid over earlier ones, so each photograph ends with the last value sent
    // for each attribute.
    if (method === 'PATCH')
      for (const { id, attributes } of JSON.parse(String(body)).data) saved.set(id, { ...saved.get(id), ...attributes })
    return Response.json({})
  },
}
for (const [name, value] of Object.entries(surroundings)) vi.stubGlobal(name, value)
Object.assign(tessaryApi, { runManager: { isFirstRun: () => false }, messages: { send() {}, on() {} } })

const { dispatch, getState } = appStore
routingWorkflow(appStore)
for (const workflow of viewerWorkflows) if (workflow !== drawingWorkflow) workflow(appStore) // there is no screen
surveyWorkflow(appStore)
commandsWorkflow()
dispatch(preferencesActions.toggleRatingAutoAdvance())
const tab = { id: 'tab', type: 'entity', entityType: 'project', entityId: 'p', route: null } as const
dispatch(setTabBarState({ tabs: [tab], activeTabId: 'tab' }))

/**
 * Opens the project and returns its route and state for type() to restore. The pending timers run
 * first, so that the state is recorded after the work that opening has put off.
 */
function open(view: string, status: number, images: Record<string, SmallImage>, active: string) {
  const route = `/project/${view}`
  dispatch(projectsFetched({ projects: [{ id: 'p', status, assetCount: 4, available: true } as never] }))
  dispatch(projectActivated({ id: 'p' }))
  appHistory.replace(route)
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument(images) }))
  dispatch(openProjectReady({ id: 'p', activeFilters: [] }))
  dispatch(setActiveImageId({ value: active, trigger: 'click', navigationType: 'adhoc' }))
  vi.runOnlyPendingTimers()
  return { route, state: getState() }
}
const [first, second, unknown] = [{ scene: '1' }, { scene: '2' }, { picture: 1 }]
const good = { ...first, rating: 3 }
/**
 * The active photograph d is the last one, so there is nothing after it to advance to.
 */
const atEnd = open('loupe', PROJECT_COMPLETE_MASK, { a: good, b: good, c: second, d: second }, 'd')
/**
 * Photograph c has no scene yet, so after b it is still unknown where the next scene begins.
 */
const beforeUnknownScene = open('scenes', 1, { a: first, b: first, c: unknown, d: second }, 'b')

const decisionsIn = (state: RootState) =>
  Array.from(selectAllImages(state), ({ id, rating, color, tag }) => editOf(id, { rating, color, tag }, undefined))

/**
 * Presses keys and then "5", with a pause after each, in milliseconds. Returns how that ends, which photograph was on the
 * screen when "5" was pressed, and which ones have five stars.
 */
async function type(keys: readonly string[], pause: number, { route, state }: typeof atEnd) {
  // The address is kept outside the store, so it has to be restored separately.
  appHistory.replace(route)
  dispatch(stateRestored(state))
  // Lets timers left over from the previous sequence run out before the record of saved changes is
  // cleared.
  vi.advanceTimersByTime(1500)
  saved.clear()
  let onScreen: string | null = null
  for (const key of [...keys, '5']) {
    // Read before the press, so the value that remains after the loop belongs to "5". A move that
    // was requested but has not reached the store yet counts as done.
    onScreen = pendingMove()?.value ?? getState().viewer.activeImageId
    press(key)
    await answered()
    vi.advanceTimersByTime(pause)
  }
  // Gives the sequences without pauses the time to finish their delayed work.
  vi.advanceTimersByTime(300)
  await answered()
  const { images, modals, surroundings, viewer, zoom } = getState()
  const decisions = decisionsIn(getState())
  // Starts from the decisions before the keys and adds what was saved. The result must equal the
  // store, or a change was never sent to the engine.
  const known = decisionsIn(state).map(({ id, attributes }) => ({ ...attributes, ...saved.get(id) }))
  expect(known).toEqual(decisions.map(({ attributes }) => attributes))
  const starred = decisions.flatMap(({ id, decision }) => (decision.rating === 5 ? id : []))
  const view = [surroundings.route, modals.activeModal?.type, images.filters, viewer, zoom.zoomActive]
  return { ending: { decisions, view }, onScreen, starred }
}

const keys =
  'Down Up Right Left Home End Shift+Up Ctrl+Down Ctrl+A Ctrl+Shift+O 4 6 X ] Ctrl+Z Z Space Escape F N C G S Shift+3 /'

test('two keys and a star mean the same, however fast they are pressed', async () => {
  for (const one of keys.split(' '))
    for (const other of keys.split(' ')) {
      // Includes pairs of the same key. The 25 keys make 625 pairs, and each pair is typed twice.
      const order = [one, other]
      const slow = await type(order, 300, atEnd)
      const { ending, onScreen, starred } = await type(order, 0, atEnd)
      expect(ending, order.join()).toEqual(slow.ending)
      // If a photograph was on the screen, it must have the star. If there was none, the empty
      // string matches no id, and both sides are false.
      expect(starred.includes(onScreen ?? ''), order.join()).toBe(onScreen !== null)
    }
})

// "4, 5" alone changes nothing there: the 5 was meant for the next photograph.
test.each('Z F C G Shift+4 Ctrl+A / I,I C,C'.split(' '))(
  'where auto-advance waits for the next scene, a star after 4 and %s is for the photograph on the screen',
  async keys => {
    const { onScreen, starred } = await type(['4', ...keys.split(',')], 0, beforeUnknownScene)
    expect(starred).toContain(onScreen)
  },
)
