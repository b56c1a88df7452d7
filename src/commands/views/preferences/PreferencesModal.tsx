/*
 * Puts the preference screens into one dialog, with a menu on the left and the active screen on
 * the right. The modal builds the list of entries, each carrying its screen as an element, and the
 * layout below it keeps the id of the active entry and renders that screen alone. The demo mode
 * entry is added only while its flag is on.
 */
import { type ReactNode, useState } from 'react'
import { useFeatureFlag } from '../../../clients/flags/useFlags.ts'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { ModalHeader } from '../../../ui/modal/ModalShell.tsx'
import { PreferencesAssessmentsScreen } from './AssessmentPreferences.tsx'
import { GeneralPreferences } from './GeneralPreferences.tsx'
import { ImportPreferences } from './ImportPreferences.tsx'
import { InterfacePreferences } from './InterfacePreferences.tsx'
import { KeyboardShortcutsPreferences } from './KeyboardShortcutsPreferences.tsx'
import { PreferencesMenuRow } from './PreferencesMenuRow.tsx'

interface PreferencesModalProps {
  /**
   * Optional id of the entry to open with, such as 'import'. Without it, or with an id that is not
   * in the menu, the first entry opens.
   */
  initialMenuItemId?: string
  demoMode: ReactNode
  /** Settings for file names, shown among the general ones. */
  fileNames: ReactNode
}

/** The preferences. Each change takes effect at once, so there is nothing to confirm. */
export function PreferencesModal({ initialMenuItemId, demoMode, fileNames }: PreferencesModalProps) {
  const { t } = useTranslation()
  const hasDemoMode = useFeatureFlag('demoMode').enabled
  // Creating all the screen elements here is cheap, since an element is only a description. A
  // screen mounts and runs its hooks once the layout renders it.
  return (
    <div className="flex h-[875px] max-h-[calc(100vh-70px)] w-[calc(100vw-70px)] max-w-[1250px] flex-col rounded-sm bg-white">
      <ModalHeader title={t('preferences.title')} />
      <PreferencesMenuLayout
        initialMenuItemId={initialMenuItemId}
        menuItems={[
          {
            id: 'general',
            name: t('preferences.menu.general'),
            testId: 'general-preference-menu',
            screen: <GeneralPreferences fileNames={fileNames} />,
          },
          {
            id: 'keyboard-shortcuts',
            name: t('preferences.menu.keyboardShortcuts'),
            testId: 'shortcut-preference-menu',
            screen: <KeyboardShortcutsPreferences />,
          },
          {
            id: 'assessments',
            name: t('preferences.menu.assessments'),
            testId: 'assessment-preference-menu',
            screen: <PreferencesAssessmentsScreen />,
          },
          {
            id: 'import',
            name: t('preferences.menu.import'),
            testId: 'import-preference-menu',
            screen: <ImportPreferences />,
          },
          {
            id: 'interface',
            name: t('preferences.menu.interface'),
            testId: 'interface-preference-menu',
            screen: <InterfacePreferences />,
          },
          ...(hasDemoMode ? [{ id: 'demo-mode', name: t('preferences.menu.demoMode'), screen: demoMode }] : []),
        ]}
      />
    </div>
  )
}

interface MenuItem {
  id: string
  name: string
  testId?: string
  screen: ReactNode
}

function PreferencesMenuLayout({
  menuItems,
  initialMenuItemId,
}: {
  menuItems: MenuItem[]
  initialMenuItemId?: string
}) {
  // The initial id is read only on mount, so a later change of the prop does not move the user to
  // another screen. The id is kept rather than the entry, because the entries are rebuilt on each
  // render of the modal and a kept one would hold an outdated screen.
  const [activeId, setActiveId] = useState(initialMenuItemId)
  // The fallback also covers an entry that vanishes while it is open: if the demo mode flag goes
  // off, the general screen takes over. The assertion relies on the list having at least one
  // entry.
  const active = menuItems.find(({ id }) => id === activeId) ?? menuItems[0]!
  // Comparing entries by identity works because the active one was taken from this same list. The
  // key on the screen container changes with the entry, so React builds a new container and the
  // next screen starts at the top instead of keeping the old scroll position.
  return (
    <div className="flex min-h-0 grow">
      <nav className="w-[200px] shrink-0 border-cinderBlock border-r bg-mankey">
        {menuItems.map(item => (
          <PreferencesMenuRow
            key={item.id}
            menuItem={item}
            testId={item.testId}
            isActive={item === active}
            onClick={({ id }) => setActiveId(id)}
          />
        ))}
      </nav>
      <div key={active.id} data-testid="preference-menu-screen" className="min-w-0 grow overflow-y-auto">
        {active.screen}
      </div>
    </div>
  )
}
