const SETTLED_MS = 300
let settled: ReturnType<typeof setTimeout> | undefined

/** Changes the theme without transitions, in which each view would fade at its own pace. */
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
