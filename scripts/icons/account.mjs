// Pictures of the account pages and the points mall.
import encodeQR from 'qr'
import { colours as c, glyph, path, rect, shade } from './draw.mjs'
import { header, logo } from './scenes.mjs'

/** An evident sample; the operator of the app puts its own code in this place. */
function qrCode(w, h) {
  const modules = encodeQR('https://example.com/halvora', 'raw', { ecc: 'high', border: 2 })
  const size = w / modules.length
  const dots = modules.flatMap((row, y) => row.flatMap((dark, x) => (dark ? [`M${x * size} ${y * size}h${size}v${size}h${-size}z`] : [])))
  return rect(0, 0, w, h, '#FFFFFF') + path(dots.join(''), c.dark) + rect(w * 0.4, h * 0.4, w * 0.2, h * 0.2, '#FFFFFF', 12) +
    `<g transform="translate(${w * 0.42} ${h * 0.42})">${logo(w * 0.16)}</g>`
}

/** How a photo for the doors should be, and how not. */
const face = ({ turn = 0, shift = 0, over = '', filter = '' } = {}) => (w, h) =>
  '<filter id="blur"><feGaussianBlur stdDeviation="9"/></filter>' + rect(0, 0, w, h, '#DCE9F5') + `<g ${filter}>` +
  rect(w * 0.24, h * 0.84, w * 0.52, h * 0.3, shade(c.blue, 0.3), w * 0.14) +
  glyph('emoji:woman-medium-light', '', w * (0.5 + shift), h * 0.52, w * 0.78, { turn }).replace(/#fff9ba|#a56953/g, '#3D3130') + (over && over(w, h)) + '</g>'

export const accountPictures = [
  ['icons/score_bg.png', header('#00855E', 'coins-fill'), 780, 420],
  ['aboutUs.png', logo, 240, 240],
  ['my_page/wechatqrcode.jpg', qrCode, 600, 600],
  ['my_page/face/right.png', face(), 240, 240],
  ['my_page/face/covered.png', face({ over: (w, h) => glyph('emoji:sunglasses', '', w * 0.5, h * 0.52, w * 0.5) }), 240, 240],
  ['my_page/face/side.png', face({ turn: 32, shift: 0.24 }), 240, 240],
  ['my_page/face/blurred.png', face({ filter: 'filter="url(#blur)"' }), 240, 240],
  ['my_page/face/dark.png', face({ over: (w, h) => rect(0, 0, w, h, '#000814', 0, 0.78) }), 240, 240],
]
