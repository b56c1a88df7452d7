import { useState } from 'react'
import { useSelector } from 'react-redux'
import { track } from '../../analytics/events/told.ts'
import { splitFilenameForDisplay } from '../../core/fileNames.ts'
import { selectActiveImage } from '../../images/select.ts'
import { SidePanelFrame } from '../../ui/layout/SidePanelFrame.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { FilenameLabel } from '../../ui/pictures/FilenameLabel.tsx'
import { shotInfoRows } from './model/shotInfo.ts'
import { ShotInfoRow } from './ShotInfoRow.tsx'
import { useShotInfo } from './useShotInfo.ts'

const SHORT = 11

/** What is known of the photograph that is looked at. */
export function InfoPanel() {
  const image = useSelector(selectActiveImage)
  const shot = useShotInfo(image)
  const [showAll, setShowAll] = useState(false)
  const rows = shotInfoRows(shot ?? {})
  const toggle = () => {
    track(showAll ? 'info_panel_show_less' : 'info_panel_show_more', { image_id: image?.id, scene_id: image?.sceneId })
    setShowAll(!showAll)
  }
  return (
    <SidePanelFrame headerText={<Message id="viewModes.projectView.shotInfo" />}>
      {image && (
        <dl className="min-h-0 grow overflow-y-auto py-3 text-12">
          <ShotInfoRow name="filename">
            <FilenameLabel filename={splitFilenameForDisplay(image.filename)} />
          </ShotInfoRow>
          {rows.slice(0, showAll ? undefined : SHORT).map(({ name, value }) => (
            <ShotInfoRow key={name} name={name}>
              {value || '-'}
            </ShotInfoRow>
          ))}
          <ShotInfoRow>
            <button type="button" className="underline" onClick={toggle}>
              <Message id={showAll ? 'infoPanel.shotInfo.showLess' : 'infoPanel.shotInfo.showMore'} />
            </button>
          </ShotInfoRow>
        </dl>
      )}
    </SidePanelFrame>
  )
}
