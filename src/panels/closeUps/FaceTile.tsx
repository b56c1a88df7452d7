/*
 * Places a transparent tile over one face of the shared drawing and puts into it all that belongs
 * to this face: the button for zooming, the assessments, the menu of the person and, in debug
 * mode, the engine's data. The face itself is not drawn here, so the cell must agree with the
 * drawing. The tile is also the hover group to which the menu and the badges respond.
 */
import type { MouseEvent } from 'react'
import { useSelector } from 'react-redux'
import type { Face } from '../../assessments/model/faces.ts'
import type { ElementPosition } from '../../pictures/model/closeUps.ts'
import { selectCloseUpsAssessmentsVisible, selectCloseUpsDetailedAssessments } from '../../preferences/select.ts'
import { cn } from '../../ui/cn.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { useMlDebugMode } from '../../viewer/mlDebugMode.tsx'
import { DetailedAssessments, SimpleAssessments } from './assessments.tsx'
import { CloseUpsFaceMenu } from './CloseUpsFaceMenu.tsx'
import { FaceDebugButton } from './FaceDebugButton.tsx'
import { usePersonOf } from './usePersonOf.ts'

interface FaceTileProps {
  face: Face
  cell: ElementPosition
  /** The number of the face, to distinguish it from the others. */
  number: number
  /**
   * Without it the tile has neither the button for zooming nor the menu.
   */
  onClick?: (event: MouseEvent<HTMLElement>) => void
}

/** The overlay on the close-up of a face, with the person's name and the assessments. */
export function FaceTile({ face, cell, number, onClick }: FaceTileProps) {
  const { t } = useTranslation()
  const isDebugging = useMlDebugMode()
  const areShown = useSelector(selectCloseUpsAssessmentsVisible)
  // This alone decides whether the badges are shown, while the simple colours need areShown and no
  // details. The two forms therefore never appear together.
  const isDetailed = useSelector(selectCloseUpsDetailedAssessments)
  const { person, isKeyPerson } = usePersonOf(face.id)
  // Neighbours share a line: a cell draws its left and bottom borders, except at the outer edges.
  // With the simple assessments the bottom border is left out, because the focus bar is there.
  const { x, y, width, height, isFirstColumn, isLastRow } = cell
  // The badge of a key person needs a text even when no person is known for the face.
  const name = person?.name ?? t('closeUps.badge.keySubject')
  return (
    <div
      data-testid="close-up-face"
      data-face-id={face.id}
      style={{ left: x, top: y, width, height }}
      className={cn(
        'group/tile absolute border-caspar hover:z-10 dark:border-plagueis',
        !isFirstColumn && 'border-l',
        !isLastRow && !(areShown && !isDetailed) && 'border-b',
      )}
    >
      {onClick && (
        <button
          type="button"
          tabIndex={-1}
          aria-label={person?.name ?? t({ id: 'viewer.zoomToFace', values: { number } })}
          className={cn(
            'size-full cursor-zoom-in border-2 border-transparent',
            isKeyPerson ? 'hover:border-squirtle' : 'hover:border-satansHeart',
          )}
          onClick={onClick}
        />
      )}
      {areShown && !isDetailed && <SimpleAssessments face={face} />}
      {isDetailed && <DetailedAssessments face={face} keyPerson={isKeyPerson ? name : undefined} />}
      {onClick && person && <CloseUpsFaceMenu person={person} />}
      {isDebugging && <FaceDebugButton imageId={face.imageId} faceId={face.id} />}
    </div>
  )
}
