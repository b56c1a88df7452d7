/*
 * Checks how a ship transaction goes through its operations: passing on results, cancelling,
 * failing, retrying and waiting for renames. The handler is replaced by one that records each call
 * and leaves its promise open, so a test decides when and how an operation ends. All tests share
 * one store with the images a, b and c.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { storeWith } from '../../test/smallProject.ts'
import { provideStore } from '../core/store.ts'
import { whileRenaming } from '../images/runningRenames.ts'
import type { ShipFile, ShipOperationContext, ShipOutcome, TransferArguments } from './model/operations.ts'
import { ShipTransaction } from './transaction.ts'

// The transaction imports its default handler from this module. The empty mock keeps the real
// handlers from being loaded, and each test passes its own.
vi.mock('./operations/handlers.ts', () => ({}))

const copy: TransferArguments = {
  type: 'copy',
  destination: '/out',
  destinationRelationship: 'none',
  projectAction: 'none',
}
const move: TransferArguments = { ...copy, type: 'move' }

// Must come before any transaction is created, because the constructor already reads the images
// from the store.
beforeAll(() => provideStore(storeWith({ a: {}, b: {}, c: {} })))

/** Creates a transaction whose operations end when the test says so. */
function transactionOf(...given: TransferArguments[]) {
  const calls: { type: string; context: ShipOperationContext; end(outcome: ShipOutcome): Promise<void> }[] = []
  const handle = ({ type }: { type: string }, context: ShipOperationContext) =>
    new Promise<ShipOutcome>(resolve =>
      calls.push({
        type,
        context,
        // Waits for a timer after resolving, so the transaction has handled the outcome and, if it
        // goes on, called the next handler before the test continues.
        async end(outcome) {
          resolve(outcome)
          await new Promise(next => setTimeout(next))
        },
      }),
    )
  // The id `gone` is not in the store, so the operations get only a and c.
  const transaction = new ShipTransaction({ imageIds: ['a', 'gone', 'c'], projectId: 'p', transactionId: 't' }, handle)
  for (const operation of given) transaction.addOperation(operation)
  transaction.run()
  const statuses = () => transaction.operations.map(({ status }) => status)
  return { transaction, calls, statuses }
}
const done = (files: readonly ShipFile[]): ShipOutcome => [null, { files, succeeded: files, failed: [] }]

test('each operation gets the result of the one before it, and cancelling one ends the run', async () => {
  const { transaction, calls, statuses } = transactionOf(copy, move)
  // The first handler is called before `run` returns when nothing is being renamed, so no waiting
  // is needed here.
  const given = calls[0]!.context.filesToProcess
  expect(given.map(({ id }) => id)).toEqual(['a', 'c'])
  // Passes on only c, which the second operation must then receive alone.
  await calls[0]!.end(done(given.slice(1)))
  expect(calls[1]!.context.filesToProcess.map(({ id }) => id)).toEqual(['c'])
  transaction.cancel()
  expect(transaction.getSnapshot().currentOperation).toBeUndefined()
  calls[1]!.context.onProgress({ current: 1 })
  await calls[1]!.end(done([]))
  expect(statuses()).toEqual(['completed', 'cancelled'])
  // The handler ended after the cancellation, yet its result is kept, because files may already
  // have been moved.
  expect(transaction.operations[1]).toMatchObject({ result: { files: [] } })
  expect(transaction.operations[1]!.progress).toBeUndefined()
})

test('photographs that are being renamed are shipped under their new names', async () => {
  const { promise: named, resolve: end } = Promise.withResolvers<void>()
  void whileRenaming(named)
  const { transaction, calls, statuses } = transactionOf(copy)
  // The operation counts as running while the rename is open, although its handler has not been
  // called.
  expect([calls.length, statuses()]).toEqual([0, ['inProgress']])
  end()
  await vi.waitFor(() => expect(calls).toHaveLength(1))
  transaction.cancel()
})

test('an operation without a result has failed, even if it throws', async () => {
  const { calls, statuses } = transactionOf(copy, move)
  await calls[0]!.end(done([]))
  // An empty list of files is a failure even without an error, and the operation after it never
  // starts.
  expect(statuses()).toEqual(['errored', 'waiting'])
  const handle = vi.fn(async () => Promise.reject(new Error('no')))
  const transaction = new ShipTransaction({ imageIds: ['a'], projectId: 'p', transactionId: 't' }, handle)
  transaction.addOperation(copy)
  transaction.run()
  await expect.poll(() => transaction.operations[0]).toMatchObject({ status: 'errored' })
})

test('another attempt ends the previous one, even if that was cancelled', async () => {
  const { transaction, calls, statuses } = transactionOf(copy, move)
  await calls[0]!.end(done(calls[0]!.context.filesToProcess))
  transaction.cancel()
  transaction.retryFrom('move')
  expect(statuses()).toEqual(['completed', 'inProgress'])
  // This context belongs to the cancelled attempt, so neither its progress nor its outcome may
  // change the new one.
  calls[1]!.context.onProgress({ current: 1 })
  await calls[1]!.end([{ type: 'unknown' }])
  expect(transaction.operations[1]).toMatchObject({ status: 'inProgress', progress: undefined })
  expect(calls[2]!.context).toMatchObject({ signal: { aborted: false }, filesToProcess: [{ id: 'a' }, { id: 'c' }] })
  const [a] = calls[2]!.context.filesToProcess
  const moved = [{ ...a!, path: '/out/a.jpg' }]
  // An error can come with a partial result. Here a has moved and c has not.
  await calls[2]!.end([{ type: 'unknown' }, { files: moved, succeeded: moved, failed: [] }])
  expect(statuses()).toEqual(['completed', 'errored'])
  transaction.retryFrom('move')
  // The next attempt gets a at its new path and c at its old one, so it looks for each where it
  // really is.
  expect(calls[3]!.context.filesToProcess, 'where they lie now').toMatchObject([{ path: '/out/a.jpg' }, { id: 'c' }])
  await calls[3]!.end(done(calls[3]!.context.filesToProcess))
  expect(statuses()).toEqual(['completed', 'completed'])
})
