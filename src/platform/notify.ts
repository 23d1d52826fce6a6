/** Notifications of the phone's own, outside the app. */

let tapped: (payload: string) => void = () => undefined

/** Hears the payload of each notification that is tapped; a new handler replaces the one before. */
export function onNotificationTap(handler: (payload: string) => void) {
  tapped = handler
}

const posted = new Set<Notification>()

const isSupported = 'Notification' in window

/** Asks for permission at the next touch, since browsers refuse the question without one. */
export function askToNotify() {
  if (!isSupported || Notification.permission !== 'default') return
  addEventListener('pointerup', () => void Notification.requestPermission(), { once: true })
}

/** Posts a notification beside the earlier ones. Without permission there is none. */
export function notify(text: string, payload: string) {
  if (!isSupported || Notification.permission !== 'granted') return
  try {
    const notification = new Notification(document.title, { body: text, icon: '/static/logo.png' })
    posted.add(notification)
    notification.onclick = () => {
      window.focus()
      notification.close()
      tapped(payload)
    }
  } catch {
    // Chrome on Android has notifications only for installed apps.
  }
}

/** Takes back what was posted: its user has signed out. */
export function closeNotifications() {
  for (const notification of posted) notification.close()
  posted.clear()
}
