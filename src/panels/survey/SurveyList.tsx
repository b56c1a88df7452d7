/*
 * Draws a scrolling column of thumbnails, of which only the rows near the visible part exist in
 * the page. The order and the scene groups give the offsets of the lines, and these with the
 * measured height give the range to draw. Each row is placed absolutely inside a box that has the
 * height of the whole list, so the scroll bar stays right. Pointer input on a row is left to
 * `thumbnailPointer`, and selection and activity come back through the store.
 */
import { memo, useEffect, useMemo, useRef } from 'react'
import { useSelector } from 'react-redux'
import { selectVisibleImages, selectVisibleOrder } from '../../filters/select.ts'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage, selectSceneGroups, selectSelectedIdSet } from '../../images/select.ts'
import { thumbnails } from '../../pictures/stage.ts'
import { useStyledThumbnail } from '../../styles/useStyledImage.ts'
import { StyledThumbnail } from '../../styles/views/StyledThumbnail.tsx'
import { cn } from '../../ui/cn.ts'
import { groupedLines } from '../../ui/lists/lines.ts'
import { useElementSize } from '../../ui/lists/useElementSize.ts'
import { useListView } from '../../ui/lists/useListView.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { AspectRatioBox } from '../../ui/pictures/AspectRatioBox.tsx'
import { thumbnailPointer } from '../../viewer/thumbnailPointer.ts'
import { following } from '../lists/following.ts'

/**
 * Used both for the offsets of the lines and for the height of each row, which must agree or the
 * rows would overlap or leave gaps.
 */
const ROW = 82
const SCENE_GAP = 8

/** The list of all photographs. A click adds one to the comparison or removes it. */
export function SurveyList() {
  const { t } = useTranslation()
  const images = useSelector(selectVisibleImages)
  const { places } = useSelector(selectVisibleOrder)
  const { of } = useSelector(selectSceneGroups)
  const active = useSelector(selectActiveImage)
  const selected = useSelector(selectSelectedIdSet)
  const lines = useMemo(() => {
    const firsts: number[] = []
    // Collects the positions at which a new scene group starts. Groups a, a, b, b, b give 0 and 2.
    // Position 0 is always included if there are any photographs, and the check for it also keeps
    // `at - 1` from going below zero.
    for (let at = 0; at < places.length; at++) if (!at || of[places[at - 1]!] !== of[places[at]!]) firsts.push(at)
    return groupedLines(places.length, ROW, firsts, { gap: SCENE_GAP })
  }, [places, of])
  const list = useRef<HTMLDivElement>(null)
  const { height } = useElementSize(list)
  // An active photograph that the filter hides counts as position 0, whereas null means that there
  // is none at all.
  const { drawn } = useListView(list, height, {
    items: images,
    lines,
    columns: 1,
    active: active ? Math.max(0, images.indexOf(active.id)) : null,
    aim: 'middle',
    overscan: 2,
    following,
  })
  // The direction is set back to left-to-right on the inner box, so that only the scroll bar
  // changes sides and not the content.
  return (
    <div
      ref={list}
      role="listbox"
      aria-label={t('filmstrip.ariaLabel')}
      aria-multiselectable
      dir="rtl" // puts the scroll bar at the edge of the window
      className="show-scrollbar-on-hover w-[130px] shrink-0 overflow-y-auto overflow-x-hidden bg-caspar"
    >
      <div dir="ltr" className="relative" style={{ height: lines.total }}>
        {Array.from({ length: drawn.last - drawn.first }, (_, at) => {
          // `drawn.last` is exclusive. A position without a photograph is skipped below.
          const position = drawn.first + at
          const image = images.at(position)
          return (
            image && (
              <Row
                key={image.id}
                image={image}
                top={lines.startOf(position)}
                isActive={image.id === active?.id}
                isSelected={selected.has(image.id)}
                isInActiveScene={!!active?.sceneId && image.sceneId === active.sceneId}
              />
            )
          )
        })}
      </div>
    </div>
  )
}

interface RowProps {
  image: Asset
  top: number
  isActive: boolean
  isSelected: boolean
  /**
   * False for all rows when the active photograph has no scene, as otherwise those without one
   * would count as belonging together.
   */
  isInActiveScene: boolean
}
/**
 * All props except the photograph are plain values, so scrolling or a new active photograph
 * redraws only the rows whose props differ.
 */
const Row = memo(function Row({ image, top, isActive, isSelected, isInActiveScene }: RowProps) {
  const picture = useStyledThumbnail(image)
  // What `prepareAlso` returns becomes the cleanup of the effect, which React runs when the
  // picture changes or the row scrolls out of the drawn range.
  useEffect(() => thumbnails.prepareAlso(picture), [picture])
  return (
    <div
      role="option"
      aria-selected={isSelected}
      aria-current={isActive}
      aria-label={image.filename}
      tabIndex={-1}
      {...thumbnailPointer(image.id)}
      style={{ top, height: ROW }}
      className={cn(
        'absolute right-0 flex w-[120px] items-center border-l-2 px-1 outline-none',
        isInActiveScene ? 'border-l-stealthBomber' : 'border-l-robotFriend',
        isActive ? 'bg-stealthBomber' : isSelected ? 'bg-gumboot' : 'bg-ballBearing hover:bg-cinderBlock',
      )}
    >
      <AspectRatioBox explicitWidth={110}>
        <StyledThumbnail image={image} />
      </AspectRatioBox>
    </div>
  )
})
