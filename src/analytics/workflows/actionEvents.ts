/*
 * Listens for store actions and chat events and reports them as usage events. A table pairs action
 * types with builders that turn a payload and the state into an event, and nothing is heard until
 * `actionEventsWorkflow` starts each entry. Table entries and chat events pass through
 * `trackInOpenProject`, which merges in the context of the open project. Sign-out takes that
 * context from the state before the reset instead, and the events for created and imported
 * projects carry the project id from their own payload.
 */
import type { ActionCreatorWithPayload } from '@reduxjs/toolkit'
import { selectUserId } from '../../clients/signIn/select.ts'
import { loginFailure, loginSuccess } from '../../clients/signIn/state.ts'
import { requestLogout } from '../../core/actions.ts'
import { type AnalyticsEvent, trackAnalyticsEvent } from '../../core/analytics.ts'
import { listen } from '../../core/listeners.ts'
import type { RootState } from '../../core/store.ts'
import { selectToolbarFilterTypes } from '../../filters/counts.ts'
import { sceneIdsOfImages } from '../../filters/scenes.ts'
import {
  allFiltersCleared,
  filtersOpenSet,
  filterValueAdded,
  setSortDirection,
  setSortKey,
} from '../../images/images.ts'
import { selectAllImages, selectSortDirection, selectSortKey } from '../../images/select.ts'
import { setSelectedImageIds } from '../../images/viewer.ts'
import { selectProjectsSortDirection, selectProjectsSortKey } from '../../preferences/select.ts'
import { preferencesActions } from '../../preferences/state.ts'
import { currentProjectCreationId } from '../../projects/creation.ts'
import { selectProjectById } from '../../projects/select.ts'
import {
  assessmentsTimingRecorded,
  deleteProjects,
  openProject,
  projectCreated,
  projectCreationStarted,
  projectImported,
  updateProject,
} from '../../projects/state.ts'
import { customerChat, helpChatId, onCustomerChat } from '../../ui/chat/customerChat.ts'
import { selectAnalyticsProjectContext } from '../projectContext.ts'
import { cloudErrorAnalytics, snakeCase } from '../values.ts'

/**
 * A selection may grow with each key, so it is reported only after this pause. Reporting all its images each time would
 * fill the queue.
 */
const SELECTION_RESTS_MS = 500

/**
 * A builder returns undefined when the action is not worth an event, such as a project update
 * without `notify` or without a new name.
 */
type MaybeEvent = AnalyticsEvent | undefined

/** Returns a function that starts reporting an event for each action of this type. */
const on =
  <Payload>(
    actionCreator: ActionCreatorWithPayload<Payload>,
    event: (payload: Payload, state: RootState) => MaybeEvent,
    { restsMs = 0 } = {},
  ) =>
  () =>
    listen({
      actionCreator,
      async effect({ payload }, { cancelActiveListeners, delay }) {
        if (restsMs) {
          // Cancels the earlier runs of this same listener that are still waiting, whose `delay`
          // then rejects and ends them before they report. Selections at 0, 200 and 400 ms thus
          // give a single event at about 900 ms, with the payload of the last one. Without this
          // line, each selection would be reported, only later.
          cancelActiveListeners()
          await delay(restsMs)
        }
        // The payload is fixed by the action, but the state is the one that `trackAnalyticsEvent`
        // hands to the builder.
        trackInOpenProject(state => event(payload, state))
      },
    })

const fromToolbar = { trigger: 'toolbar' }
const fromMenu = { trigger: 'menu_click' }
/**
 * `cameraSerial` needs its own case, because `snakeCase` would turn it into `camera_serial`. Other
 * keys are converted as usual: `captureTime` becomes `capture_time`.
 */
const sortKeyOf = (key: string) => (key === 'cameraSerial' ? 'camera_and_serial' : snakeCase(key))

