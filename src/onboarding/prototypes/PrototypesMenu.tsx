/*
 * Puts a small menu into the title bar of a prototype, with its news, a way to send feedback and a
 * line with name and version. It renders nothing in other builds. Clicks are handed to the shared
 * prototype functions with the location 'menu', which keeps them apart from those on the banner
 * and the splash screen in the analytics.
 */
import { FlaskConical } from 'lucide-react'
import { useState } from 'react'
import { track } from '../../analytics/events/track.ts'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import {
  canSendFeedback,
  isPrototypeBuild,
  openPrototypeChangelog,
  prototypeDisplayName,
  sendPrototypeFeedback,
} from './prototype.ts'

/** The menu about the prototype, in its title bar. */
export function PrototypesMenu() {
  const { t } = useTranslation()
  const [open, setOpen] = useState(false)
  // Must stay below the hooks, so that their order is the same in every render.
  if (!isPrototypeBuild()) return null
  return (
    <DropdownMenu
      open={open}
      setOpen={next => {
        // The menu is controlled: without this it would not open or close.
        setOpen(next)
        // Only opening is reported; this handler also runs with false when the menu closes.
        if (next) track('prototype_menu_opened', {})
      }}
      label={t('prototypes.menu.tooltip')}
      testId="prototype-menu-button"
      icon={<FlaskConical size={14} strokeWidth={1.5} />}
      alignment="bottom-end"
      buttonClassName="flex size-[22px] items-center justify-center rounded-full bg-gengar text-white hover:bg-sableye"
      buttonTooltipText={t('prototypes.menu.tooltip')}
      items={[
        {
          type: 'item',
          testId: 'prototype-menu-experiments',
          content: t('prototypes.menu.currentExperiments'),
          onClick: () => openPrototypeChangelog('menu'),
        },
        canSendFeedback && {
          type: 'item',
          testId: 'prototype-menu-feedback',
          content: t('prototypes.menu.sendFeedback'),
          // Opens the support chat, which is why the entry is missing when no chat address is set.
          onClick: () => sendPrototypeFeedback('menu'),
        },
        { type: 'divider' },
        {
          type: 'custom',
          content: (
            <div className="px-4 py-1 text-11 text-shadyLady">
              <Message
                id="prototypes.menu.version"
                values={{
                  prototypeName: prototypeDisplayName(tessaryApi.prototypeName),
                  version: tessaryApi.app.version ?? '',
                }}
              />
            </div>
          ),
        },
      ]}
    />
  )
}
