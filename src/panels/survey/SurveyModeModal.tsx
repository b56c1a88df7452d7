/*
 * Holds the state that the toolbar, the list and the grid of the comparison share: the view type,
 * whether photographs are fitted, and one zoom and position for all tiles. The grid measures the
 * space for each photograph and reports it here, from where it goes to the toolbar and to the
 * check that zooming really magnifies. Changing between whole photographs and faces doesn't set
 * local state but shows the modal again with another view type. Opening, closing and changes of
 * the view are tracked under one ID.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react'
import { useSelector } from 'react-redux'
import { track, trackInProject } from '../../analytics/events/track.ts'
import { isPressOf } from '../../commands/keyboard.ts'
import { selectEffectiveShortcuts } from '../../commands/select.ts'
import type { Size } from '../../core/geometry.ts'
import { platform } from '../../core/platform.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { selectActiveImageId } from '../../images/select.ts'
import { previews } from '../../pictures/stage.ts'
import { isPressingControl } from '../../ui/keys/pressing.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { ModalHeader } from '../../ui/modal/ModalShell.tsx'
import { useShowModal } from '../../ui/modal/useModal.ts'
import { TemporaryView } from '../../viewer/views/moving/movableView.ts'
import { EmptyFilterResult } from '../filters/views/EmptyFilterResult.tsx'
import type { SurveyViewType } from './model/surveyLayout.ts'
import { SurveyGrid } from './SurveyGrid.tsx'
import { SurveyList } from './SurveyList.tsx'
import { zoomBounds } from './SurveyTile.tsx'
import { SurveyToolbar } from './SurveyToolbar.tsx'

/** The shortcuts for zooming work here too. */
const zooms = ['toggle-zoom-mode', 'toggle-zoom-to-face'] as const

interface SurveyModeModalProps {
  viewType: SurveyViewType
  trigger?: string
}

/** Compares the selected photographs side by side, whole or with their faces. */
export function SurveyModeModal({ viewType, trigger = 'click' }: SurveyModeModalProps) {
  const { t } = useTranslation()
  const showModal = useShowModal()
  const hasImages = useSelector(selectHasVisibleImages)
  // The initializer runs once, so all events of one opening carry the same ID.
  const [modalId] = useState(() => crypto.randomUUID())
  // A single view object for all tiles, which makes them move and zoom together. It starts at the
  // centre with the smallest zoom, and `useMagnified` raises that when necessary.
  const [view] = useState(() => new TemporaryView({ position: { x: 0.5, y: 0.5 }, zoom: 0.25 }))
  const [isFitted, setFitted] = useState(true)
  // Zero until the grid has reported a size, which `useMagnified` takes as a sign to wait.
  const [room, setRoom] = useState({ width: 0, height: 0 })

  useMagnified(view, isFitted, room)

  // Kept from the first render, so that the closing event reports the same values as the opening
  // one. An object made on each render would also end and restart the effect each time.
  const [opened] = useState({ modal_id: modalId, trigger, view: viewType })
  useEffect(() => {
    trackInProject('survey_mode_opened', opened)
    return () => trackInProject('survey_mode_closed', opened)
  }, [opened])

  function change(next: SurveyViewType, by: 'key_press' | 'toolbar'): void {
    // Pressing the shortcut or button of the current view does nothing and isn't tracked.
    if (next === viewType) return
    // Passes on the trigger that opened the modal, while the event below records what changed the
    // view.
    showModal({ type: 'survey-mode', viewType: next, trigger })
    track('survey_mode_view_changed', { modal_id: modalId, trigger: by, view: next })
  }
  const shortcuts = useSelector(selectEffectiveShortcuts)
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.repeat || event.defaultPrevented) return // the key has already rated a photograph
    // Either zoom shortcut counts, but not while a control is being pressed, which would respond
    // to the same key.
    const isZoom = zooms.some(zoom => isPressOf(event, shortcuts[zoom]!, platform)) && !isPressingControl(event)
    // The key toggles, unlike the two buttons of the toolbar, which each set one state. The faces
    // view has no zoom, so the key is ignored there.
    if (viewType === 'images' && isZoom) setFitted(!isFitted)
    if (isPressOf(event, shortcuts['survey-mode']!, platform)) change('images', 'key_press')
    if (isPressOf(event, shortcuts['survey-mode-with-faces']!, platform)) change('faces', 'key_press')
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event)
    addEventListener('keydown', listener)
    return () => removeEventListener('keydown', listener)
  }, [])

  return (
    <div data-testid="survey-mode" data-shows-photographs className="flex min-h-0 grow flex-col text-gumboot">
      <ModalHeader
        noBorder
        className="z-10"
        title={t('survey.modal.surveyMode.title')}
        icon={
          <SurveyToolbar
            viewType={viewType}
            onViewType={next => change(next, 'toolbar')}
            isFitted={isFitted}
            onFit={setFitted}
            view={view}
            room={room}
          />
        }
      />
      {hasImages ? (
        <div className="flex min-h-0 grow">
          <SurveyList />
          <SurveyGrid viewType={viewType} view={isFitted ? null : view} onRoom={setRoom} />
        </div>
      ) : (
        <div className="relative grow">
          <EmptyFilterResult allowClearFilters={false} />
        </div>
      )}
    </div>
  )
}

/**
 * Makes sure that "Zoom Mode" magnifies more than "Fit", even when few photographs are left and each has more space.
 */
function useMagnified(view: TemporaryView, isFitted: boolean, room: Size): void {
  const activeId = useSelector(selectActiveImageId)
  const magnify = useEffectEvent(() => {
    // Without a loaded preview or a measured room there is nothing to compare with, and the zoom
    // stays as it is.
    const size = previews.getAny(activeId ?? '')?.size
    if (!size || !room.width) return
    // The scale at which the whole photograph just fits. One of 2400 by 1600 in a room of 1200 by
    // 800 gives 0.5.
    const fitted = Math.min(room.width / size.width, room.height / size.height)
    // Aims at twice the fitted scale within the upper bound: fitted at 0.5, a zoom of 0.25 becomes
    // 1. The outer maximum matters for small pictures: if they fit at 1.2, the result is 1.2 and
    // not the bound of 1, which would show them smaller than "Fit" does.
    if (view.getSnapshot().zoom <= fitted) view.change({ zoom: Math.max(fitted, Math.min(zoomBounds.max, 2 * fitted)) })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: who zooms out by hand is left in peace
  useLayoutEffect(() => {
    // Runs when zooming is switched on and when the room changes, but not when another photograph
    // becomes active.
    if (!isFitted) magnify()
  }, [isFitted, room])
}
