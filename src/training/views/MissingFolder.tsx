import type { ReactNode } from 'react'
import { LinkButton } from '../../ui/buttons/LinkButton.tsx'
import { Message } from '../../ui/locales/Message.tsx'

/** Why the making of a preset stands still, and what can be done. */
export const MissingFolder = ({ folder, onChooseOthers }: { folder: string; onChooseOthers: () => void }) => (
  <Message
    id="profiles.new.missingFolder"
    values={{ folder, link: (text: ReactNode) => <LinkButton onClick={onChooseOthers}>{text}</LinkButton> }}
  />
)
