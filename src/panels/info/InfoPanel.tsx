/*
 * Lays out the side panel for the active photograph: details of the shot, then the engine's
 * assessment, then the type of shoot. `ShotInfo` turns what has been read from the file into rows
 * and shows the first of them until the photographer asks for more. The prompt bubble stands
 * outside the scrolling area and is placed by the CSS anchor `--shoot-type`, which
 * `ShootTypeSection` sets, so the two names must stay the same.
 */
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/track.ts'
import { splitFilenameForDisplay } from '../../core/fileNames.ts'
import type { RootState } from '../../core/store.ts'
import { selectHasVisibleImages } from '../../filters/select.ts'
import { SHOOT_TYPE_CHANNEL } from '../../guidance/shootTypePrompts.ts'
import { PromptBubble } from '../../guidance/views/PromptBubble.tsx'
import type { Asset } from '../../images/model/image.ts'
import { selectActiveImage } from '../../images/select.ts'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { useUiHost } from '../../ui/host.tsx'
import { SidePanelFrame } from '../../ui/layout/SidePanelFrame.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { FilenameLabel } from '../../ui/pictures/FilenameLabel.tsx'
import { AssessmentSection } from './AssessmentSection.tsx'
import { shotInfoRows } from './model/shotInfo.ts'
import { ShootTypeSection } from './ShootTypeSection.tsx'
import { ShotInfoRow } from './ShotInfoRow.tsx'
import { useShotInfo } from './useShotInfo.ts'

/** The panel with information about the active photograph and its shoot. */
export function InfoPanel() {
  // If the filters hide all photographs, the panel is empty, even if one is still active in the
  // store.
  const image = useSelector((state: RootState) => (selectHasVisibleImages(state) ? selectActiveImage(state) : null))
  return (
    <SidePanelFrame headerText={<Message id="viewModes.projectView.shotInfo" />}>
      {image && (
        <div className="show-scrollbar-on-hover min-h-0 grow overflow-y-auto">
          <ShotInfo image={image} />
          <AssessmentSection image={image} />
          <ShootTypeSection />
        </div>
      )}
      <div className="absolute top-[min(anchor(--shoot-type_top),100%-70px)] left-0 h-[62px]">
        <PromptBubble
          promptType="shoot-type-tailor"
          channel={SHOOT_TYPE_CHANNEL}
          orientation="left"
          alignment="end" // the button is at the bottom of the window, so there is only space above it
          arrowSideInset={31}
          offset={12}
          hideIconButton
        />
      </div>
    </SidePanelFrame>
  )
}

/**
 * Counts the rows below the filename. With a capture time, the short list runs from the date to
 * the flash; without one, two rows fewer come first and it reaches the longitude.
 */
const SHORT = 11

function ShotInfo({ image }: { image: Asset }) {
  const shot = useShotInfo(image)
  // `ShotInfo` has no key, so the choice is kept when another photograph becomes active. It is
  // lost when the panel has no photograph to show.
  const [showAll, setShowAll] = useState(false)
  // Until the file has been read, `shot` is empty and the rows are built from `{}` and the known
  // capture time. Their names are already there, with blank values. Afterwards, a missing value
  // becomes a dash, and so does 0, since the check is `value ||`.
  const rows = shotInfoRows(shot ?? {}, image.captureTimestamp)
  const toggle = () => {
    // `showAll` is still the state before the click here, so an open list reports `show_less`.
    track(showAll ? 'info_panel_show_less' : 'info_panel_show_more', { image_id: image.id, scene_id: image.sceneId })
    setShowAll(!showAll)
  }
  return (
    <dl className="py-3 text-12">
      <ShotInfoRow name="filename" tooltip={image.filename}>
        <FilenameLabel filename={splitFilenameForDisplay(image.filename)} />
      </ShotInfoRow>
      {rows.slice(0, showAll ? undefined : SHORT).map(({ name, value }) => (
        <ShotInfoRow key={name} name={name}>
          {value || (shot && '-')}
        </ShotInfoRow>
      ))}
      {showAll && <Folder path={image.path} />}
      <ShotInfoRow>
        <button type="button" className="underline" onClick={toggle}>
          <Message id={showAll ? 'infoPanel.shotInfo.showLess' : 'infoPanel.shotInfo.showMore'} />
        </button>
      </ShotInfoRow>
    </dl>
  )
}

/**
 * A path is cut only if it has more than 22 characters. One of 22 is shown whole, and one of 23
 * becomes the ellipsis and its last 21, so the ellipsis never replaces just a single character.
 */
const SHOWN_END = 21

/** Shows the end of a long path, which says more than its start. */
function Folder({ path }: { path: string }) {
  const { showInFileManager } = useUiHost()
  // The full folder is kept for the tooltip and for the click; only the visible text is shortened.
  const folder = tessaryApi.fileHelper.path.dirname(path)
  return (
    <ShotInfoRow name="folder" tooltip={folder}>
      <LinkButton data-private="" className="min-w-0 text-left" onClick={() => showInFileManager(folder)}>
        {folder.length > SHOWN_END + 1 ? `…${folder.slice(-SHOWN_END)}` : folder}
      </LinkButton>
    </ShotInfoRow>
  )
}
