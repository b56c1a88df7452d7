import { useSelector } from 'react-redux'
import { selectIsActiveProjectMlUpload } from '../../projects/select.ts'
import { ToolbarDivider } from '../../ui/buttons/ToolbarDivider.tsx'
import { Message } from '../../ui/locales/Message.tsx'

/** Shown for photographs that were given to the developers to train the engine. */
export const PrivateImagesNotice = () =>
  useSelector(selectIsActiveProjectMlUpload) && (
    <>
      <span className="font-semibold text-11 text-parasect">
        <Message id="toolbar.privateImages.notice" />
      </span>
      <ToolbarDivider />
    </>
  )
