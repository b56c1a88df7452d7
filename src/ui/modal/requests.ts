import type { JSXElementConstructor, ReactNode } from 'react'
import type { Crop } from '../../../platform/engine/contract.ts'

interface Named {
  id: string
  name: string
}
type Nothing = {}

/**
 * All dialogs of the window, with their properties. The view of each is registered in the `dialogs` of the `UiHost`.
 */
export interface DialogProperties {
  'auto-rate': Nothing
  'batch-crop': { sourceCrop: Crop }
  'change-capture-time': { selectedImage?: boolean }
  confirmation: { options: ConfirmationOptions }
  'delete-database-confirmation': Nothing
  'delete-image-confirmation': { imagesForDeletion: readonly string[] }
  'delete-profiles-confirmation': { profiles: readonly Named[] }
  'delete-projects-confirmation': { projects: readonly Named[] }
  'edit-opt-out-video': Nothing
  /** `closeLayer` is set when it lies over another dialog. */
  'filename-formula': { closeLayer?: () => void }
  'ingest-prompt': { mountPoint: string }
  'ingest-welcome': Nothing
  preferences: { initialMenuItemId?: string }
  'preset-type-selection': {
    availableTypes: { colour: boolean; bw: boolean }
    onSelect: (type: 'colour' | 'bw' | 'both') => void
  }
  'profile-preview-selected': { profile: Named }
  'quick-ingest-prompt': { mountPoint: string; entrypoint: string }
  'reading-camera-models-and-serials-modal': Nothing
  'reading-capture-times-modal': Nothing
  'reading-scenes-modal': { targetSort: string }
  'rename-images': Nothing
  'rename-person': { projectId: string; personId: string; currentName: string }
  'rename-profile': { profile: Named }
  'rename-project': { project: Named }
  'reset-password': Nothing
  ship: Nothing
  'stack-duplicates': Nothing
  'survey-mode': { viewType: 'images' | 'faces' }
  /** `since`: when its countdown began. */
  /** `mayGo`: whether the photographer has agreed that the restart may interrupt running work. */
  'update-ready': { hasDeferred?: boolean; modalShownCount?: number; since?: number; mayGo?: boolean }
  'use-style-project-selector': { profile: Named }
  'zen-mode': Nothing
}

export type ModalType = keyof DialogProperties
export type ModalCloseReason = 'escape' | 'overlay_click'

interface CommonProperties {
  /** Where the dialog was opened, for the usage statistics of its view. */
  trigger?: string
  /** Called when a click beside the dialog has closed it; for some types also after Escape. */
  onClose?: (reason: ModalCloseReason) => void
}
export type ModalRequest = {
  [Type in ModalType]: { type: Type } & CommonProperties & DialogProperties[Type]
}[ModalType]

export type Dialogs = {
  [Type in ModalType]?: JSXElementConstructor<CommonProperties & DialogProperties[Type]>
}

export interface ConfirmationOptions {
  title?: ReactNode
  description?: ReactNode
  confirmText?: ReactNode
  cancelText?: ReactNode
  /** "info" has nothing to cancel; "warning" is about something that cannot be undone. */
  type?: 'standard' | 'info' | 'warning'
  width?: number
  /** The callbacks run after the dialog has closed, so that they may open the next one. */
  onConfirm?: () => void
  onCancel?: () => void
  /** Called by the close button. Without it, that calls `onCancel`. */
  onClose?: () => void
  disablePadding?: boolean
  /** The class of both buttons. */
  className?: string
  /** Set this for a dialog that a view shows and hides by itself. */
  disableAutoHide?: boolean
}