/** These actions come only from the photographer. What the program does by itself has other actions. */
const rows = [
  on(filterValueAdded, ({ filterType, filterParam }) => ({
    topic: 'filter_used',
    data: { filter: `${filterType}:${filterParam ?? 'none'}`.toLowerCase() },
  })),
  on(filtersOpenSet, (isOpen, state) =>
    isOpen
      ? { topic: 'filters_expanded' }
      : { topic: 'filters_collapsed', data: { filters_displayed: selectToolbarFilterTypes(state) } },
  ),
  on(allFiltersCleared, () => ({ topic: 'filters_cleared' })),
  on(setSortKey, (key, state) => ({
    topic: 'set_sort_key',
    data: { ...fromToolbar, sort_key: sortKeyOf(key), sort_direction: selectSortDirection(state) },
  })),
  on(setSortDirection, (sort_direction, state) => ({
    topic: 'set_sort_direction',
    data: { ...fromToolbar, sort_direction, sort_key: sortKeyOf(selectSortKey(state)) },
  })),
  on(preferencesActions.setProjectsSortKey, (key, state) => ({
    topic: 'projects_set_sort_key',
    data: { ...fromToolbar, sort_key: snakeCase(key), sort_direction: selectProjectsSortDirection(state) },
  })),
  on(preferencesActions.setProjectsSortDirection, (sort_direction, state) => ({
    topic: 'projects_set_sort_direction',
    data: { ...fromToolbar, sort_direction, sort_key: snakeCase(selectProjectsSortKey(state)) },
  })),
  on(
    setSelectedImageIds,
    ({ value, trigger }, state) => ({
      topic: 'images_selected',
      data: { image_ids: value, scene_ids: sceneIdsOfImages(state, value), trigger },
    }),
    { restsMs: SELECTION_RESTS_MS },
  ),

  on(projectCreationStarted, ({ projectCreationId, trigger }) => ({
    topic: 'project_creation_started',
    data: { project_creation_id: projectCreationId, trigger },
  })),
  on(projectCreated, () => ({
    topic: 'import_started',
    data: { project_creation_id: currentProjectCreationId, trigger: 'task_completion' },
  })),
  on(projectCreated, () => ({ topic: 'project_ml_started' })),
  on(assessmentsTimingRecorded, data => ({
    topic: 'project_ml_finished',
    data: { ...data, trigger: 'task_completion' },
  })),
  on(openProject, () => ({ topic: 'project_opened' })),
  on(updateProject, ({ attributes, notify }) =>
    notify && attributes.name !== undefined ? { topic: 'rename_project', data: fromMenu } : undefined,
  ),
  on(deleteProjects, ({ notify }) => (notify ? { topic: 'delete_project', data: fromMenu } : undefined)),

  on(loginSuccess, ({ trigger }) => ({
    topic: 'sign_in_succeeded',
    data: { action: trigger === 'login-form' ? 'sign_in' : 'auto' },
  })),
  on(loginFailure, ({ errors, trigger }) =>
    trigger === 'login-form'
      ? { topic: 'sign_in_failed', data: { action: 'sign_in', ...cloudErrorAnalytics(errors), ...codeOf(errors) } }
      : undefined,
  ),
]
/** Returns the code of a sign-in that this program itself has refused. */
const codeOf = (errors: object) => ('code' in errors ? { code: errors.code } : {})

export function actionEventsWorkflow(): void {
  // `on` only prepares a listener, so importing this module registers nothing. `projectCreated`
  // appears in two rows and again in `trackNewProjects`, so one new project leads to three
  // separate events.
  for (const begin of rows) begin()
  listen({
    actionCreator: requestLogout,
    effect(_, { getOriginalState }) {
      // The listener API allows `getOriginalState` only while the effect runs synchronously. It is
      // therefore read here and kept for the builder, which ignores the state it is given.
      const before = getOriginalState() // the store has already been reset
      trackAnalyticsEvent(() => ({ topic: 'sign_out', data: selectAnalyticsProjectContext(before) }))
    },
  })
  onCustomerChat(event => {
    // Whatever event is not `show` counts as closing the chat.
    const topic = event === 'show' ? 'help_chat_opened' : 'help_chat_closed'
    trackInOpenProject(() => ({ topic, data: { help_chat_id: helpChatId, ...fromMenu } }))
  })
  trackNewProjects()
}

/** Reports an event about the open project. */
function trackInOpenProject(build: (state: RootState) => MaybeEvent): void {
  trackAnalyticsEvent(state => {
    const event = build(state)
    // An undefined event is passed on as it is, so no context is added to it. The context is
    // spread last and wins over a field of the same name from the builder.
    return event && { ...event, data: { ...event.data, ...selectAnalyticsProjectContext(state) } }
  })
}

/** Reports events about a project that may not be the open one. */
function trackNewProjects(): void {
  listen({
    actionCreator: projectCreated,
    effect({ payload: { project } }, { getState }) {
      const project_id = project.id
      // The id comes from the payload, and the event is passed ready-made, so it doesn't depend on
      // which project is open.
      trackAnalyticsEvent({
        topic: 'project_created',
        data: { project_id, project_creation_id: currentProjectCreationId },
      })
      // the support team sees in the chat what happened before
      customerChat('trackEvent', 'tessary_project_import_started', { project_id, user_id: selectUserId(getState()) })
    },
  })
  listen({
    actionCreator: projectImported,
    // The count in the store is preferred, and the payload's count serves when the project isn't
    // found there. Because of `??`, a stored count of 0 is kept and doesn't fall back.
    effect: ({ payload: { project } }) =>
      trackAnalyticsEvent(state => ({
        topic: 'import_finished',
        data: {
          project_id: project.id,
          project_image_count: selectProjectById(state, project.id)?.assetCount ?? project.assetCount,
          image_ids_to_image_types: typesOfImages(state, project.id),
        },
      })),
  })
}

function typesOfImages(state: RootState, projectId: string): Record<string, string[]> {
  // The store holds the images of one project at a time. If that is a different project, the
  // record is empty and the import is still reported, with its image count.
  const images = state.images.projectId === projectId ? [...selectAllImages(state)] : []
  // `toSorted` copies the list, so the array in the store stays untouched. It also makes equal
  // sets look equal: `['RAW', 'JPG']` and `['JPG', 'RAW']` both give `['JPG', 'RAW']`. With more
  // than 1,000 images, `UsageEvents.publishEvent` cuts this record through `shortened` and adds
  // the full count.
  return Object.fromEntries(images.map(({ id, fileTypes }) => [id, fileTypes.toSorted()]))
}
