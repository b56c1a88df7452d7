import { openDownloadPage } from '../../clients/signIn/accountPages.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import handPhoto from '../../ui/pictures/hand-photo.svg'

/** This trial version is no longer tested: leads back to the main application. */
export function DeprecatedPrototypeNotice() {
  const openMainApplication = () =>
    tessaryApi.app.openOrvelle().then(
      () => window.close(),
      () => openDownloadPage(),
    )
  return (
    <main className="flex h-full flex-col items-center justify-center gap-6 overflow-y-auto p-8 text-center">
      <h1 className="font-light text-38">
        <Message id="prototypes.deprecated.title" values={{ name: displayName(tessaryApi.prototypeName) }} />
      </h1>
      <p className="max-w-[650px] font-medium text-14 leading-5">
        <Message id="prototypes.deprecated.description" />
      </p>
      <Button onClick={openMainApplication}>
        <Message id="prototypes.deprecated.button" />
      </Button>
      <img src={handPhoto} alt="" className="pointer-events-none mt-6" />
    </main>
  )
}

/** "orvelleRaw" is shown as "Orvelle Raw". */
const displayName = (name: string) =>
  name.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/^./, first => first.toUpperCase())
