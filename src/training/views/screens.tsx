/*
 * Builds the full-page messages that can come up before a preset exists: searching, connecting
 * drives, too few images and failed creation. They share one frame, which stacks an optional
 * illustration, a title, a description and the buttons. The screens hold no state of their own.
 * What happens next is decided by the callbacks that the parent passes in, and the retry link is
 * handed to the translated description as a value.
 */
import { type ReactNode, useCallback } from 'react'
import { contactSupport } from '../../analytics/supportPack.ts'
import { useEngineEvent } from '../../clients/engine/useEngineEvent.ts'
import { Button } from '../../ui/buttons/Button.tsx'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import {
  AnalyzingIllustration,
  ConnectDriveIllustration,
  EmptyFolderIllustration,
} from '../../ui/icons/builderIllustrations.tsx'
import { DarkScreenFrame } from '../../ui/layout/sections.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { Spinner } from '../../ui/progress/Spinner.tsx'
import { toast } from '../../ui/toasts/toast.ts'

interface StyleScreenProps {
  /**
   * Left out by the screen for failed creation, in which case nothing is rendered above the title.
   */
  illustration?: ReactNode
  title: ReactNode
  description: ReactNode
  /** Buttons that lead on. */
  children?: ReactNode
}

/** A screen with a single message or wait, on the way to a preset. */
export const StyleScreen = ({ illustration, title, description, children }: StyleScreenProps) => (
  <DarkScreenFrame>
    {illustration}
    <h1 className="mt-8 text-balance font-light text-38 leading-tight">{title}</h1>
    <div className="mt-4 mb-8 flex max-w-[620px] flex-col gap-3 font-medium text-14 leading-5">{description}</div>
    {children}
  </DarkScreenFrame>
)

/** Appears while catalogs are searched for and nothing is known yet. */
export const ResolvingCatalogsScreen = () => (
  <StyleScreen
    illustration={<AnalyzingIllustration />}
    title={<Message id="profiles.new.resolvingCatalogs.title" />}
    description={<Message id="profiles.new.resolvingCatalogs.description" />}
  >
    <Spinner variant="edit" />
  </StyleScreen>
)

/**
 * The button takes the focus on mount, so the Enter key is enough to go on. Mounting a drive does
 * not leave the screen; it only brings up a toast.
 */
export function ConnectDrivesScreen({ goForward }: { goForward: () => void }) {
  useEngineEvent('drive_mounted', welcomeDrive)
  return (
    <StyleScreen
      illustration={<ConnectDriveIllustration />}
      title={<Message id="profiles.new.connectDrivesScreen.title" />}
      description={<Message id="profiles.new.connectDrivesScreen.description" />}
    >
      <Button autoFocus variant="edit-primary" minWidth={380} onClick={goForward}>
        <Message id="profiles.new.connectDrivesScreen.nextButtonText" />
      </Button>
    </StyleScreen>
  )
}
/**
 * Stands outside the component, so that each render hands the same function to the event hook.
 */
function welcomeDrive({ heuristicIsMount }: { heuristicIsMount: boolean }): void {
  // Other drive events, with the flag false, pass without a toast.
  if (heuristicIsMount) toast.info({ messageId: 'profiles.new.connectDrivesScreen.newDriveFoundToast' })
}

/**
 * Both counts go into the description as values, so the text can set what was found against what
 * is needed.
 */
interface InsufficientImagesScreenProps {
  numImagesDetected: number
  numMinImages: number
  onTryAgain: () => void
  onContactSupport: () => void
}

/**
 * The large button contacts support, while trying again is a link within the description.
 */
export function InsufficientImagesScreen(props: InsufficientImagesScreenProps) {
  const { numImagesDetected, numMinImages, onTryAgain, onContactSupport } = props
  // Wraps the text it is given in a retry button. It stays the same function until `onTryAgain`
  // changes.
  const link = useCallback((text: ReactNode) => <LinkButton onClick={onTryAgain}>{text}</LinkButton>, [onTryAgain])
  return (
    <StyleScreen
      illustration={<EmptyFolderIllustration insufficientImagesVariant />}
      title={<Message id="profiles.new.insufficientImagesFound.title" />}
      description={
        <Message
          id="profiles.new.insufficientImagesFound.description"
          values={{ numImagesDetected, numMinImages, link }}
        />
      }
    >
      <Button variant="edit-primary" minWidth={380} onClick={onContactSupport}>
        <Message id="profiles.new.insufficientImages.primaryButton" />
      </Button>
    </StyleScreen>
  )
}

interface CouldNotCreatePresetsScreenProps {
  /** Opens the builder, where the photographer chooses images. */
  onSkip?: () => void
  /**
   * When it is left out, the button falls back to the shared `contactSupport`.
   */
  onContactSupport?: () => void
  onTryAgain: () => void
}

/**
 * Without `onSkip` the link below the main button is not rendered, so a caller that has no builder
 * to offer simply omits it.
 */
export function CouldNotCreatePresetsScreen(props: CouldNotCreatePresetsScreenProps) {
  const { onSkip, onContactSupport = contactSupport, onTryAgain } = props
  const link = (text: ReactNode) => <LinkButton onClick={onTryAgain}>{text}</LinkButton>
  return (
    <StyleScreen
      title={<Message id="profiles.new.couldNotCreateProfile.title" />}
      description={<Message id="profiles.new.couldNotCreateProfile.description" values={{ link }} />}
    >
      <Button variant="edit-primary" minWidth={380} onClick={onContactSupport}>
        <Message id="profiles.new.couldNotCreateProfile.primaryButton" />
      </Button>
      {onSkip && (
        <LinkButton onClick={onSkip} className="mt-6 text-12">
          <Message id="profiles.new.couldNotCreateProfile.createStyleButton" />
        </LinkButton>
      )}
    </StyleScreen>
  )
}
