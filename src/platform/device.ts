/** What the app asks of the phone itself. */

export const isIos = /iPhone|iPad|iPod/.test(navigator.userAgent)

/** Calls back now and on each change with whether the phone has a network. */
export function watchNetwork(changed: (online: boolean) => void): () => void {
  const online = () => changed(true)
  const offline = () => changed(false)
  addEventListener('online', online)
  addEventListener('offline', offline)
  changed(navigator.onLine)
  return () => {
    removeEventListener('online', online)
    removeEventListener('offline', offline)
  }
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
