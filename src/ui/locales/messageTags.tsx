import type { ReactNode } from 'react'

type Tag = (content: ReactNode) => ReactNode

/** Tags that every text can use without the view giving them. */
export const messageTags = {
  p: content => <p>{content}</p>,
  strong: content => <strong className="font-semibold">{content}</strong>,
  em: content => <em>{content}</em>,
  bold: content => <b className="font-bold">{content}</b>,
  // Recordings of a session leave out what is inside this tag.
  mask: content => <span data-private="">{content}</span>,
  br: <br />,
  up: '↑',
  down: '↓',
  left: '←',
  right: '→',
} satisfies Record<string, Tag | ReactNode>
