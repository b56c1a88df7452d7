/*
 * Checks which edits the write-back hands to its save function when changes are undone and redone.
 * The save mock gets each edit flattened to its id and attributes, and its call count shows when
 * nothing is sent.
 */
import { expect, test, vi } from 'vitest'
import { smallDocument } from '../../../test/smallProject.ts'
import { configureAppStore } from '../../app/store.ts'
import { projectActivated } from '../../core/actions.ts'
import { redo, undo } from '../../images/history.ts'
import { imageAttributesUpdated, imagesFetched, imagesMetadataChanged } from '../../images/images.ts'
import { undoWriteBackWorkflow } from './undo.ts'

const save = vi.fn()
undoWriteBackWorkflow((projectId, edits) =>
  save(
    projectId,
    edits.map(({ id, attributes }) => ({ id, ...attributes })),
  ),
)

test('the engine gets what undo and redo change, and nothing else', () => {
  const { dispatch } = configureAppStore()
  dispatch(projectActivated({ id: 'p' }))
  dispatch(imagesFetched({ projectId: 'p', images: smallDocument({ a: {} }) }))
  dispatch(undo())
  dispatch(imagesMetadataChanged({ update: [{ id: 'a', rating: 3, tag: 'rejected' }] }))
  expect(save).not.toHaveBeenCalled()

  dispatch(undo())
  // The tag goes out as two flags: rejected is sent as hide, and taking it back sets hide to
  // false.
  expect(save).toHaveBeenLastCalledWith('p', [{ id: 'a', rating: '0', tagged: false, hide: false }])
  dispatch(redo())
  expect(save).toHaveBeenLastCalledWith('p', [{ id: 'a', rating: '3', tagged: false, hide: true }])

  // This already takes rating and tag back, so the undo finds no difference to send and the count
  // stays at 2.
  dispatch(imageAttributesUpdated([{ id: 'a', attributesToUpdate: { rating: null, tag: 'untagged' } }]))
  dispatch(undo())
  expect(save).toHaveBeenCalledTimes(2)
})
