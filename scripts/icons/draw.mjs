// SVG building blocks shared by every picture, and the writer that turns an SVG into a file.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, extname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { Resvg } from '@resvg/resvg-js'
import jpeg from 'jpeg-js'
import { encodeGif } from './gif.mjs'

const require = createRequire(import.meta.url)
const load = (set) => JSON.parse(readFileSync(require.resolve(`@iconify-json/${set}/icons.json`), 'utf8'))
const sets = { ph: load('ph'), emoji: load('fluent-emoji-flat') }

const root = fileURLToPath(new URL('../../public/static/', import.meta.url))

export const colours = {
  accent: '#00E096', accentInk: '#00734D', green: '#00B87A', blue: '#3D7EFF', orange: '#FF8A3D', red: '#FF5A5F',
  purple: '#8266FF', teal: '#12B3C7', yellow: '#F5A524', pink: '#F2689A',
  grey: '#8A9199', dark: '#1F2A33', white: '#FFFFFF',
}

/** Mixes a colour with white (amount above 0) or black (below 0). */
export function shade(hex, amount) {
  const target = amount > 0 ? 255 : 0
  const mixed = [1, 3, 5].map((at) => {
    const value = parseInt(hex.slice(at, at + 2), 16)
    return Math.round(value + (target - value) * Math.abs(amount))
  })
  return '#' + mixed.map((value) => value.toString(16).padStart(2, '0')).join('')
}

/** A glyph as SVG: a Phosphor name, or "emoji:" and a Fluent Emoji name. Centred on x, y. */
export function glyph(name, colour, x, y, size, { turn = 0, opacity = 1 } = {}) {
  const [set, icon] = name.startsWith('emoji:') ? [sets.emoji, name.slice(6)] : [sets.ph, name]
  const alias = set.aliases?.[icon]
  const found = set.icons[icon] ?? set.icons[alias?.parent]
  if (!found) throw new Error(`no glyph named ${name}`)
  const box = found.width ?? set.width ?? 16
  const place = `translate(${x - size / 2} ${y - size / 2}) rotate(${turn} ${size / 2} ${size / 2}) scale(${size / box})`
  const mirror = alias?.hFlip ? ` translate(${box}) scale(-1 1)` : ''
  return `<g transform="${place}${mirror}" opacity="${opacity}">${found.body.replaceAll('currentColor', colour)}</g>`
}

export const rect = (x, y, w, h, fill, r = 0, opacity = 1) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${fill}" opacity="${opacity}"/>`
export const circle = (x, y, r, fill, opacity = 1) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}" opacity="${opacity}"/>`
export const ellipse = (x, y, rx, ry, fill, opacity = 1) =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}" opacity="${opacity}"/>`
export const path = (d, fill, opacity = 1) => `<path d="${d}" fill="${fill}" opacity="${opacity}"/>`
export const line = (d, colour, width, opacity = 1) =>
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" opacity="${opacity}"/>`

/** Bold words in the system's Chinese font; `y` is their base line. */
export const text = (words, x, y, size, fill) =>
  `<text x="${x}" y="${y}" font-family="Noto Sans CJK SC" font-weight="700" font-size="${size}" fill="${fill}">${words}</text>`

/** A ground that runs from one colour at the top to another at the bottom. */
export const fade = (w, h, top, bottom) =>
  `<defs><linearGradient id="fade" x2="0" y2="1"><stop stop-color="${top}"/><stop offset="1" stop-color="${bottom}"/></linearGradient></defs>` +
  rect(0, 0, w, h, 'url(#fade)')

const svg = (w, h, body) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${w}" height="${h}" viewBox="0 0 ${w} ${h}">${body}</svg>`

const render = (w, h, body, options) =>
  new Resvg(svg(w, h, body), { font: { loadSystemFonts: body.includes('<text') }, ...options }).render()

/** resvg multiplies colours by their alpha; a GIF's edge needs the plain colour. */
const straight = (pixels) => pixels.map((value, at) => {
  const alpha = pixels[at | 3]
  return (at & 3) === 3 || alpha === 0 ? value : Math.min(255, Math.round((value * 255) / alpha))
})

/** Writes a picture in the format of its extension; a GIF takes a list of bodies, one a frame. */
export function save(file, w, h, body) {
  const target = root + file
  mkdirSync(dirname(target), { recursive: true })
  writeFileSync(target, encode(extname(file), w, h, body))
}

function encode(type, w, h, body) {
  if (type === '.svg') return svg(w, h, body) + '\n'
  if (type === '.png') return render(w, h, body).asPng()
  if (type === '.gif') return encodeGif(w, h, body.map((frame) => straight(render(w, h, frame).pixels)), 12)
  if (type === '.jpg' || type === '.jpeg') {
    const { pixels } = render(w, h, body, { background: '#fff' })
    return jpeg.encode({ data: pixels, width: w, height: h }, 84).data
  }
  throw new Error(`cannot write ${type}`)
}
