/*
 * Renders the heading line of a block of preferences: the name at the start and, if a link is
 * given, a button at the end that hands the URL to the `openLink` of the UI host instead of
 * navigating itself.
 */
import type { ReactNode } from 'react'
import { LinkButton } from '../../../ui/buttons/LinkButton.tsx'
import { cn } from '../../../ui/cn.ts'
import { useUiHost } from '../../../ui/host.tsx'

interface PreferencesSectionHeadingProps {
  name: ReactNode
  link?: { url: string; title: ReactNode }
  className?: string
}

export function PreferencesSectionHeading({ name, link, className }: PreferencesSectionHeadingProps) {
  const { openLink } = useUiHost()
  return (
    <div className={cn('flex items-baseline justify-between', className)}>
      <h3 className="font-light text-19 text-satansHeart dark:text-arcticFox">{name}</h3>
      {link && (
        <LinkButton className="text-11 hover:text-shadyLady" onClick={() => openLink(link.url)}>
          {link.title}
        </LinkButton>
      )}
    </div>
  )
}
