import { extendTailwindMerge } from 'tailwind-merge'

/**
 * Joins class names. The later one of two for the same property wins, so a caller can override a class. The library
 * must be told the names of our theme that it cannot guess: it would take `text-14` for a colour.
 */
export const cn = extendTailwindMerge<'tint'>({
  extend: {
    theme: {
      text: ['8', '9', '10', '11', '12', '13', '14', '15', '16', '19', '22', '26', '38', '68'],
      radius: ['3'],
      tracking: ['wideish'],
      shadow: ['orvelle', 'smallButton', 'help', 'tooltip', 'quickstart', 'explainer', 'modal'],
      breakpoint: ['xxl'],
    },
    classGroups: {
      transition: [{ transition: ['color', 'bg', 'border'] }],
      tint: [{ 'bg-tint-white': ['5', '10', '15'] }],
    },
    conflictingClassGroups: { 'bg-color': ['tint'] },
  },
})
