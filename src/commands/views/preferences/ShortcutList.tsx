/*
 * Draws the editable shortcuts by section and lets one row at a time record new keys. The list
 * holds the id of the edited row, while the row itself holds the captured keys until Save passes
 * them up. The list then lets `rebind` work out the changes and hands them on one by one. While a
 * row is edited, its listener on the document sees key presses before the elements of the page do.
 */
import { Pencil } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useSelector } from 'react-redux'
import { trackAnalyticsEvent } from '../../../core/analytics.ts'
import { platform } from '../../../core/platform.ts'
import { Button } from '../../../ui/buttons/Button.tsx'
import { ShortcutKeyCaps } from '../../../ui/keys/ShortcutKeyCaps.tsx'
import { formatShortcutForDisplay } from '../../../ui/keys/shortcuts.ts'
import { Message } from '../../../ui/locales/Message.tsx'
import { useTranslation } from '../../../ui/locales/useTranslation.ts'
import { capturedCombination, rebind } from '../../model/capturedKeys.ts'
import { listShortcuts } from '../../model/shortcutSections.ts'
import { isProvided } from '../../runCommand.ts'
import { selectEffectiveShortcuts } from '../../select.ts'
import { usePreferenceActions } from '../../usePreferenceActions.ts'

/** Lists the commands with their keys, which can be changed. */
export function ShortcutList() {
  const { t } = useTranslation()
  const { setCustomKeyboardShortcut } = usePreferenceActions()
  const combinations = useSelector(selectEffectiveShortcuts)
  // One id serves the whole list, so starting to edit a second row ends the editing of the first
  // without saving its keys.
  const [editedId, setEditedId] = useState<string | null>(null)

  function edit(id: string | null) {
    setEditedId(id)
    trackAnalyticsEvent(
      id
        ? { topic: 'custom_keyboard_shortcut_start_edit', data: { shortcut_id: id } }
        : { topic: 'custom_keyboard_shortcut_cancel_edit' },
    )
  }
  function save(id: string, combo: string) {
    // One choice may need several changes, which is why `rebind` gets the combinations of all
    // commands and not just that of this row.
    for (const change of rebind(combinations, id, combo, platform)) setCustomKeyboardShortcut(change)
    trackAnalyticsEvent({ topic: 'custom_keyboard_shortcut_set', data: { shortcut_id: id, combo } })
  }

  return listShortcuts(isProvided, { isEditable: true }).map(({ title, rows }) => (
    <section key={title} className="mb-6 w-full">
      <h4 className="border-cinderBlock border-b pb-2 font-bold text-14">{t(title)}</h4>
      {rows.map(({ ids: [id], label }) => (
        <EditableShortcutRow
          key={id}
          id={id}
          label={typeof label === 'string' ? t(label) : <Message {...label} />}
          combination={combinations[id]!}
          isEditing={editedId === id}
          onEdit={edit}
          onSave={save}
        />
      ))}
    </section>
  ))
}

interface EditableShortcutRowProps {
  id: string
  label: ReactNode
  combination: string
  isEditing: boolean
  onEdit: (id: string | null) => void
  onSave: (id: string, combination: string) => void
}

function EditableShortcutRow({ id, label, combination, isEditing, onEdit, onSave }: EditableShortcutRowProps) {
  const { t } = useTranslation()
  // Undefined until a combination is captured; the prompt shows in the meantime.
  const [pending, setPending] = useState<string>()
  const row = useRef<HTMLDivElement>(null)
  // Starts with the current value, so that the focus effect does nothing on the first mount and
  // the list doesn't grab the focus when it appears.
  const wasEditing = useRef(isEditing)
  const capsOf = (shown: string) => (
    <ShortcutKeyCaps shortcuts={[formatShortcutForDisplay(shown, t, platform)]} isEditableStyle />
  )

  // The list passes a new `onEdit` at each render. As a dependency of the effect below it would
  // restart the capture and clear the pending keys; an effect event calls the latest one without
  // being a dependency.
  const cancel = useEffectEvent(() => onEdit(null))
  useEffect(() => {
    if (!isEditing) return
    // Leaving the edit mode doesn't clear the state, so keys from an earlier edit of this row
    // would otherwise show again and could be saved.
    setPending(undefined)
    const capture = (event: KeyboardEvent) => {
      // Escape is tested before the capture, so it ends the editing and cannot be chosen as a
      // shortcut here.
      if (event.key === 'Escape') return cancel()
      const captured = capturedCombination(event)
      // A press that gives no combination goes on to the page untouched, and an earlier capture
      // stays.
      if (!captured) return
      event.preventDefault() // the chosen keys must not run their current command
      event.stopPropagation()
      // A later combination replaces the former one, so the user can try again before saving.
      setPending(captured)
    }
    // The capture phase lets this run before handlers on the elements inside the document. The
    // removal must pass the same `true`, or the listener would stay.
    document.addEventListener('keydown', capture, true)
    return () => document.removeEventListener('keydown', capture, true)
  }, [isEditing])

  // The pressed button has gone, so the keyboard moves to the one in its place.
  useEffect(() => {
    if (wasEditing.current === isEditing) return
    wasEditing.current = isEditing
    // Entering the edit mode moves the focus in any case. Leaving it does so only if the focus
    // fell back to the body because its button vanished; if the user has already gone elsewhere,
    // such as to another row, the focus stays there.
    if (isEditing || document.activeElement === document.body) row.current?.querySelector('button')?.focus()
  }, [isEditing])

  return (
    <div
      ref={row}
      data-testid={`shortcut-${id}`}
      data-hears-escape={isEditing || undefined}
      className="group flex min-h-12 items-center gap-3 border-ballBearing border-b"
    >
      <span id={`label-of-${id}`} className="grow">
        {label}
      </span>
      {isEditing ? (
        <>
          {pending ? capsOf(pending) : <span>{t('preferences.shortcutPreferences.editShortcut.userPrompt')}</span>}
          <Button
            compact
            minWidth="4rem"
            onClick={() => {
              // With nothing captured, Save just closes the row and the old keys remain.
              if (pending) onSave(id, pending)
              onEdit(null)
            }}
          >
            {t('preferences.shortcutPreferences.editShortcut.save')}
          </Button>
          <Button compact variant="secondary" minWidth="4rem" onClick={() => onEdit(null)}>
            {t('preferences.shortcutPreferences.editShortcut.cancel')}
          </Button>
        </>
      ) : (
        <>
          <button
            type="button"
            data-testid="editable-shortcut-pencil-button"
            aria-labelledby={`label-of-${id}`}
            onClick={() => onEdit(id)}
            className="p-2 text-shadyLady opacity-0 hover:text-stealthBomber focus-visible:opacity-100 group-hover:opacity-100"
          >
            <Pencil size={14} strokeWidth={1.5} />
          </button>
          {capsOf(combination)}
        </>
      )}
    </div>
  )
}
