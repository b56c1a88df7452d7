import type { EngineStyle } from '../../../platform/engine/contract.ts'

/** How far a style is on its way from its first image to a look that can be used. */
export type ProfileStatus =
  | 'incomplete'
  | 'submitted'
  | 'resubmitted'
  | 'preprocessing'
  | 'uploading'
  | 'training'
  | 'correcting'
  | 'complete'
  | 'failed'

/** What the engine says of it; the styles of others are always ready. */
export function profileStatus(style: EngineStyle): ProfileStatus {
  if (!isPersonal(style)) return 'complete'
  const hasModel = !!style.model_id
  switch (style.status) {
    case 'Incomplete':
      return 'incomplete'
    case 'Preprocessing':
      return 'preprocessing'
    case 'Uploading':
      return hasModel ? 'correcting' : 'uploading'
    case 'Training':
      return hasModel ? 'correcting' : 'training'
    case 'Complete':
      return style.model_downloaded ? 'complete' : 'training'
    case 'Failed':
      return 'failed'
    default:
      return hasModel ? 'complete' : 'training'
  }
}

export const isPersonal = ({ author = 'User' }: Pick<EngineStyle, 'author'>): boolean => author === 'User'
