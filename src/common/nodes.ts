/** The body of a notice as the composer writes it and the notice pages read it: paragraphs and pictures in a list. */

export interface ParagraphNode {
  name: 'p'
  attrs: { style: string }
  children: [{ type: 'text'; text: string }]
}

export interface PictureNode {
  name: 'img'
  attrs: { style: string; src: string }
}

export type RichNode = ParagraphNode | PictureNode

const side = '(top|right|bottom|left)'
const known = new RegExp(
  `^(color|background-color|font-(size|weight|style)|text-(align|indent|decoration-.+)|vertical-align|display|(max-)?width
  |(margin|padding)-${side}|border-${side}-(width|style|color)|border-${side}-${side}-radius|border-collapse)$`.replace(/\s/g, ''),
)

/** The declarations of an inline style that shape a text; none of them can load a file or leave its place. */
export function cleanStyle(style: unknown): string {
  const parsed = document.createElement('i').style
  parsed.cssText = String(style ?? '')
  return [...parsed]
    .filter((property) => known.test(property))
    .map((property) => `${property}:${parsed.getPropertyValue(property)};`)
    .join('')
}

const isWebAddress = (address: unknown): address is string => typeof address === 'string' && /^https?:\/\//i.test(address)

type Drawn = { name: 'p'; style: string; text: string } | { name: 'img'; style: string; src: string }

/** What of a node from the server may be drawn; anything else than a paragraph or a picture is nothing. */
export function readNode(node: unknown): Drawn | null {
  const { name, attrs, children } = (node ?? {}) as { name?: unknown; attrs?: Record<string, unknown>; children?: unknown }
  const style = cleanStyle(attrs?.style)
  if (name === 'img') return isWebAddress(attrs?.src) ? { name, style, src: attrs.src } : null
  if (name !== 'p') return null
  const texts = (Array.isArray(children) ? children : []).filter((child) => child?.type === 'text')
  return { name, style, text: texts.map(({ text }) => text ?? '').join('') }
}
