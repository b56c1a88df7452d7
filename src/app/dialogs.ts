import { lazy } from 'react'
import type { Dialogs } from '../ui/modal/requests.ts'

/** The views of all dialogs; each loads when it is first opened. */
export const dialogs: Dialogs = {
  'delete-database-confirmation': lazy(async () => ({
    default: (await import('./updates/DeleteDatabaseConfirmation.tsx')).DeleteDatabaseConfirmation,
  })),
  preferences: lazy(async () => ({
    default: (await import('../commands/views/preferences/PreferencesModal.tsx')).PreferencesModal,
  })),
  'rename-project': lazy(async () => ({
    default: (await import('../home/views/RenameProjectModal.tsx')).RenameProjectModal,
  })),
  'delete-projects-confirmation': lazy(async () => ({
    default: (await import('../home/views/DeleteProjectsModal.tsx')).DeleteProjectsModal,
  })),
  'reset-password': lazy(async () => ({
    default: (await import('../clients/signIn/views/ResetPasswordForm.tsx')).ResetPasswordForm,
  })),
  'zen-mode': lazy(async () => ({
    default: (await import('../viewer/views/zen/ZenModeModal.tsx')).ZenModeModal,
  })),
  'update-ready': lazy(async () => ({
    default: (await import('./updates/UpdateReadyModal.tsx')).UpdateReadyModal,
  })),
}
