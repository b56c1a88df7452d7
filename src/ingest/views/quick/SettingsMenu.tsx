/*
 * Shows the two copying preferences as check boxes, with an entry that opens the filename formula.
 * The values live in the Redux store and not in the dialog: a click writes the preference, and the
 * selectors bring the new value back. useQuickIngest reads the same preferences when copying
 * starts, so the callbacks here serve only to report what the user did and to show the formula.
 */
import { SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { useSelector } from 'react-redux'
import { usePreferenceActions } from '../../../commands/usePreferenceActions.ts'
import { selectDontIncludeDuplicates, selectRenameFilesOnIngest } from '../../../preferences/select.ts'
import { cn } from '../../../ui/cn.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../../ui/menus/DropdownMenu.tsx'

/**
 * The names are also used as keys when a change is reported, so a new setting needs an entry in
 * the tables of useQuickIngestEvents too.
 */
export interface QuickSettings {
  dontIncludeDuplicates: boolean
  renameFiles: boolean
}
interface SettingsMenuProps {
  onOpen: (settings: QuickSettings) => void
  /**
   * The settings passed here are those after the change.
   */
  onChange: (changed: keyof QuickSettings, settings: QuickSettings) => void
  onShowFormula: () => void
}

export function SettingsMenu({ onOpen, onChange, onShowFormula }: SettingsMenuProps) {
  const { t } = useTranslation()
  const { setDontIncludeDuplicates, setRenameFiles } = usePreferenceActions()
  const [open, setOpen] = useState(false)
  const dontIncludeDuplicates = useSelector(selectDontIncludeDuplicates)
  const renameFiles = useSelector(selectRenameFilesOnIngest)
  // These are the values of this render. They don't change within a click handler, even after the
  // preference has been set.
  const settings = { dontIncludeDuplicates, renameFiles }
  return (
    <DropdownMenu
      open={open}
      setOpen={next => {
        // Only opening is reported; closing just updates the state.
        if (next) onOpen(settings)
        setOpen(next)
      }}
      label={t('ingest.settings')}
      testId="quick-ingest-settings-button"
      alignment="bottom-end"
      popupClassName="min-w-70"
      icon={<SlidersHorizontal size={16} strokeWidth={1.5} aria-hidden />}
      buttonClassName={cn(
        'flex size-8 items-center justify-center rounded-sm hover:bg-ballBearing dark:hover:bg-white/10',
        open && 'bg-ballBearing text-pukeko dark:bg-white/10 dark:text-piwakawaka',
      )}
      items={[
        {
          type: 'checkbox',
          testId: 'dont-include-duplicates',
          isSelected: dontIncludeDuplicates,
          content: t('quickIngest.options.dontIncludeDuplicates'),
          onClick() {
            setDontIncludeDuplicates(!dontIncludeDuplicates)
            // The new value is worked out here because settings still holds the old one. If
            // duplicates are left out and renaming is off, a click reports both as false.
            onChange('dontIncludeDuplicates', { ...settings, dontIncludeDuplicates: !dontIncludeDuplicates })
          },
        },
        {
          type: 'checkbox',
          testId: 'rename-files',
          isSelected: renameFiles,
          content: `${t('quickIngest.options.renameFiles')} ${t('quickIngest.options.defaultFormula')}`,
          onClick() {
            setRenameFiles(!renameFiles)
            // Works like the item above: the flipped value overrides the old one in the copy, and
            // the other setting is passed on unchanged.
            onChange('renameFiles', { ...settings, renameFiles: !renameFiles })
          },
        },
        { type: 'divider' },
        { type: 'item', content: t('preferences.generalPreferences.rename.title'), onClick: onShowFormula },
      ]}
    />
  )
}
