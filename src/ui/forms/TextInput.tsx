/*
 * Draws a text field with an optional error below it and, for passwords, a button that shows or
 * hides the text. Most props go straight to the input, so the caller decides whether it is
 * controlled. The error drives the border, the ARIA attributes and the message together, while the
 * revealed state stays inside the component.
 */
import { Eye, EyeOff } from 'lucide-react'
import { type ComponentProps, type CSSProperties, type ReactNode, useId, useState } from 'react'
import { cn } from '../cn.ts'
import { ErrorCircleIcon } from '../icons/ErrorCircleIcon.tsx'
import { useTranslation } from '../locales/useTranslation.ts'

/**
 * Each variant pairs the classes of the field with those of the reveal button inside it. A key
 * added here becomes a valid value of the variant prop.
 */
const variants = {
  cinderBlock: {
    field: `text-stealthBomber placeholder:text-shadyLady focus:border-stealthBomber
      dark:border-shadyLady dark:text-arcticFox dark:placeholder:text-tyranus dark:focus:border-arcticFox`,
    reveal: 'text-shadyLady hover:text-stealthBomber dark:hover:text-arcticFox',
  },
  pukeko: {
    field: `border-pukeko bg-puweto text-takahe caret-takahe placeholder:text-pukeko hover:border-takahe
      focus:border-takahe dark:bg-transparent dark:text-arcticFox dark:caret-arcticFox dark:hover:border-arcticFox
      dark:focus:border-arcticFox`,
    reveal: 'text-pukeko hover:text-takahe',
  },
}

interface TextInputProps extends ComponentProps<'input'> {
  /**
   * Null, undefined and an empty string count as no error: the message is not mounted and the
   * border keeps the variant's colour.
   */
  error?: ReactNode
  variant?: keyof typeof variants
  testId?: string
  /**
   * Goes to the outer box with the field and its error, whereas className goes to the input and
   * comes last among its classes.
   */
  containerClassName?: string
  containerStyle?: CSSProperties
}

/**
 * The type is taken out of the props because they are spread after the computed type and would
 * otherwise set a revealed password back to hidden.
 */
export function TextInput({
  error,
  variant = 'cinderBlock',
  testId,
  className,
  containerClassName,
  containerStyle,
  type,
  ...props
}: TextInputProps) {
  const { t } = useTranslation()
  // Links the input to its error message through aria-errormessage. An id passed by the caller
  // replaces the one on the input, but the message keeps the id derived from this one.
  const id = useId()
  // Passwords start hidden. Revealing one changes only the input's type, not its value.
  const [isRevealed, setRevealed] = useState(false)
  const isPassword = type === 'password'
  return (
    <div className={cn('flex min-h-14 flex-col', containerClassName)} style={containerStyle}>
      <div className="relative flex h-9">
        <input
          id={id}
          dir="auto"
          aria-label={props.placeholder}
          aria-invalid={!!error}
          aria-errormessage={error ? `${id}_errorMessage` : undefined}
          data-testid={testId}
          type={isPassword && isRevealed ? 'text' : type}
          {...props}
          className={cn(
            'w-full rounded-none border-cinderBlock border-b bg-transparent pl-1 tracking-[-0.01em] outline-none',
            isPassword && 'pr-8',
            variants[variant].field,
            error && 'border-voltorb dark:border-voltorb',
            className,
          )}
        />
        {isPassword && (
          <button
            type="button"
            aria-label={t('auth.login.password')}
            aria-pressed={isRevealed}
            onClick={() => setRevealed(!isRevealed)}
            className={cn('absolute inset-y-0 right-1', variants[variant].reveal)}
          >
            {isRevealed ? <EyeOff size={18} strokeWidth={1.5} /> : <Eye size={18} strokeWidth={1.5} />}
          </button>
        )}
      </div>
      {error && (
        <div className="mt-2 flex items-center gap-1 opacity-100 transition-opacity duration-100 starting:opacity-0">
          <ErrorCircleIcon label={t('shared.errorIcon.alt')} />
          <span
            id={`${id}_errorMessage`}
            data-testid="form-error"
            role="alert"
            className="font-medium text-10 text-voltorb"
          >
            {error}
          </span>
        </div>
      )}
    </div>
  )
}
