import type { ReactNode } from 'react'

type Tag = (content: ReactNode) => ReactNode

/** What every text may hold without the view that shows it giving anything. */
export const messageTags = {
  p: content => <p>{content}</p>,
  strong: content => <strong className="font-semibold">{content}</strong>,
  em: content => <em>{content}</em>,
  bold: content => <b className="font-bold">{content}</b>,
  // Replays of a session leave out what this mark encloses.
  mask: content => <span data-private="">{content}</span>,
  br: <br />,
  up: '↑',
  down: '↓',
  left: '←',
  right: '→',
} satisfies Record<string, Tag | ReactNode>
