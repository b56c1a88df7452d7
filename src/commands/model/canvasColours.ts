import type { PlainMessageId } from '../../ui/locales/messages.ts'

/** The colours that can surround the large picture, from dark to light, with their names. */
export const canvasColours = [
  ['#1C1C1C', 'canvasColor.obsidian'],
  ['#4F4F4F', 'canvasColor.slate'],
  ['#828282', 'canvasColor.pumice'],
  ['#DADADA', 'canvasColor.dolomite'],
  ['#F2F2F2', 'canvasColor.limestone'],
  ['#FFFFFF', 'canvasColor.chalk'],
] as const satisfies [colour: string, name: PlainMessageId][]
