/*
 * Renders one of two button designs, chosen by the table in which the variant's name appears. The
 * themed design keeps its size while loading and can be adjusted in padding, width and case. The
 * plain design has fixed measures and drops those properties. Both pass the remaining attributes
 * on to a native button, and the variant types are derived from the tables, so a new entry there
 * becomes a valid variant at once.
 */
import type { ButtonHTMLAttributes, CSSProperties, Ref } from 'react'
import { cn } from '../cn.ts'
import { Spinner } from '../progress/Spinner.tsx'

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  variant?: ButtonVariant
  /**
   * Shows a spinner in place of the content and marks the button as busy, but does not disable it.
   */
  loading?: boolean
  compact?: boolean
  ref?: Ref<HTMLButtonElement>

  /** The following properties are only for the themed variants. */
  disableTransition?: boolean
  /**
   * Wins over the side padding that `minWidth` would choose.
   */
  disablePadding?: boolean
  /** Also replaces the padding at the sides. */
  minWidth?: CSSProperties['minWidth']
  uppercase?: boolean
}

/**
 * A string here holds colours, border and states; the shared measures are added in `ThemedButton`.
 */
const themedButtonVariants = {
  primary: `border-transparent bg-pukeko text-white hover:bg-tint-white-15 disabled:bg-cinderBlock disabled:text-shadyLady
    dark:disabled:bg-tyranus dark:disabled:text-robotFriend`,
  'edit-primary': `border-0 bg-arcticFox text-satansHeart hover:bg-caspar hover:shadow-orvelle disabled:opacity-10`,
  secondary: `border-puweto bg-puweto text-pukeko hover:text-[color-mix(in_srgb,white_15%,var(--color-pukeko))]
    disabled:border-cinderBlock disabled:text-cinderBlock dark:disabled:border-tyranus dark:disabled:bg-transparent
    dark:disabled:text-tyranus`,
  'edit-secondary': `border-arcticFox bg-transparent text-arcticFox hover:bg-caspar hover:text-satansHeart
    hover:shadow-orvelle disabled:opacity-50`,
  danger: 'border-voltorb bg-voltorb text-white',
  dark: `border-arcticFox bg-stealthBomber text-arcticFox hover:shadow-orvelle
    disabled:border-arcticFox/10 disabled:bg-stealthBomber/10`,
}
/**
 * Spinner colours for themed variants on which white would not do. A variant without an entry gets
 * a white spinner.
 */
const buttonLoadingColours: Partial<Record<ButtonVariant, string>> = {
  'edit-primary': 'text-stealthBomber',
  secondary: 'text-pukeko',
}

const plainButtonVariants = {
  'primary-dark-bg': `bg-arcticFox text-stealthBomber hover:bg-ballBearing hover:text-satansHeart
    disabled:text-arcticFox`,
  'secondary-dark-bg': `border border-arcticFox/50 text-ballBearing hover:bg-arcticFox/10 hover:text-arcticFox
    disabled:bg-gengar`,
  puweto: `bg-puweto text-pukeko hover:bg-[color-mix(in_srgb,white_50%,var(--color-puweto))]
    disabled:bg-cinderBlock disabled:text-arcticFox disabled:opacity-100`,
  mohua: `bg-mohua text-wani hover:bg-[color-mix(in_srgb,white_50%,var(--color-mohua))] disabled:text-arcticFox`,
  pukeko: 'bg-pukeko text-arcticFox capitalize hover:bg-tint-white-15',
  'pukeko-outlined': `border border-arcticFox/50 bg-pukeko text-arcticFox capitalize hover:border-arcticFox
    hover:bg-[#d9d9d9]/10`,
  caspar: 'bg-caspar text-pukeko hover:bg-[color-mix(in_srgb,white_50%,var(--color-caspar))]',
  stealthBomber: `bg-stealthBomber text-arcticFox hover:bg-stealthBomber/90 disabled:bg-stealthBomber
    disabled:opacity-20`,
  outlined: 'border border-pukeko bg-transparent font-normal text-pukeko hover:bg-puweto',
  'outlined-grey': `border border-robotFriend bg-transparent text-shadyLady hover:border-stealthBomber
    hover:bg-stealthBomber hover:text-arcticFox`,
  takahe: 'bg-takahe text-arcticFox hover:bg-tint-white-15',
}

