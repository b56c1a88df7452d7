/*
 * Draws a text input in one of two looks: a large underlined one with a search icon, or a small
 * bordered one. Other props go straight to the input.
 */
import type { ComponentProps } from 'react'
import { cn } from '../cn.ts'
import { SearchIcon } from './SearchIcon.tsx'

export interface SearchInputProps extends ComponentProps<'input'> {
  variant?: 'search' | 'plain'
}

export function SearchInput({ variant = 'search', className, ...props }: SearchInputProps) {
  const isSearch = variant === 'search'
  // The props are spread after the defaults, so a caller's `type`, `dir` or `aria-label` wins.
  // `className` comes last in `cn` to override the look.
  return (
    <div className="relative flex items-center">
      {isSearch && (
        <span className="absolute left-1 text-shadyLady">
          <SearchIcon />
        </span>
      )}
      <input
        type="text"
        dir="auto"
        aria-label={props.placeholder}
        {...props}
        className={cn(
          'w-full border-cinderBlock bg-transparent outline-none placeholder:text-shadyLady',
          'focus:border-stealthBomber dark:border-shadyLady dark:focus:border-arcticFox dark:placeholder:text-tyranus',
          isSearch ? 'border-b py-3 pl-10 text-19' : 'h-9 rounded-sm border px-3 text-14',
          className,
        )}
      />
    </div>
  )
}
