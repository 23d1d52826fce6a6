/** Where the phone can hand a link to. */

/** A link for WeChat or QQ, as their share services take it. */
export interface ShareRequest {
  provider: 'weixin' | 'qq'
  scene?: 'chat' | 'timeline'
  kind: 'web' | 'text'
  href: string
  title: string
  summary: string
  /** the card's picture */
  imageUrl: string
}

/** WeChat and QQ open only for a registered app: its shell puts their service here. A browser has none. */
export const shareService: { send?: (request: ShareRequest) => Promise<unknown> } = {}

/** Opens the phone's own share screen. False when there is none; what the user does there is not told. */
export async function shareBySystem({ href, title, content }: { href: string; title: string; content: string }): Promise<boolean> {
  if (!('share' in navigator)) return false
  try {
    await navigator.share({ title, text: content, url: href })
  } catch (failure) {
    // Whoever closes the screen has shared nothing, and knows that.
    return (failure as Error).name === 'AbortError'
  }
  return true
}
