import { expect, test } from 'vitest'
import type { ShipOperation, ShipTransactionSnapshot } from './operations.ts'
import { chooseShipScreen, isShipUnfinished, shipProgress } from './screens.ts'

const ship = (operations: object[], hasUserConfirmed = false): ShipTransactionSnapshot => ({
  projectId: 'p',
  operations: operations as ShipOperation[],
  hasUserConfirmed,
  operationsByType: {},
  currentOperation: (operations as ShipOperation[]).find(({ status }) => status === 'inProgress'),
})
const copied = { type: 'copy', status: 'completed', projectAction: 'create' }
const applying = (subStatus?: string) => [
  { type: 'applySnapshots', status: 'inProgress', progress: subStatus && { subStatus } },
]

test.each([
  ['nothing while the shipment waits', ship([{ type: 'copy', status: 'waiting' }]), null],
  ['the progress of the copy', ship([{ type: 'copy', status: 'inProgress' }]), 'in-progress'],
  [
    'the folder to drag',
    ship([copied, { type: 'ship', status: 'inProgress', meta: { isDragDrop: true } }]),
    'drag-drop-ship',
  ],
  ['a request to click in Lightroom', ship(applying()), 'import-confirmation'],
  ["Lightroom's import", ship(applying('waiting_for_lightroom')), 'lightroom-import-wait'],
  ['the number of applied edits', ship(applying('applying_snapshots')), 'in-progress'],
  ['the outcome', ship([copied]), 'ship-confirmation'],
  [
    'a failure, even while other operations wait',
    ship([
      { type: 'copy', status: 'errored' },
      { type: 'ship', status: 'waiting' },
    ]),
    'ship-confirmation',
  ],
  ['the shoot again after the outcome was read', ship([copied], true), null],
])('the overlay shows %s', (_, snapshot, screen) => {
  expect(chooseShipScreen(snapshot, 'p')).toBe(screen)
  expect(chooseShipScreen(snapshot, 'another shoot')).toBeNull()
})

test('creating a project is a separate step', () => {
  const making = { ...copied, status: 'inProgress', progress: { step: 'createProject', current: 1, total: 3 } }
  expect(shipProgress(ship([making, { type: 'ship', status: 'waiting' }]))).toEqual({
    steps: ['copy', 'createProject', 'ship'],
    step: 'createProject',
    currentStepOneBased: 2,
    progressPercentage: 33,
  })
})

test.each([
  ['while files are copied', ship([{ type: 'copy', status: 'inProgress' }]), true],
  ['until a failure is read', ship([{ ...copied, result: { failed: [{}] } }]), true],
  ['no longer after a failure was read', ship([{ ...copied, result: { failed: [{}] } }], true), false],
  ['not when everything is done or was cancelled', ship([copied, { type: 'edit', status: 'cancelled' }]), false],
])('the next shoot waits: %s', (_, snapshot, waits) => {
  expect(isShipUnfinished(snapshot)).toBe(waits)
})
