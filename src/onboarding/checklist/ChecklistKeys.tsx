/*
 * Looks up each given command in the effective shortcuts from the store, formats its combination
 * for the current platform and renders the result as keys, in the order of the commands.
 */
import { useSelector } from 'react-redux'
import { selectEffectiveShortcuts } from '../../commands/select.ts'
import { platform } from '../../core/platform.ts'
import { ShortcutKeys } from '../../ui/keys/ShortcutKeys.tsx'
import { formatShortcutForDisplay } from '../../ui/keys/shortcuts.ts'
import { useTranslation } from '../../ui/locales/useTranslation.ts'

/** Shows the photographer's current shortcuts for some commands. */
export function ChecklistKeys({
  of: commands,
  className = 'bg-ballBearing',
}: {
  of: readonly string[]
  className?: string
}) {
  const { t } = useTranslation()
  const combinations = useSelector(selectEffectiveShortcuts)
  return commands.map(command => {
    const combination = combinations[command]
    // A command without a combination gives a falsy value here, so it renders nothing.
    const keys = combination && formatShortcutForDisplay(combination, t, platform)
    return keys && <ShortcutKeys key={command} shortcuts={[keys]} keyClassName={className} />
  })
}
