import type { ShotInformation } from '../../../../platform/engine/contract.ts'
import { captureTimestampOf } from '../../../images/model/assets.ts'
import { writeDate } from '../../../ui/locales/dates.ts'

/** The names of the rows. The text of each one is `infoPanel.shotInfo.…` with the same name. */
export type ShotInfoName = ReturnType<typeof shotInfoRows>[number]['name']

/**
 * Returns the rows in the order in which the photographer reads them. Without a capture time, there are no rows for it.
 * `known` is the time to use until the file has been read, so that no row moves afterwards.
 */
export function shotInfoRows(shot: ShotInformation, known?: number) {
  const capturedAt = captureTimestampOf(shot.capture_time) ?? known
  const when =
    capturedAt === undefined
      ? []
      : ([
          { name: 'captureDate', value: writeDate(capturedAt, 'date') },
          { name: 'captureTime', value: writeDate(capturedAt, 'time') },
        ] as const)
  return [
    ...when,
    { name: 'dimensions', value: shot.raw_width && shot.raw_height && `${shot.raw_width} x ${shot.raw_height}` },
    { name: 'model', value: shot.model },
    { name: 'serial', value: shot.camera_serial },
    { name: 'lens', value: shot.lens },
    { name: 'iso', value: shot.iso },
    { name: 'aperture', value: shot.aperture },
    { name: 'shutterSpeed', value: shot.shutter_speed && exposureTime(shot.shutter_speed) },
    { name: 'focalLength', value: shot.focal_length },
    { name: 'flash', value: shot.flash },
    { name: 'latitude', value: shot.location?.latitude },
    { name: 'longitude', value: shot.location?.longitude },
    { name: 'firmware', value: shot.firmware },
    { name: 'program', value: shot.exposure_program },
    { name: 'focusMode', value: shot.focus_mode },
    { name: 'whiteBalance', value: shot.white_balance },
    { name: 'contrast', value: shot.contrast },
    { name: 'sharpening', value: shot.sharpness },
  ] as const
}

/**
 * Formats an exposure time as a fraction of a second. Files store 1/60 as 0.01666666667, and its reciprocal is not a
 * round number.
 */
const exposureTime = (seconds: number) =>
  seconds < 1 ? `1/${Number((1 / seconds).toPrecision(4))}` : `${Number(seconds.toPrecision(4))} s`
