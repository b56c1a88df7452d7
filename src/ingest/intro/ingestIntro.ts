import { useDispatch, useSelector } from 'react-redux'
import copySdCard from '../../ui/pictures/copy-sd-card.svg'
import castle from './castle.svg'
import imageAssessments from './image-assessments.svg'
import ingestModal from './ingest-modal.svg'
import { type IngestIntroState, ingestIntroChanged, selectIngestIntro } from './state.ts'

/**
 * Returns whether the photographer still has to be shown where card ingest is explained, and a function to change it.
 */
export function useIngestIntroState() {
  const dispatch = useDispatch()
  const state = useSelector(selectIngestIntro)
  return [state, (next: IngestIntroState) => void dispatch(ingestIntroChanged(next))] as const
}

/** The pictures of the welcome dialog: a large one, and one for each point. */
export const ingestIntroIllustrations = { large: ingestModal, points: [imageAssessments, copySdCard, castle] } as const
