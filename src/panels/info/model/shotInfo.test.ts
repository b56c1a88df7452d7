/*
 * Checks how single values of the shot are written, above all exposure times and the capture time.
 */
import { expect, test } from 'vitest'
import { shotInfoRows } from './shotInfo.ts'

/**
 * Gives `undefined` both for a row without a value and for a row that is absent.
 */
const told = (name: string, shot: Parameters<typeof shotInfoRows>[0]) =>
  shotInfoRows(shot).find(row => row.name === name)?.value

// The reciprocal of 0.01666666667 is slightly below 60 and must be rounded to it.
test.each([
  ['a sixtieth of a second, rounded as in files', 'shutterSpeed', { shutter_speed: 0.01666666667 }, '1/60'],
  ['a short exposure', 'shutterSpeed', { shutter_speed: 0.000125 }, '1/8000'],
  ['a long exposure', 'shutterSpeed', { shutter_speed: 2.5 }, '2.5 s'],
  ['an exposure of 0', 'shutterSpeed', { shutter_speed: 0 }, 0],
  [
    "capture times in the camera's time zone, wherever the photographer is",
    'captureTime',
    { capture_time: '2026-06-30T23:50:00.00+00:00' },
    '11:50:00 PM',
  ],
  ['no capture time', 'captureTime', {}, undefined],
  ['only one of two dimensions', 'dimensions', { raw_width: 6000 }, undefined],
])('%s', (_, name, shot, expected) => expect(told(name, shot)).toBe(expected))
