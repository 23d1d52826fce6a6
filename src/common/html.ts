import createPurifier from 'dompurify'
import { cleanStyle } from './nodes'

const tags = `p div span br hr b strong i em u s del strike sub sup small font center h1 h2 h3 h4 h5 h6 ul ol li dl dt dd
  blockquote pre code section article figure figcaption table caption colgroup col thead tbody tfoot tr th td a img`
const attributes = 'href src alt title style align color size start width height colspan rowspan'

const purifier = createPurifier(window)

purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.nodeName === 'IMG') {
    // Pictures have one look on a phone, whatever the writer's screen was.
    element.removeAttribute('style')
    element.setAttribute('loading', 'lazy')
    if (!element.hasAttribute('src')) element.remove()
  }
  if (element.hasAttribute('style')) element.setAttribute('style', cleanStyle(element.getAttribute('style')))
  if (/^(https?:|\/\/)/i.test(element.getAttribute('href') ?? '')) {
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
})

/** What of the server's HTML may be drawn: text with its markup, pictures and links to the outside. */
export const cleanHtml = (html: string) =>
  purifier.sanitize(html, {
    ALLOWED_TAGS: tags.split(/\s+/),
    ALLOWED_ATTR: attributes.split(' '),
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    ALLOWED_URI_REGEXP: /^(https?:|tel:|\/\/)/i,
  })
