import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useSelector, useStore } from 'react-redux'
import { sceneIdsOf } from '../../../analytics/events/images.ts'
import { track, trackInProject } from '../../../analytics/events/track.ts'
import { splitFilenameForDisplay } from '../../../core/fileNames.ts'
import type { AppStore } from '../../../core/store.ts'
import { selectVisibleImages } from '../../../filters/select.ts'
import { helpArticles } from '../../../guidance/helpLinks.tsx'
import { filterCleared } from '../../../images/images.ts'
import type { Asset } from '../../../images/model/image.ts'
import { selectActiveProjectId } from '../../../projects/select.ts'
import { StyledLargeThumbnail } from '../../../styles/views/StyledThumbnail.tsx'
import { Button } from '../../../ui/buttons/Button.tsx'
import { HelpArticleButton } from '../../../ui/buttons/HelpArticleButton.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { useEnterKey } from '../../../ui/keys/useEnterKey.ts'
import { writeDate } from '../../../ui/locales/dates.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { MenuDivider } from '../../../ui/menus/MenuParts.tsx'
import { ModalShell } from '../../../ui/modal/ModalShell.tsx'
import { useHideModal } from '../../../ui/modal/useModal.ts'
import { FilenameLabel } from '../../../ui/pictures/FilenameLabel.tsx'
import { toast } from '../../../ui/toasts/toast.ts'
import { Tooltip } from '../../../ui/tooltips/Tooltip.tsx'
import { readImages } from '../../../viewer/readImages.ts'
import { ImageSetSelect, useImageSets } from '../ImageSetSelect.tsx'
import {
  noOffsets,
  type Offsets,
  offsetsBetween,
  offsetUnits,
  readTypedTime,
  shifted,
  typedDate,
  typedTime,
} from '../model/captureTimes.ts'
import { inCaptureOrder } from '../model/imageSets.ts'
import { Field, Labelled, OffsetField, Stepper } from './fields.tsx'
import { saveCaptureTimes } from './saveCaptureTimes.ts'

interface ChangeCaptureTimeModalProps {
  /** Whether the dialog was opened for the selection instead of the whole shoot. */
  selectedImage?: boolean
  /** Where the dialog was opened from, for usage events. */
  trigger?: string
}

