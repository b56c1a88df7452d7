/*
 * Shows a text field whose suggestions open on focus and can be chosen by click or keyboard. The
 * typed text, the open state and the active entry are kept here, while the parent supplies `items`
 * and can renew them when `onInputChange` reports typing. Document keys move the active entry or
 * choose it, but only while the list is open. Both ways of choosing end in `choose`, which fills
 * in the label, closes the list, leaves the field and then reports the entry.
 */
import { type ChangeEvent, type ReactNode, useId, useRef, useState } from 'react'
import { leaveField } from '../keys/focusReturn.ts'
import { useDocumentKey } from '../keys/useDocumentKey.ts'
import { ComboboxMenuItem, ComboboxPopup } from './ComboboxMenu.tsx'
import { type ComboboxEntry, isSelectableMenuItem } from './entries.tsx'
import { SearchInput, type SearchInputProps } from './SearchInput.tsx'

interface ComboboxProps extends Omit<SearchInputProps, 'value' | 'onChange'> {
  value?: ComboboxEntry | null
  items: readonly ComboboxEntry[]
  onChange: (item: ComboboxEntry) => void
  onInputChange?: (event: ChangeEvent<HTMLInputElement>) => void
  initialInputValue?: string
}

/** A text field with suggestions. */
export function Combobox({ value, items, onChange, onInputChange, initialInputValue, ...input }: ComboboxProps) {
  // Read on the first render only, so a later change of `value` does not alter the text in the
  // field.
  const [text, setText] = useState(initialInputValue ?? (value && labelOf(value)) ?? '')
  const [isOpen, setOpen] = useState(false)
  const [{ at, of }, setActive] = useState({ at: 0, of: items })
  const id = useId()
  const field = useRef<HTMLInputElement>(null)
  // The input's `aria-activedescendant` and the option's `id` must be equal, so both come from
  // here.
  const optionId = (item: ComboboxEntry | undefined) => item && `${id}-${items.indexOf(item)}`
  const selectable = items.filter(isSelectableMenuItem)
  // Lists are compared by identity, so a parent that passes a new array on each render puts the
  // active entry back to the first.
  const active = of === items ? at : 0 // a new list starts at its first entry
  // Adding the length keeps the sum from going below zero: with 3 entries, up from 0 gives (0 - 1
  // + 3) % 3 = 2, the last one.
  const move = (by: number) => setActive({ at: (active + by + selectable.length) % selectable.length, of: items })

  function choose(item: ComboboxEntry) {
    setText(labelOf(item))
    setOpen(false)
    leaveField(field.current!)
    onChange(item)
  }

  const press = (act: () => void) => (event: KeyboardEvent) => {
    event.preventDefault()
    // With nothing to choose, `move` would divide by zero and `choose` would get undefined.
    if (selectable.length) act()
  }
  useDocumentKey(
    'ArrowDown',
    press(() => move(1)),
    isOpen,
  )
  useDocumentKey(
    'ArrowUp',
    press(() => move(-1)),
    isOpen,
  )
  useDocumentKey(
    'Enter',
    press(() => choose(selectable[active]!)),
    isOpen,
  )

  return (
    <ComboboxPopup
      open={isOpen}
      setOpen={setOpen}
      id={id}
      host={
        <SearchInput
          role="combobox"
          aria-expanded={isOpen}
          aria-controls={isOpen ? id : undefined}
          aria-activedescendant={isOpen ? optionId(selectable[active]) : undefined}
          aria-autocomplete="list"
          autoComplete="off"
          {...input}
          ref={field}
          value={text}
          onFocus={() => setOpen(true)}
          onChange={event => {
            setText(event.target.value)
            onInputChange?.(event)
            setOpen(true)
          }}
          onKeyDown={event => {
            if (event.key === 'Escape') leaveField(event.currentTarget)
            if (event.key === 'Tab') setOpen(false) // the arrow keys are for photographs again
          }}
        />
      }
    >
      {items.map((item, index) => (
        <ComboboxMenuItem
          // biome-ignore lint/suspicious/noArrayIndexKey: dividers have no names of their own
          key={index}
          id={optionId(item)}
          item={item}
          isActive={item === selectable[active]}
          onClick={choose}
        >
          {item.content ?? (isSelectableMenuItem(item) ? withMatch(labelOf(item), text) : item.label)}
        </ComboboxMenuItem>
      ))}
    </ComboboxPopup>
  )
}

const labelOf = ({ displayLabel, label }: ComboboxEntry) => displayLabel ?? label

/** Highlights the typed text in a label. */
function withMatch(label: string, typed: string): ReactNode {
  // Typing " NA " marks the first "na" of "Banana": `at` is 2 and `end` is 4, so the parts are
  // "Ba", "na" and "na".
  const sought = typed.trim().toLowerCase()
  const at = label.toLowerCase().indexOf(sought)
  if (!sought || at < 0) return label
  const end = at + sought.length
  return (
    <span>
      {label.slice(0, at)}
      <b className="font-medium">{label.slice(at, end)}</b>
      {label.slice(end)}
    </span>
  )
}
