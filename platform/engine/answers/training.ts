import { builtInStyles } from '../develop/styles.ts'
import type { Engine } from '../engine.ts'
import { list, text } from '../requests/check.ts'
import { Refusal } from '../requests/refusal.ts'
import type { Answers } from '../requests/router.ts'

/** Trains styles. */
export function answerTraining({ database, events, trainings }: Engine): Answers {
  return {
    trainStyle({ body }) {
      const lrcats = list(body.lrcats, 'lrcats')
      for (const { lrcat_path } of lrcats) text(lrcat_path, 'lrcat_path')
      if (!lrcats.length) throw new Refusal(400, 'There is no catalog to learn from')
      trainings.order(own(body.style_id), { lrcats })
    },
    listTrainingCatalogs: ({ query }) => trainings.catalogsOf(own(query.style_id)),
    resumeUploads: () => void trainings.resume(),
    submitCorrections: () => trainings.correct(),

    /** Reports success at once, because the models are already on this machine. */
    downloadStyleModel({ query }) {
      const id = text(query.style_id, 'style_id')
      const isThere =
        builtInStyles.some(style => style.id === id) ||
        !!database.get('select 1 from styles where id = ? and model is not null', id)
      if (!isThere) throw new Refusal(404, 'This style has not learned anything yet')
      events.send('edit_model_download_completed', {
        data: { type: 'style', id, attributes: { download_succeeded: true } },
      })
    },
  }

  function own(given: unknown): string {
    const id = text(given, 'style_id')
    if (!database.get('select 1 from styles where id = ?', id)) throw new Refusal(404, 'This style does not exist')
    return id
  }
}
