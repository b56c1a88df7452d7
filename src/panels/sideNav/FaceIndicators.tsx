/*
 * Shows two counts for the active photograph, the faces in the foreground and those in the
 * background, each as an icon with a number and a tooltip. The two indicators choose the count,
 * icon and wording, and FacesIndicator replaces number and wording while the faces are still being
 * searched for.
 */
import { UserRound, UsersRound } from 'lucide-react'
import type { ReactNode } from 'react'
import { useSelector } from 'react-redux'
import { ImageStatus } from '../../../platform/engine/contract.ts'
import { selectBackgroundFaces, selectForegroundFaces } from '../../assessments/faces.ts'
import type { RootState } from '../../core/store.ts'
import { selectActiveImage } from '../../images/select.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { PulsingCountIndicator } from '../../ui/progress/PulsingCountIndicator.tsx'
import { Tooltip } from '../../ui/tooltips/Tooltip.tsx'

/** Shows how many people the photograph is about. */
export function PrimaryFacesIndicator() {
  const { t } = useTranslation()
  const count = useSelector((state: RootState) => selectForegroundFaces(state)?.length)
  // The other wording starts at two faces: a count of 3 takes the first text, while 1, 0 and a
  // missing count take the second.
  const id = (count ?? 0) > 1 ? 'faces.indicator.primarySecondaryDetected' : 'faces.indicator.primarySubjectDetected'
  return (
    <FacesIndicator
      icon={<UserRound size={18} strokeWidth={1.5} />}
      count={count}
      text={t({ id, values: { count: count ?? 0 } }) as string}
    />
  )
}

/** Shows how many people are in the background. */
export function TertiaryFacesIndicator() {
  const { t } = useTranslation()
  const count = useSelector((state: RootState) => selectBackgroundFaces(state)?.length)
  return (
    <FacesIndicator
      icon={<UsersRound size={16} strokeWidth={1.5} className="text-shadyLady dark:text-tyranus" />}
      count={count}
      text={t({ id: 'faces.indicator.tertiarySubjects', values: { count: count ?? 0 } }) as string}
    />
  )
}

/**
 * The text must be usable even without a count, and the callers fill in 0 for that case. The count
 * itself stays undefined, so no number is drawn, whereas a real 0 is.
 */
interface FacesIndicatorProps {
  icon: ReactNode
  /** Undefined for a moment while the faces are being loaded. */
  count: number | undefined
  text: string
}

function FacesIndicator({ icon, count, text }: FacesIndicatorProps) {
  const { t } = useTranslation()
  // The status is a set of bits, and a missing Faces bit means that the search is not finished.
  // Without an active photograph nothing is being searched.
  const isSearching = useSelector((state: RootState) => {
    const image = selectActiveImage(state)
    return !!image && !(image.status & ImageStatus.Faces)
  })
  const said = isSearching ? (t('faces.indicator.searching') as string) : text
  return (
    <Tooltip text={said} role="img" aria-label={said} orientation="left">
      <div className="relative flex size-[36px] flex-col items-center gap-[2px] pt-1 text-9 tabular-nums leading-none">
        {icon}
        {isSearching ? <PulsingCountIndicator /> : count}
      </div>
    </Tooltip>
  )
}
