import { PreferencesModal } from '../commands/views/preferences/PreferencesModal.tsx'
import { DemoModePreferences } from '../home/views/DemoModePreferences.tsx'
import { FilenamePreferences } from '../ingest/views/FilenamePreferences.tsx'

/** The preferences, with the sections that belong to higher rooms. */
export function Preferences({ initialMenuItemId }: { initialMenuItemId?: string }) {
  return (
    <PreferencesModal
      initialMenuItemId={initialMenuItemId}
      demoMode={<DemoModePreferences />}
      fileNames={<FilenamePreferences />}
    />
  )
}
