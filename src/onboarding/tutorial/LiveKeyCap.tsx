/*
 * Draws a key cap that mirrors the state of the real key. Window listeners record the physical key
 * on a matching press and forget it on release, and the cap takes its colours and label from
 * whether one is recorded.
 */
import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cn } from '../../ui/cn.ts'
import { isEditableElement } from '../../ui/keys/textFields.ts'

/**
 * The names equal the values of KeyboardEvent.key, so one keyName serves both for matching and for
 * finding the icon. Other keys show their name in capitals.
 */
const arrows = { ArrowUp, ArrowDown, ArrowLeft, ArrowRight }

interface LiveKeyCapProps {
  keyName: string
  /** Any CSS colour. */
  color?: string
  size?: 'large' | 'medium'
}

/** A key that lights up while it is pressed. */
export function LiveKeyCap({ keyName, color = 'var(--color-pukeko)', size = 'large' }: LiveKeyCapProps) {
  const isPressed = useIsPressed(keyName)
  const isLarge = size === 'large'
  const Arrow = arrows[keyName as keyof typeof arrows]
  return (
    <span
      role="status"
      aria-label={isPressed ? `${keyName} pressed` : keyName}
      style={{
        borderColor: color,
        color: isPressed ? 'white' : color,
        ...(isPressed && { background: color, boxShadow: `0 0 14px ${color}` }),
      }}
      className={cn(
        'inline-flex items-center justify-center rounded-md border-2 font-sans font-semibold',
        isLarge ? 'mx-1 size-16 align-middle text-[32px] smh:size-10 smh:text-[28px]' : 'size-8 text-16',
      )}
    >
      {Arrow ? <Arrow size="60%" strokeWidth={2} /> : keyName.toUpperCase()}
    </span>
  )
}

/**
 * Returns whether a key is pressed. It compares physical keys for the release, because modifiers may have changed by
 * then.
 */
function useIsPressed(keyName: string): boolean {
  const [code, setCode] = useState<string | null>(null)
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      // Combinations are left out, so Shift+3 does not light the cap for 3.
      if (isEditableElement(event.target) || event.ctrlKey || event.metaKey || event.altKey || event.shiftKey) return
      // Ignoring case lets 't' match while Caps Lock is on.
      if (event.key.toLowerCase() === keyName.toLowerCase()) setCode(event.code)
    }
    const release = (event: KeyboardEvent) => setCode(held => (held === event.code ? null : held))
    // Once the window loses focus, the release may go elsewhere, and the cap would stay lit.
    const releaseAll = () => setCode(null)
    addEventListener('keydown', press)
    addEventListener('keyup', release)
    addEventListener('blur', releaseAll)
    return () => {
      removeEventListener('keydown', press)
      removeEventListener('keyup', release)
      removeEventListener('blur', releaseAll)
    }
  }, [keyName])
  return code !== null
}
