import { type ComponentProps, useRef, useState } from 'react'
import { cn } from '../cn.ts'
import { leaveField } from '../keys/focusReturn.ts'

interface InlineEditableTextProps {
  value: string
  /** Also called when the text has not changed. */
  onChange: (text: string) => void
  inputProps?: ComponentProps<'input'>
  allowEdit?: boolean
  hoverClassName?: string
  onEditStart?: () => void
  onEditCancel?: () => void
}

/** A text that can be edited in place. Enter or a click elsewhere keeps the change, Escape discards it. */
export function InlineEditableText({
  value,
  onChange,
  inputProps,
  allowEdit = true,
  hoverClassName,
  onEditStart,
  onEditCancel,
}: InlineEditableTextProps) {
  const [text, setText] = useState<string | null>(null)
  const isCancelled = useRef(false)
  if (text === null)
    return (
      <button
        type="button"
        disabled={!allowEdit}
        onClick={event => {
          event.stopPropagation()
          isCancelled.current = false
          setText(value)
          onEditStart?.()
        }}
        className={cn('block max-w-full truncate text-left', allowEdit && ['cursor-text', hoverClassName])}
      >
        {value}
      </button>
    )
  return (
    <input
      size={text.length + 5}
      {...inputProps}
      type="text"
      value={text}
      // biome-ignore lint/a11y/noAutofocus: it takes the place of the text that was clicked
      autoFocus
      data-hears-escape
      onFocus={event => event.target.select()}
      onChange={event => setText(event.target.value)}
      onClick={event => {
        event.stopPropagation()
        inputProps?.onClick?.(event)
      }}
      onKeyDown={event => {
        event.stopPropagation()
        isCancelled.current = event.key === 'Escape'
        if (event.key === 'Escape' || event.key === 'Enter') leaveField(event.currentTarget)
        inputProps?.onKeyDown?.(event)
      }}
      onBlur={() => {
        setText(null)
        if (isCancelled.current || !text.trim()) onEditCancel?.()
        else onChange(text)
      }}
      className={cn('w-full bg-transparent', inputProps?.className)}
    />
  )
}
