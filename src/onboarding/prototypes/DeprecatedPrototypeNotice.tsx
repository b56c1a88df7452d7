/*
 * Fills the window of an outdated prototype with a message whose single button opens the main
 * application, or the download page if that fails.
 */
import { openDownloadPage } from '../../clients/signIn/accountPages.ts'
import { MessagePage } from '../../ui/layout/MessagePage.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import handPhoto from '../../ui/pictures/hand-photo.svg'
import { prototypeDisplayName } from './prototype.ts'

/** Shown when a prototype is no longer supported. It leads back to the main application. */
export function DeprecatedPrototypeNotice() {
  // The window closes only after the main application has opened. On failure it stays, so the user
  // still has the message while the download page opens.
  const openMainApplication = () =>
    tessaryApi.app.openOrvelle().then(
      () => window.close(),
      () => openDownloadPage(),
    )
  return (
    <MessagePage
      title={
        <Message id="prototypes.deprecated.title" values={{ name: prototypeDisplayName(tessaryApi.prototypeName) }} />
      }
      description={<Message id="prototypes.deprecated.description" />}
      action={<Message id="prototypes.deprecated.button" />}
      onAction={openMainApplication}
      picture={<img src={handPhoto} alt="" className="pointer-events-none mt-6" />}
    />
  )
}
