const SETTLED_MS = 300
let settled: ReturnType<typeof setTimeout> | undefined

/** Colours switch at once instead of fading, each view at its own pace. */
export function withTransitionsDisabled(change: () => void): void {
  const page = document.documentElement
  clearTimeout(settled)
  page.setAttribute('data-transitions-disabled', '')
  try {
    change()
  } finally {
    settled = setTimeout(() => page.removeAttribute('data-transitions-disabled'), SETTLED_MS)
  }
}