/** Corrects capture times: the photographer enters the true time of one photograph, or the difference for all. */
export function ChangeCaptureTimeModal({ selectedImage, trigger = 'system_menu' }: ChangeCaptureTimeModalProps) {
  const { t } = useTranslation()
  const store = useStore() as AppStore
  const hideModal = useHideModal()
  const projectId = useSelector(selectActiveProjectId)
  const sets = useImageSets(selectedImage)
  const [chosen, setChosen] = useState<string>(sets.initial)
  const [images, setImages] = useState<readonly Asset[]>(() => withTime(sets.imagesOf(sets.initial)))
  const [position, setPosition] = useState('1')
  const [offsets, setOffsets] = useState<Offsets>(noOffsets)
  const [typed, setTyped] = useState<{ date: string; time: string } | null>(null)
  const [errors, setErrors] = useState({ date: false, time: false })
  const [isBusy, setBusy] = useState(false)

  const at = Math.min(Math.max(Math.round(Number(position)) || 1, 1), Math.max(images.length, 1))
  const preview = images[at - 1]
  const original = preview?.captureTimestamp ?? null
  const adjusted = original === null ? null : shifted(original, offsets)
  const shownDate = typed?.date ?? (adjusted === null ? '' : writeDate(adjusted, 'date'))
  const shownTime = typed?.time ?? (adjusted === null ? '' : writeDate(adjusted, 'time'))

  const choice = useRef<'change_times' | 'cancel'>('cancel')
  const [modal_id] = useState(() => crypto.randomUUID())
  const eventData = (images: readonly Asset[]) => ({
    modal_id,
    trigger,
    image_ids: images.map(({ id }) => id),
    scene_ids: sceneIdsOf(images),
    image_count: images.length,
    camera_count: new Set(Array.from(selectVisibleImages(store.getState()), image => image.cameraSerial)).size,
  })
  const opened = useEffectEvent(() => trackInProject('change_capture_times_modal_opened', eventData(sets.selected)))
  const closed = useEffectEvent(() =>
    trackInProject('change_capture_times_modal_closed', {
      ...eventData(images),
      choice: choice.current,
      offset_years: offsets.year,
      offset_months: offsets.month,
      offset_days: offsets.day,
      offset_hours: offsets.hour,
      offset_minutes: offsets.minute,
      offset_seconds: offsets.second,
    }),
  )
  useEffect(() => {
    opened()
    return () => closed()
  }, [])

  function choose(value: string) {
    const next = withTime(sets.imagesOf(value))
    const first =
      value === 'selected' || value === 'filtered' ? -1 : next.findIndex(({ id }) => id === sets.selected[0]?.id)
    setChosen(value)
    setImages(next)
    showOther(String(Math.max(first, 0) + 1))
  }
  /** Shows another photograph, and discards the time that was typed for the previous one. */
  function showOther(next: string) {
    setPosition(next)
    changeOffsets(offsets)
  }
  function changeOffsets(next: Offsets) {
    setOffsets(next)
    setTyped(null)
    setErrors({ date: false, time: false })
  }
  function type(field: 'date' | 'time', text: string | null) {
    if (text === null) return
    const next = { date: shownDate, time: shownTime, [field]: text }
    const read = readTypedTime(next.date, next.time)
    setTyped(next)
    setErrors({ ...errors, [field]: false })
    if (read.time !== null && original !== null) setOffsets(offsetsBetween(original, read.time))
  }

  async function submit() {
    if (!projectId || !preview || isBusy) return
    const read = readTypedTime(shownDate, shownTime)
    setErrors({ date: !read.isDateRight, time: !read.isTimeRight })
    if (!read.isDateRight || !read.isTimeRight) return
    if (offsetUnits.every(unit => !offsets[unit])) return hideModal()
    setBusy(true)
    const { isSaved, failedCount } = await saveCaptureTimes(projectId, images, offsets)
    setBusy(false)
    const error = isSaved ? null : 'Failed to update capture times'
    track('capture_times_modal_outcome', { success: isSaved, error, project_id: projectId, modal_id })
    if (!isSaved) return toast.error({ messageId: 'captureTime.toast.failed' })
    if (failedCount) toast.error({ messageId: 'captureTime.toast.failedCount', values: { count: failedCount } })
    else toast.success({ messageId: 'captureTime.toast.updated', values: { count: images.length } })
    choice.current = 'change_times'
    hideModal()
    if (store.getState().images.filters.SHOW_BY_DATE) store.dispatch(filterCleared({ filterType: 'SHOW_BY_DATE' }))
    void readImages(projectId)
  }
  useEnterKey(() => void submit(), { ignoreOnTextFields: false })

  const error =
    errors.date && errors.time
      ? 'captureTime.modal.changeCaptureTime.validityErrorDateAndTime'
      : errors.date
        ? 'captureTime.modal.changeCaptureTime.validityErrorDate'
        : errors.time && 'captureTime.modal.changeCaptureTime.validityErrorTime'
  return (
    <ModalShell
      testId="change-capture-time"
      title={
        <span className="flex items-center gap-3">
          {t('captureTime.modal.changeCaptureTime.title')}
          {helpArticles.captureTimes && (
            <Tooltip text={t('captureTime.modal.changeCaptureTime.tooltip')}>
              <HelpArticleButton url={helpArticles.captureTimes} />
            </Tooltip>
          )}
        </span>
      }
      width={1000}
      onClose={hideModal}
      actions={
        <>
          <Button variant="secondary" data-closes-dialog onClick={hideModal}>
            {t('captureTime.modal.changeCaptureTime.cancel')}
          </Button>
          <Button disabled={isBusy || !images.length} loading={isBusy} onClick={() => void submit()}>
            <Message id="captureTime.modal.changeCaptureTime.changeTimesForImages" values={{ count: images.length }} />
          </Button>
        </>
      }
    >
      <div className="flex gap-12">
        <div className="flex w-1/2 flex-col gap-3">
          <Labelled label={t('captureTime.modal.changeCaptureTime.changeTimesFor')}>
            <ImageSetSelect
              label={String(t('captureTime.modal.changeCaptureTime.changeTimesFor'))}
              value={chosen}
              options={sets.options}
              onChange={choose}
            />
          </Labelled>
          <MenuDivider />
          <Labelled label={t('captureTime.modal.changeCaptureTime.previewImageNumber')}>
            <Stepper text={position} at={at} count={images.length} onChange={showOther} />
          </Labelled>
          <Labelled label={t('captureTime.modal.changeCaptureTime.previewOriginalTime')}>
            <div className="flex gap-2">
              <Field disabled value={original === null ? '' : writeDate(original, 'date')} />
              <Field disabled value={original === null ? '' : writeDate(original, 'time')} />
            </div>
          </Labelled>
          <Labelled label={t('captureTime.modal.changeCaptureTime.previewAdjustedTime')}>
            <div className="flex items-start gap-2">
              <div className="flex flex-col">
                <Field
                  data-testid="adjusted-date"
                  aria-label={String(t('captureTime.modal.changeCaptureTime.previewAdjustedTime'))}
                  aria-describedby="date-format"
                  hasError={errors.date}
                  value={shownDate}
                  onChange={event => type('date', typedDate(event.target.value, shownDate))}
                />
                <span id="date-format" className="pl-2 text-12 text-shadyLady dark:text-tyranus">
                  {t('captureTime.modal.changeCaptureTime.dateFormatHint')}
                </span>
              </div>
              <Field
                data-testid="adjusted-time"
                aria-label={String(t('captureTime.modal.changeCaptureTime.previewAdjustedTime'))}
                hasError={errors.time}
                value={shownTime}
                onChange={event => type('time', typedTime(event.target.value, shownTime))}
              />
              <LinkButton className="h-8 text-14" onClick={() => changeOffsets(noOffsets)}>
                {t('captureTime.modal.changeCaptureTime.reset')}
              </LinkButton>
            </div>
            {error && (
              <p role="alert" className="text-12 text-voltorb">
                {t(error)}
              </p>
            )}
          </Labelled>
          <MenuDivider />
          <Labelled label={t('captureTime.modal.changeCaptureTime.adjustByRelativeAmount')}>
            <div className="grid grid-cols-3 gap-2">
              {offsetUnits.map(unit => (
                <OffsetField
                  key={unit}
                  unit={unit}
                  value={offsets[unit]}
                  onChange={value => changeOffsets({ ...offsets, [unit]: value })}
                />
              ))}
            </div>
          </Labelled>
        </div>
        {preview && (
          <div className="flex w-1/2 min-w-0 flex-col gap-2">
            <p>{t('captureTime.modal.changeCaptureTime.previewImage')}</p>
            <div className="flex h-72 flex-col">
              <StyledLargeThumbnail key={preview.id} image={preview} />
            </div>
            <FilenameLabel filename={splitFilenameForDisplay(preview.filename)} className="text-12" />
          </div>
        )}
      </div>
    </ModalShell>
  )
}

/** Returns the images that have a capture time. The others cannot be changed. */
const withTime = (images: readonly Asset[]) => inCaptureOrder(images.filter(image => image.captureTimestamp != null))
