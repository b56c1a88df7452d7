import { useState } from 'react'
import type { ColorLabel } from '../../../platform/engine/contract.ts'
import { MenuShortcutHint } from '../../ui/keys/MenuShortcutHint.tsx'
import { Message } from '../../ui/locales/Message.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { DropdownMenu } from '../../ui/menus/DropdownMenu.tsx'
import { ColorLabelDot } from '../../ui/ratings/ColorLabelDot.tsx'
import { RatingLozenge, type RatingLozengeProps } from '../../ui/ratings/RatingLozenge.tsx'

interface Props extends Omit<RatingLozengeProps, 'forceLozengeExpanded' | 'onColorMenuRequested'> {
  onColorChange: (color: ColorLabel | null) => void
  onMenuOpen?: () => void
}
const labels = ['Red', 'Yellow', 'Green', 'Blue', 'Purple'] as const

/** The rating lozenge, with the colour labels in a menu above it. */
export function RatingLozengeWithColorMenu({ onRatingChange, onColorChange, onMenuOpen, ...lozenge }: Props) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  return (
    <DropdownMenu
      open={isOpen}
      setOpen={setOpen}
      label={t('toolbar.filters.moreMenu.color')}
      alignment="top"
      offset={8}
      host={
        <RatingLozenge
          {...lozenge}
          forceLozengeExpanded={isOpen}
          onRatingChange={rating => {
            setOpen(false)
            onRatingChange?.(rating)
          }}
          onColorMenuRequested={() => {
            setOpen(!isOpen)
            if (!isOpen) onMenuOpen?.()
          }}
        />
      }
      items={[...labels, null].map(color => ({
        type: 'tick',
        isSelected: lozenge.color === color,
        onClick: () => onColorChange(color),
        content: color ? (
          <span className="flex grow items-center gap-2">
            <ColorLabelDot color={color} active />
            <Message id="toolbar.filters.color.value.ariaLabel" values={{ color }} />
            <MenuShortcutHint shortcut={`rate-${color.toLowerCase()}`} />
          </span>
        ) : (
          <Message id="filmstrip.color.none" />
        ),
      }))}
    />
  )
}
