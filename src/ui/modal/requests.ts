import type { JSXElementConstructor, ReactNode } from 'react'
import type { Crop } from '../../../platform/engine/contract.ts'

interface Named {
  id: string
  name: string
}
type Nothing = {}

/** Every dialog of the window, with what it is opened with. Its view is registered in the `dialogs` of the `UiHost`. */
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
  /** `closeLayer`: it lies over another dialog. */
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
  /** `since`: from when on its countdown runs. */
  /** `mayGo`: the photographer was asked whether the restart may cut off what runs. */
  'update-ready': { hasDeferred?: boolean; modalShownCount?: number; since?: number; mayGo?: boolean }
  'use-style-project-selector': { profile: Named }
  'zen-mode': Nothing
}

export type ModalType = keyof DialogProperties
export type ModalCloseReason = 'escape' | 'overlay_click'

interface CommonProperties {
  /** Where it was opened from, for the analytics of the view. */
  trigger?: string
  /** A click beside the dialog closed it; for some types also Escape. */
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
  /** Called after the dialog has closed, so that they may open the next one. */
  onConfirm?: () => void
  onCancel?: () => void
  /** The close button; without it, `onCancel`. */
  onClose?: () => void
  disablePadding?: boolean
  /** Class of both buttons. */
  className?: string
  /** For a dialog that a view shows by itself: it is the view that hides it. */
  disableAutoHide?: boolean
}