type ThemedVariant = keyof typeof themedButtonVariants
type PlainVariant = keyof typeof plainButtonVariants
/**
 * A name must stand in one table only. `Button` looks in the themed table first, so an entry of
 * the same name in the plain table would never be reached.
 */
export type ButtonVariant = ThemedVariant | PlainVariant

/**
 * The `in` check does not narrow the type of `variant`, hence the casts.
 */
export function Button({ variant = 'primary', ...props }: ButtonProps) {
  return variant in themedButtonVariants ? (
    <ThemedButton variant={variant as ThemedVariant} {...props} />
  ) : (
    <PlainButton variant={variant as PlainVariant} {...props} />
  )
}

/**
 * Without a `minWidth` the sides get `px-12`; with one, say 380, they get `px-3`, as the width
 * already leaves room. A `minWidth` of 0 counts as given. The caller's `style` is spread later, so
 * a `minWidth` in there wins.
 */
function ThemedButton({
  variant,
  loading,
  compact,
  disableTransition,
  disablePadding,
  minWidth,
  uppercase = true,
  className,
  style,
  onClick,
  children,
  ...props
}: ButtonProps & { variant: ThemedVariant }) {
  // The type comes before the spread, so a caller can ask for a submit button. While loading, a
  // click is cancelled instead of passed on, which also keeps such a button from sending its form.
  // The label stays in place but transparent, so the button does not change its width under the
  // spinner. The danger variant loses its hover colours meanwhile, since they would clear the
  // background behind a white spinner.
  return (
    <button
      type="button"
      {...props}
      aria-busy={loading || undefined}
      onClick={loading ? event => event.preventDefault() : onClick}
      style={{ minWidth, ...style }}
      className={cn(
        'relative flex h-13 cursor-default items-center justify-center rounded-sm border font-bold text-12 leading-4',
        'disabled:pointer-events-none',
        themedButtonVariants[variant],
        variant === 'danger' && !loading && 'hover:bg-transparent hover:text-voltorb',
        disablePadding ? 'px-0' : minWidth === undefined ? 'px-12' : 'px-3', // long translations need some air
        compact && 'h-8 px-2 text-9 leading-4', // a text size also sets the line height
        !disableTransition && 'transition-all duration-200',
        className,
      )}
    >
      <span className={cn('flex items-center gap-2', uppercase && 'uppercase', loading && 'opacity-0')}>
        {children}
      </span>
      {loading && (
        <span data-testid="button-loading" className="absolute -inset-2 flex items-center justify-center">
          <Spinner variant="loading" className={buttonLoadingColours[variant] ?? 'text-white'} />
        </span>
      )}
    </button>
  )
}

/**
 * The themed properties are taken out under unused names, because the rest is spread onto the DOM
 * element, where React would warn about them.
 */
function PlainButton({
  variant,
  loading,
  compact,
  disableTransition: _transition,
  disablePadding: _padding,
  minWidth: _minWidth,
  uppercase: _uppercase,
  className,
  children,
  ...props
}: ButtonProps & { variant: PlainVariant }) {
  // This variant gives up one pixel of padding above and below for its border: 13 instead of 14,
  // or 6 instead of 7 when compact.
  const hasBorder = variant === 'secondary-dark-bg'
  // The spinner replaces the children here. Height and width are set by class, so the button keeps
  // its measures without them.
  return (
    <button
      type="button"
      {...props}
      aria-busy={loading || undefined}
      className={cn(
        'flex cursor-default flex-col items-center justify-center whitespace-nowrap rounded-sm font-bold transition-all',
        'disabled:pointer-events-none disabled:bg-starmie disabled:opacity-20',
        plainButtonVariants[variant],
        'dark:disabled:bg-tyranus dark:disabled:text-robotFriend dark:disabled:opacity-100',
        compact
          ? ['h-8 w-[166px] text-12', hasBorder ? 'py-[6px]' : 'py-[7px]']
          : ['h-[55px] w-full max-w-[450px] px-5 text-[18px]', hasBorder ? 'py-[13px]' : 'py-[14px]'],
        className,
      )}
    >
      {loading ? <Spinner variant="circular" size={compact ? 20 : 30} className="text-current" /> : children}
    </button>
  )
}
