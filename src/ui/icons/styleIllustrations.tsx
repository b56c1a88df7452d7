/*
 * Draws two grey pictures for AI presets that cannot be used yet. Each has one unit per pixel and
 * starts with a blob as its backdrop, over which the outlined shapes are painted in order. Their
 * greys are fixed and do not follow the theme.
 */
import { Illustration } from './Illustration.tsx'

/** Puzzle pieces that find their places, for an AI preset that is being made. */
export function StyleInProgressIllustration() {
  // The second piece is turned by 14 degrees around its own centre, (84, 46), so it looks not yet
  // in place. Moving the piece means moving that point too.
  return (
    <Illustration width={113} height={104}>
      <path
        fill="#E0E0E0"
        d="M9 52C2 30 20 10 42 14c14 2 20-9 38-6 21 4 33 26 27 46-5 17-18 18-24 30-7 14-30 20-45 11C24 87 14 69 9 52Z"
      />
      <g fill="#F2F2F2" stroke="#BDBDBD">
        <path d="M22 38h14a6 6 0 1 1 11 0h7v10a6 6 0 1 1 0 11v11H22z" />
        <path d="M68 30h32v32H89a6 6 0 1 1-11 0H68V51a6 6 0 1 0 0-11z" transform="rotate(14 84 46)" />
      </g>
      <path stroke="#BDBDBD" strokeDasharray="2 4" d="M58 54c4-1 5-6 9-8" />
      <path stroke="#BDBDBD" d="m52 22 2 7M62 17v8M72 20l-3 6" />
      <path stroke="#BDBDBD" d="M30 82h44" />
    </Illustration>
  )
}

/** A sheet and drawing tools, for an AI preset that has not been started. */
export function StyleNotReadyIllustration() {
  // The tools fan out from one shared point, (66, 92), and each covers part of the one before.
  return (
    <Illustration width={99} height={107}>
      <path
        fill="#E0E0E0"
        d="M7 60C1 41 10 18 31 13c11-3 17-9 29-6 20 5 35 25 32 47-2 15-10 19-14 30-6 15-27 19-42 12C20 88 12 76 7 60Z"
      />
      <g fill="#F2F2F2" stroke="#BDBDBD">
        <path d="M24 24h36l8 8v48H24z" />
        <path fill="none" d="M60 24v8h8M32 40h26M32 48h28M32 56h20M32 64h24" />
        <path d="m66 92 6-26 7 2-6 26z" />
        <path d="m66 92 14-23 6 4-14 23z" />
        <path d="m66 92 20-18 5 5-20 17z" />
      </g>
      <path fill="#F2F2F2" stroke="#BDBDBD" d="m40 88 27-27 4 4-27 27c-3 3-8 3-10 2 2-1 3-3 6-6Z" />
      <path stroke="#BDBDBD" d="M10 97h80" />
    </Illustration>
  )
}
