import type { ReactNode } from 'react'
import { HelpLink, helpArticles } from '../../../guidance/helpLinks.tsx'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { Message } from '../../../ui/locales/Message.tsx'
import { DialogTitle } from '../../../ui/modal/DialogTitle.tsx'
import { shipManager } from '../../manager.ts'
import { ImportPromptIllustration } from './illustrations.tsx'

const links = {
  p: (text: ReactNode) => <p className="mt-4 text-16 text-cinderBlock leading-6">{text}</p>,
  retry: (text: ReactNode) => <LinkButton onClick={() => shipManager.retryFrom('ship')}>{text}</LinkButton>,
  cancel: (text: ReactNode) => <LinkButton onClick={() => shipManager.userCancel()}>{text}</LinkButton>,
  troubleshooting: (text: ReactNode) => <HelpLink href={helpArticles.lightroomTrouble}>{text}</HelpLink>,
}

export const ScreenTitle = ({ children }: { children: ReactNode }) => (
  <DialogTitle className="font-light text-38 leading-tight [&_b]:font-semibold">{children}</DialogTitle>
)

/** Asks the photographer to click in Lightroom. */
export const ImportConfirmationScreen = () => (
  <>
    <ScreenTitle>
      <Message id="ship.shipManager.shipProgress.importConfirmation.title" />
    </ScreenTitle>
    <div className="max-w-[718px]">
      <Message id="ship.shipManager.shipProgress.importConfirmation.description" values={links} />
    </div>
    <ImportPromptIllustration />
  </>
)

export const LightroomImportWaitScreen = () => (
  <>
    <ScreenTitle>
      <Message id="ship.shipManager.shipProgress.lightroomImportWait.title" />
    </ScreenTitle>
    <div className="max-w-[648px]">
      <Message id="ship.shipManager.shipProgress.lightroomImportWait.description" values={links} />
    </div>
  </>
)
