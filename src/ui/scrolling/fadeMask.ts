interface ScrollEdges {
  atTop: boolean
  atBottom: boolean
}

export function readScrollEdges(
  element: Pick<HTMLElement, 'scrollTop' | 'clientHeight' | 'scrollHeight'>,
): ScrollEdges {
  return {
    atTop: element.scrollTop <= 0,
    atBottom: element.scrollTop + element.clientHeight >= element.scrollHeight - 1,
  }
}

/** Returns a mask that fades a list where more of it is hidden, or undefined when all of it is visible. */
export function fadeMask({ atTop, atBottom }: ScrollEdges): string | undefined {
  if (atTop && atBottom) return undefined
  const top = atTop ? 'black 0' : 'transparent 0, rgb(0 0 0 / 50%) 28px'
  const bottom = atBottom ? 'black 100%' : 'rgb(0 0 0 / 50%) calc(100% - 28px), transparent 100%'
  return `linear-gradient(${top}, black 56px, black calc(100% - 56px), ${bottom})`
}
