import { useMemo, useState } from 'react'
import { Combobox } from '../../ui/combobox/Combobox.tsx'
import { useTranslation } from '../../ui/locales/useTranslation.ts'
import { labelInLanguage, rememberShootType, type ShootTypeItem, searchShootTypes } from '../shootTypeSearch.ts'

interface ShootTypePickerProps {
  onChange: (item: ShootTypeItem) => void
  variant?: 'search' | 'plain'
  autoFocus?: boolean
  /** A label in English. It is shown in the photographer's language. */
  initialInputValue?: string
}

/** Asks for the type of shoot. The photographer can also type a new one. */
export function ShootTypePicker({ onChange, variant, autoFocus = true, initialInputValue }: ShootTypePickerProps) {
  const { t } = useTranslation()
  const [query, setQuery] = useState('')
  return (
    <Combobox
      data-testid="shootType"
      variant={variant}
      autoFocus={autoFocus}
      placeholder={t('projects.newProject.shootType.searchPlaceholder')}
      initialInputValue={initialInputValue && labelInLanguage(initialInputValue, t)}
      items={useMemo(() => searchShootTypes(query, t), [query, t])}
      onInputChange={event => setQuery(event.target.value)}
      onChange={item => {
        rememberShootType(item.label)
        onChange(item)
      }}
    />
  )
}
