/*
 * Shows the close-ups of a photograph as one drawing, with tiles over it that take the clicks and
 * show the labels. The view asks for the picture that belongs to the close-ups and remembers the
 * last one that arrived. While the next is on its way, the last one stays dimmed beneath a
 * spinner; a search or a failure is shown without it. Once the picture is there, the tiles use its
 * cut-outs to turn a click in the panel back into a point of the photograph.
 */
import { type MouseEvent, type ReactNode, useState } from 'react'
import type { Point, Rect, Size } from '../../core/geometry.ts'
import type { Asset } from '../../images/model/image.ts'
import { hasFaces } from '../../images/select.ts'
import type { Picture } from '../../pictures/decode.worker.ts'
import { cellsFor } from '../../pictures/model/closeUps.ts'
import type { Pictures } from '../../pictures/pictures.ts'
import { useHasNoPicture, usePicture } from '../../pictures/views/usePictureState.ts'
import { cn } from '../../ui/cn.ts'
import { hasClosedMenu } from '../../ui/keys/press.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { CanvasThumbnail } from '../../ui/pictures/CanvasThumbnail.tsx'
import { ThumbnailStateView } from '../../ui/pictures/ThumbnailStateView.tsx'
import { LateSpinner } from '../../ui/progress/LateSpinner.tsx'
import { clickedPoint } from '../../viewer/model/clickedPoint.ts'
import type { CloseUps } from './closeUpsOf.ts'
import { useCloseUpsOf } from './closeUpsOf.ts'
import { ElementTile } from './ElementTile.tsx'
import { FaceTile } from './FaceTile.tsx'

/** What was clicked in the close-ups. */
export type Looked = 'face' | 'keyElement' | 'centre'

interface CloseUpsViewProps {
  image: Asset
  drawings: Pictures
  room: Size
  /** Whether the picture is about to be replaced, and must not be taken for the new one. */
  isWaiting?: boolean
  /** Called for a click, with the point in the uncropped photograph as shown. */
  onPoint?: (image: Asset, point: Point, looked: Looked) => void
  /** Shown for a photograph without faces, instead of its centre. */
  nobody?: ReactNode
}

/** Shows all faces of a photograph, sharp and side by side. If there are none, it shows the most important part. */
export function CloseUpsView({ image, drawings, isWaiting, ...props }: CloseUpsViewProps) {
  const closeUps = useCloseUpsOf(image)
  // Hooks cannot be skipped, so they get the photograph itself while its close-ups are unknown.
  // That picture is not taken for a finished drawing, because isThere needs closeUps too.
  const asked = closeUps?.picture ?? image
  const picture = usePicture(drawings, asked)
  const hasFailed = useHasNoPicture(drawings, asked)
  const [last, setLast] = useState(picture)
  // Setting the state while rendering makes React render again at once, before anything is
  // painted. The comparison ends this after one round, and a missing picture leaves the last one
  // in place.
  if (picture && picture !== last) setLast(picture)
  // Where hasFaces already holds, missing close-ups count as ordinary loading and get the spinner,
  // not the notice about searching.
  const isSearching = !closeUps && !hasFaces(image)
  const isThere = !!closeUps && !!picture && !isWaiting
  return (
    <>
      {last && !isSearching && !hasFailed && (
        <div className={cn('absolute inset-0', !isThere && 'opacity-30')}>
          <CanvasThumbnail image={last.bitmap} />
        </div>
      )}
      {isThere ? (
        <Tiles image={image} closeUps={closeUps} picture={picture} {...props} />
      ) : isSearching && !isWaiting ? (
        <Searching />
      ) : hasFailed ? (
        <ThumbnailStateView state={{ kind: 'unavailable' }} />
      ) : (
        <div className="absolute inset-0">
          <LateSpinner />
        </div>
      )}
    </>
  )
}

interface TilesProps extends Pick<CloseUpsViewProps, 'image' | 'room' | 'onPoint' | 'nobody'> {
  closeUps: CloseUps
  picture: Picture
}
function Tiles({ image, closeUps: { faces, isOfKeyElement }, picture, room, onPoint, nobody }: TilesProps) {
  // Without onPoint this returns undefined, and FaceTile then leaves out its button and its menu.
  const clickOn = (cut: Rect, looked: Looked) =>
    onPoint &&
    ((event: MouseEvent<HTMLElement>) => {
      if (hasClosedMenu(event)) return
      const { x, y } = clickedPoint(event)
      // The clicked point is a share of the tile, and the cut says which part of the photograph
      // the tile shows. With a cut at x 40 that is 20 wide, a click at 0.5 gives 40 + 0.5 * 20 =
      // 50.
      onPoint(image, { x: cut.x + x * cut.width, y: cut.y + y * cut.height }, looked)
    })
  // The cut-outs are matched to the faces by index, so both must be in the same order. A face
  // without a cut-out is still shown, but cannot be clicked.
  const cuts = picture.cutOuts ?? []
  if (!faces.length)
    return (
      nobody ?? (
        <ElementTile
          isKeyElement={isOfKeyElement}
          onClick={cuts[0] && clickOn(cuts[0], isOfKeyElement ? 'keyElement' : 'centre')}
        />
      )
    )
  const cells = cellsFor(faces.length, room)
  // There is at least one face here, since the case without faces has returned above. The rest of
  // the row after this cell is covered below: if it starts at 200 and is 200 wide, the cover
  // starts at 400.
  const last = cells.at(-1)!
  return (
    <>
      {faces.map((face, at) => (
        <FaceTile
          key={face.id}
          face={face}
          cell={cells[at]!}
          number={at + 1}
          onClick={cuts[at] && clickOn(cuts[at], 'face')}
        />
      ))}
      {/* The drawing is black where there are no faces. */}
      <div className="absolute right-0 bottom-0 bg-inherit" style={{ left: last.x + last.width, top: last.y }} />
    </>
  )
}

const Searching = () => (
  <div className="absolute inset-0 flex flex-col items-center justify-center gap-4 p-6 text-center text-13 text-shadyLady dark:text-tyranus">
    <svg
      width="72"
      height="72"
      viewBox="0 0 72 72"
      fill="none"
      stroke="currentColor"
      strokeWidth="2"
      strokeLinecap="round"
      aria-hidden="true"
    >
      <path d="M6 18V6h12M54 6h12v12M66 54v12H54M18 66H6V54" />
      <circle cx="33" cy="32" r="15" />
      <path d="m44 43 12 12M28 29v2M38 29v2M27 37q6 5 12 0" />
    </svg>
    <Message id="closeUps.elementsLoading.searching" />
  </div>
)
