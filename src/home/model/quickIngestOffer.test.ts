/*
 * Checks for which sets of drives the copying of a card is offered, and which reason is given
 * otherwise.
 */
import { expect, test } from 'vitest'
import type { DriveAttributes } from '../../../platform/engine/contract.ts'
import { quickIngestOffer } from './quickIngestOffer.ts'

const card = { drive_type: 'DigitalCard', internal: false, mount_point: '/card' } as DriveAttributes
/**
 * An internal drive is ignored unless it is a card, so this one still counts.
 */
const builtInReader = { ...card, internal: true }
const disk = { ...card, drive_type: 'HardDisk' } as DriveAttributes
const systemDisk = { ...disk, internal: true }
/**
 * It is not internal, so only its model keeps it from counting as a plugged-in disk.
 */
const image = { ...disk, model: 'Disk Image' }

test.each([
  ['one card', [systemDisk, card, image], { shouldShow: true, mountPoint: '/card' }],
  ['one card in a built-in reader', [systemDisk, builtInReader], { shouldShow: true, mountPoint: '/card' }],
  ['a card and a disk', [card, disk], { shouldShow: false, reason: 'external_hard_drive_present' }],
  ['two cards', [card, card], { shouldShow: false, reason: 'multiple_digital_cards', numberOfCardsMounted: 2 }],
  ['nothing', [systemDisk, image], { shouldShow: false, reason: 'no_digital_card' }],
])('%s', (_, drives, offer) => expect(quickIngestOffer(drives)).toEqual(offer))
