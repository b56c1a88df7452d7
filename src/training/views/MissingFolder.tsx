import type { ReactNode } from 'react'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'

/** Explains that a training waits for a missing folder, with a link to choose other images. */
export const MissingFolder = ({ folder, onChooseOthers }: { folder: string; onChooseOthers: () => void }) => (
  <Message
    id="profiles.new.missingFolder"
    values={{ folder, link: (text: ReactNode) => <LinkButton onClick={onChooseOthers}>{text}</LinkButton> }}
  />
)
