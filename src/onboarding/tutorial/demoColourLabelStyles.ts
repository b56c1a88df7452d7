const light = { star: 'light', dot: 'bg-arcticFox/30' } as const

/** The colours of the rating bar for each colour label in the culling demo. */
export const demoColourLabelStyles = {
  red: { background: 'bg-voltorb', ...light },
  yellow: { background: 'bg-abra', star: 'dark', dot: 'bg-shadyLady/80' },
  green: { background: 'bg-metapod', ...light },
  blue: { background: 'bg-gyarados', ...light },
  purple: { background: 'bg-rattata', ...light },
  default: { background: 'bg-caspar', star: 'dark', dot: 'bg-robotFriend' },
} as const
