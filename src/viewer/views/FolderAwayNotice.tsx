import { useSelector } from 'react-redux'
import type { RootState } from '../../core/store.ts'
import { selectImagesProject } from '../../projects/select.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { ViewerNotice } from './ViewerNotice.tsx'

/** Says that the folder of the shoot is not there. Photographs whose pictures are ready can still be seen and rated. */
export function FolderAwayNotice() {
  const isAway = useSelector((state: RootState) => selectImagesProject(state)?.available === false)
  if (!isAway) return null
  return (
    <ViewerNotice>
      <b className="block font-semibold">
        <Message id="projects.disconnectedSource.heading" />
      </b>
      <Message id="projects.disconnectedSource.hintExternal" />
    </ViewerNotice>
  )
}
