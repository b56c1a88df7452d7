import { UsersRound } from 'lucide-react'

/** The icon for people, and for a face that cannot be shown. */
export const PeopleIcon = ({ size = 24, isActive }: { size?: number; isActive?: boolean }) => (
  <UsersRound size={size} strokeWidth={isActive ? 2 : 1.5} aria-hidden="true" />
)
