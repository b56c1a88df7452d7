/*
 * Starts edits with styles and cancels them by style. The input is checked before the run begins,
 * because the reply does not wait for the run and cannot report what happens in it.
 */
import { normalize } from 'node:path'
import type { Engine } from '../engine.ts'
import { list, text } from '../requests/check.ts'
import type { Answers } from '../requests/router.ts'
import { Editing } from '../sidecars/editing.ts'

/** Edits photographs with styles on their way to an editing program. */
export function answerEdits(engine: Engine): Answers {
  // Shared by both handlers, so that a cancellation reaches the object that does the run.
  const editing = new Editing(engine)
  return {
    editImages({ body }) {
      for (const { style_id } of list(body.styles, 'styles')) text(style_id, 'style_id')
      if (body.opens_in) list(body.opens_in, 'opens_in')
      const files = list(body.files, 'files').map(file => normalize(text(file, 'files')))
      void editing.run({ ...body, files })
    },
    cancelEdit: ({ query }) => editing.cancel(text(query.style_id, 'style_id')),
  }
}
