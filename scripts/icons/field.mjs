// What the staff tap and see at the gate: large, and told apart at a glance. And the badges of their honours.
import { circle, colours as c, glyph, rect, shade } from './draw.mjs'

/** A tile to tap: the code that will be read, and the way its bearer goes. */
const way = (colour, arrow) => (w, h) =>
  rect(0, 0, w, h, colour, 28) + circle(w * 0.92, h * 0.1, h * 0.5, c.white, 0.08) + circle(w * 0.06, h * 0.98, h * 0.4, c.white, 0.08) +
  glyph('scan-bold', c.white, w * 0.36, h / 2, h * 0.66) + glyph('qr-code-bold', c.white, w * 0.36, h / 2, h * 0.34) +
  glyph(arrow, c.white, w * 0.7, h / 2, h * 0.34)

const verdict = (colour, sign) => (w, h) =>
  circle(w / 2, h / 2, w * 0.5, colour, 0.14) + circle(w / 2, h / 2, w * 0.38, colour) + glyph(sign, c.white, w / 2, h / 2, w * 0.46)

const badge = (colour, sign) => (w, h) =>
  Array.from({ length: 12 }, (_, at) => circle(w / 2 + Math.sin((at * Math.PI) / 6) * w * 0.41, h / 2 + Math.cos((at * Math.PI) / 6) * w * 0.41, w * 0.085, colour)).join('') +
  circle(w / 2, h / 2, w * 0.42, colour) + circle(w / 2, h / 2, w * 0.35, shade(colour, 0.55)) + circle(w / 2, h / 2, w * 0.31, shade(colour, -0.12)) +
  glyph(sign, c.white, w / 2, h / 2, w * 0.36)

/** From the first level to the last. */
const honours = [
  ['#7FA650', 'plant-fill'], ['#2FA39A', 'sun-fill'], ['#3D7EFF', 'handshake-fill'], ['#7157D9', 'wrench-fill'],
  ['#D9577F', 'flag-fill'], ['#E07A2C', 'star-fill'], ['#D99A1C', 'medal-fill'], ['#C93A3A', 'crown-fill'],
]

export const fieldPictures = [
  ...honours.map(([colour, sign], at) => [`staff/icon/lv${at + 1}.png`, badge(colour, sign), 240, 240]),
  ['staff/comeInSaoma.png', way('#00855E', 'sign-in-bold'), 702, 420],
  ['staff/outSaoma.png', way('#2F6BDE', 'sign-out-bold'), 702, 420],
  ['smPass.png', verdict('#00A372', 'check-bold'), 360, 360],
  ['smNoPass.png', verdict('#D0342C', 'x-bold'), 360, 360],
]
