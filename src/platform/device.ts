/** What the app asks of the phone itself. */

export const isIos = /iPhone|iPad|iPod/.test(navigator.userAgent)

interface NetworkType extends EventTarget {
  type?: string
}

/** Calls back now and on each change of network with whether the phone has one. */
export function watchNetwork(changed: (online: boolean) => void): () => void {
  const events = new AbortController()
  const { signal } = events
  const report = () => changed(navigator.onLine)
  addEventListener('online', report, { signal })
  addEventListener('offline', report, { signal })
  // From Wi-Fi to mobile data the phone is online all the while. The event also tells of mere changes in speed.
  const { connection } = navigator as { connection?: NetworkType }
  let type = connection?.type
  connection?.addEventListener(
    'change',
    () => {
      if (connection.type !== type && navigator.onLine) report()
      type = connection.type
    },
    { signal },
  )
  report()
  return () => events.abort()
}

export function watchBackground(left: () => void): () => void {
  const changed = () => {
    if (document.hidden) left()
  }
  document.addEventListener('visibilitychange', changed)
  return () => document.removeEventListener('visibilitychange', changed)
}

/** Browsers lock the screen only for installed apps. */
export function lockPortrait() {
  const orientation = screen.orientation as ScreenOrientation & { lock?: (to: string) => Promise<void> }
  orientation?.lock?.('portrait-primary').catch(() => undefined)
}

/** The phone chooses the signs in its status bar by the colour under them. */
export function colourStatusBar(colour: string) {
  document.querySelector('meta[name=theme-color]')?.setAttribute('content', colour)
}

export function callPhone(number: string | number) {
  location.href = `tel:${String(number).replace(/[^\d+]/g, '')}`
}

export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // Plain-http pages have no clipboard object; the selection still copies.
    const field = document.createElement('textarea')
    field.value = text
    field.style.position = 'fixed'
    field.style.opacity = '0'
    document.body.append(field)
    field.select()
    const copied = document.execCommand('copy')
    field.remove()
    return copied
  }
}

/** Hands an address to the phone, outside the app. */
export function openOutside(address: string) {
  window.open(address, '_blank', 'noopener')
}

/** On iOS the app icon's badge goes when the app does. */
export function clearBadge() {
  if (isIos && 'clearAppBadge' in navigator) void navigator.clearAppBadge()
}
