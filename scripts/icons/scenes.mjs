// Illustrations composed of simple shapes: the estate's skyline, headers, guide pictures, placeholders.
import { circle, colours as c, ellipse, fade, glyph, line, path, rect, shade } from './draw.mjs'

/**
 * The quiet ground shared by the guide slides and passReview.
 */
const mint = '#E3F8F0'

/**
 * Lays a grid of windows over a wall standing on the line y = ground. A width of 84 gives 3
 * columns and a gap of 12, so the windows start 12, 36 and 60 from the left and leave 12 free at
 * the right. Rows stop short of the foot, and the wall reaches 4 below the ground line, which lets
 * a hill or a road drawn afterwards cover its rounded lower corners.
 */
export function building(x, ground, w, h, wall, pane = '#FFFFFF', opacity = 0.75) {
  const columns = Math.max(2, Math.round(w / 26))
  const gap = w / (columns * 2 + 1)
  let windows = ''
  for (let y = ground - h + gap * 1.4; y < ground - gap * 3; y += gap * 2.3) {
    for (let i = 0; i < columns; i++) windows += rect(x + gap * (1 + i * 2), y, gap, gap * 1.25, pane, 2, opacity)
  }
  return rect(x, ground - h, w, h + 4, wall, 6) + windows
}

/**
 * Here s is roughly the whole height: the crown tops out at 1.04 s above the ground and comes down
 * to 0.32 s, overlapping the trunk, which ends at 0.5 s. The crown must therefore follow the
 * trunk, and the smaller ellipse in a second shade comes last to lie on it.
 */
export const tree = (x, ground, s, leaf = c.green) =>
  rect(x - s * 0.05, ground - s * 0.5, s * 0.1, s * 0.5, '#A9774F', 2) +
  ellipse(x, ground - s * 0.68, s * 0.3, s * 0.36, leaf) +
  ellipse(x + s * 0.1, ground - s * 0.66, s * 0.18, s * 0.26, shade(leaf, 0.18))

/**
 * Here s is half the width, and y is not the middle: the shape rises 0.7 s above it but sinks only
 * 0.28 s below. The opacity sits on the group, so the three overlapping shapes fade as one; set on
 * each of them, it would make their overlaps show.
 */
export const cloud = (x, y, s, fill = '#FFFFFF', opacity = 1) =>
  `<g fill="${fill}" opacity="${opacity}"><rect x="${x - s}" y="${y - s * 0.28}" width="${s * 2}" height="${s * 0.56}" rx="${s * 0.28}"/>` +
  `<circle cx="${x - s * 0.3}" cy="${y - s * 0.3}" r="${s * 0.4}"/><circle cx="${x + s * 0.28}" cy="${y - s * 0.22}" r="${s * 0.3}"/></g>`

/**
 * The edge runs from top + lean at the left to top - lean at the right, so a positive lean lifts
 * the right side. Its swell of 40 and 50 is in pixels and does not grow with the picture. All
 * below the edge is filled down to h, so things meant to stand on the hill have to be drawn after
 * it.
 */
export const hill = (w, h, top, fill, lean = 0) =>
  path(`M0 ${top + lean}C${w * 0.3} ${top - 40} ${w * 0.65} ${top + 50} ${w} ${top - lean}V${h}H0Z`, fill)

/**
 * Left edge, width and height of each tower, as fractions of the row. The towers run from left to
 * right without touching, the last ends exactly at 1, and the tallest takes 0.9 of the height
 * given.
 */
const skyline = [[0.02, 0.09, 0.42], [0.13, 0.07, 0.62], [0.22, 0.11, 0.5], [0.36, 0.08, 0.78], [0.46, 0.1, 0.56], [0.59, 0.08, 0.9], [0.69, 0.11, 0.64], [0.83, 0.07, 0.8], [0.92, 0.08, 0.5]]

/** A row of plain towers from x on, `w` wide and at most `h` high. */
export const towers = (x, ground, w, h, fill, opacity = 1) =>
  `<g opacity="${opacity}">${skyline.map(([left, width, height]) => rect(x + left * w, ground - height * h, width * w, height * h + 4, fill, 5)).join('')}</g>`

/** The ground of a page head: white text stands on it and a card overlaps its lower edge. */
export const header = (colour, icon) => (w, h) =>
  fade(w, h, shade(colour, -0.1), shade(colour, 0.06)) +
  towers(w * 0.02, h, w * 0.96, h * 0.5, '#FFFFFF', 0.09) +
  glyph(icon, '#FFFFFF', w * 0.82, h * 0.53, h * 0.42, { opacity: 0.28 })

/** The head of the mine tab: its card leaves only the upper half in view. */
export const estateHead = (w, h) =>
  fade(w, h, '#00855E', '#00A97B') + circle(w * 0.2, h * 0.24, h * 0.13, '#FFFFFF', 0.16) + cloud(w * 0.32, h * 0.26, 34, '#FFFFFF', 0.2) + cloud(w * 0.63, h * 0.14, 26, '#FFFFFF', 0.16) +
  towers(-w * 0.02, h * 0.56, w * 1.04, h * 0.36, '#FFFFFF', 0.1) + towers(w * 0.04, h * 0.56, w * 1.1, h * 0.24, '#FFFFFF', 0.12) + hill(w, h, h * 0.5, '#0BBF8B', 8)

/** A wide tile with room for white text at its left. */
export const textTile = (colour, icon) => (w, h) =>
  rect(0, 0, w, h, colour, 24) +
  `<clipPath id="tile"><rect width="${w}" height="${h}" rx="24"/></clipPath><g clip-path="url(#tile)">` +
  circle(w * 0.84, h * 0.5, h * 0.78, '#FFFFFF', 0.1) + circle(w * 0.84, h * 0.5, h * 0.5, '#FFFFFF', 0.12) + '</g>' +
  glyph(icon, '#FFFFFF', w * 0.84, h * 0.5, h * 0.56)

/** A square tile: the glyph above, room for a white caption below. */
export const captionTile = (colour, icon) => (w, h) =>
  `<linearGradient id="tile" x2="0" y2="1"><stop stop-color="${shade(colour, 0.16)}"/><stop offset="0.68" stop-color="${colour}"/></linearGradient>` +
  rect(0, 0, w, h, 'url(#tile)', 28) + circle(w * 0.5, h * 0.37, w * 0.25, '#FFFFFF', 0.18) +
  glyph(icon, '#FFFFFF', w * 0.5, h * 0.37, w * 0.3)

/** A coupon: the left 30 % is coloured for the white amount, the rest is white. */
export const coupon = (colour) => (w, h) => {
  const cut = w * 0.3
  const r = 12
  // Runs clockwise from the top left. The two arcs with sweep 0 bend into the coupon and bite a
  // half circle of radius 12 out of the top and bottom edges where the colours meet: at a width of
  // 700 the cut is at 210 and each notch spans 198 to 222.
  const outline = `M16 0H${cut - r}A${r} ${r} 0 0 0 ${cut + r} 0H${w - 16}Q${w} 0 ${w} 16V${h - 16}Q${w} ${h} ${w - 16} ${h}H${cut + r}A${r} ${r} 0 0 0 ${cut - r} ${h}H16Q0 ${h} 0 ${h - 16}V16Q0 0 16 0Z`
  // The border is stroked inside the clip, so only the inner half of its 5 pixels remains visible
  // and it follows the notches. The dashed line joins the notches, starting 8 below the upper one
  // and ending 6 above the lower one.
  return `<clipPath id="coupon"><path d="${outline}"/></clipPath><g clip-path="url(#coupon)">` +
    rect(0, 0, w, h, '#FFFFFF') + rect(0, 0, cut, h, colour) + circle(0, h, h * 0.55, '#FFFFFF', 0.1) +
    `<path d="${outline}" fill="none" stroke="${shade(colour, 0.7)}" stroke-width="5"/></g>` +
    `<path d="M${cut} ${r + 8}V${h - r - 6}" stroke="${shade(colour, 0.6)}" stroke-width="2" stroke-dasharray="7 7"/>`
}

/**
 * The clip keeps the disc and the towers within the rounded corners. The phone comes after the
 * clipped group and is tilted about a point near its own middle, with its screen and code inside
 * the same group so that they turn along with it.
 */
export const passBanner = (w, h) =>
  rect(0, 0, w, h, '#DDF6EC', 20) +
  `<clipPath id="pass"><rect width="${w}" height="${h}" rx="20"/></clipPath><g clip-path="url(#pass)">` +
  circle(w * 0.8, h * 1.05, h * 0.95, '#C2EFDE') + towers(w * 0.58, h, w * 0.42, h * 0.62, '#9FE3CB') + '</g>' +
  `<g transform="rotate(-7 ${w * 0.8} ${h * 0.5})">` + rect(w * 0.73, h * 0.16, w * 0.14, h * 0.7, c.green, 12) +
  rect(w * 0.775, h * 0.21, w * 0.05, 6, '#FFFFFF', 3, 0.8) + rect(w * 0.742, h * 0.31, w * 0.116, h * 0.47, '#FFFFFF', 8) +
  glyph('qr-code', c.dark, w * 0.8, h * 0.545, h * 0.42) + '</g>'

/**
 * Painted from back to front: sky, sun, clouds, pale towers, buildings, then a white rise that
 * hides the feet of them all. The rise is 46 high at the sides and 61 in the middle, above the
 * buildings' ground line at 36. The trees come last, and the sine in their ground height keeps
 * their roots within about 3 pixels of that curve. Their sizes cycle through 70, 84 and 98.
 */
export const loginHead = (w, h) =>
  fade(w, h, '#D9F6EB', '#FFFFFF') + circle(w * 0.78, h * 0.38, 44, '#FFE3A3') +
  cloud(w * 0.2, h * 0.42, 46) + cloud(w * 0.6, h * 0.32, 34, '#FFFFFF', 0.9) +
  towers(30, h - 40, w - 60, h * 0.42, '#BFEBDB') +
  building(w * 0.2, h - 36, 92, 150, '#6FD6B3') + building(w * 0.34, h - 36, 106, 206, c.green) +
  building(w * 0.5, h - 36, 84, 122, '#8FDFC4') + building(w * 0.63, h - 36, 100, 174, '#45C99B') +
  path(`M0 ${h - 46}Q${w / 2} ${h - 76} ${w} ${h - 46}V${h}H0Z`, '#FFFFFF') +
  [0.09, 0.17, 0.48, 0.61, 0.79, 0.87].map((at, i) => tree(w * at, h - 48 - 10 * Math.sin(at * Math.PI), 70 + (i % 3) * 14, i % 2 ? '#35C492' : c.green)).join('')

/** A guide slide: a large quiet disc with a few things standing on it. */
const slide = (things) => (w, h) => {
  // The line the things stand on is reckoned once here and handed to them as their third argument,
  // so that they and the shadow under them agree.
  const ground = h * 0.8
  return circle(w / 2, h * 0.48, h * 0.44, mint) + circle(w * 0.12, h * 0.22, 12, '#BFEBDB') + circle(w * 0.9, h * 0.3, 18, '#FFE3A3') + circle(w * 0.86, h * 0.72, 9, '#BFEBDB') +
    things(w, h, ground) + ellipse(w / 2, ground + 12, w * 0.36, 9, '#C9EBDF')
}

/**
 * Glyphs are placed by their centre, so each one on the ground is lifted by a little less than
 * half its size: the shop, 350 high and lifted 158, dips 17 below the line. The phone of the
 * second slide has a fixed size in pixels and only its corner moves with the picture; its parts
 * are all offset from that corner, with the three rows 54 apart.
 */
export const slides = [
  slide((w, h, y) => cloud(w * 0.3, h * 0.26, 46) + cloud(w * 0.72, h * 0.2, 34) + building(w * 0.25, y, 100, 190, '#8FDFC4') + building(w * 0.56, y, 110, 230, '#45C99B') +
    building(w * 0.4, y, 118, 290, c.green) + tree(w * 0.22, y, 120) + tree(w * 0.78, y, 140, '#35C492') + glyph('emoji:automobile', '', w * 0.5, y - 24, 84)),
  slide((w, h, y) => rect(w * 0.3, h * 0.16, 236, 350, c.dark, 30) + rect(w * 0.3 + 10, h * 0.16 + 10, 216, 330, '#FFFFFF', 22) +
    rect(w * 0.3 + 28, h * 0.16 + 34, 180, 96, '#BFEBDB', 12) + glyph('emoji:sunrise-over-mountains', '', w * 0.3 + 118, h * 0.16 + 82, 80) +
    [0, 1, 2].map((i) => circle(w * 0.3 + 46, h * 0.16 + 166 + i * 54, 17, [c.accent, '#FFD27A', '#9CC0FF'][i]) + rect(w * 0.3 + 76, h * 0.16 + 154 + i * 54, 130, 9, '#D5DBDF', 4) + rect(w * 0.3 + 76, h * 0.16 + 171 + i * 54, 84, 9, '#E8ECEE', 4)).join('') +
    glyph('chat-circle-dots-fill', c.green, w * 0.75, h * 0.28, 130) + glyph('heart-fill', c.red, w * 0.22, h * 0.48, 86, { turn: -12 }) + glyph('emoji:newspaper', '', w * 0.76, y - 48, 116)),
  slide((w, h, y) => glyph('emoji:convenience-store', '', w * 0.5, y - 158, 350) + glyph('emoji:shopping-bags', '', w * 0.24, y - 58, 130) + glyph('emoji:wrapped-gift', '', w * 0.76, y - 48, 108)),
  slide((w, h, y) => cloud(w * 0.26, h * 0.24, 44) + glyph('emoji:sun', '', w * 0.72, h * 0.2, 92) + glyph('emoji:house-with-garden', '', w * 0.5, y - 142, 320) + tree(w * 0.2, y, 150) +
    glyph('emoji:potted-plant', '', w * 0.8, y - 46, 104)),
]

/**
 * The order carries the picture: the tilted sheet lies behind the upright one, and a white disc
 * blots out the rows beneath the magnifier before it is drawn. The handle starts about 40 pixels
 * from the lens's centre, just under the rim, which reaches 40.5, so the lens has to follow it.
 * Plants, lens and face are sized in pixels, while the sheet scales with w and h.
 */
export const noData = (w, h) =>
  circle(w / 2, h * 0.48, w * 0.39, '#F0F5F4') + ellipse(w / 2, h * 0.85, w * 0.26, 8, '#DFE7E5') +
  [-1, 1].map((side) => line(`M${w / 2 + side * 106} ${h * 0.84}q${side * 6} -50 ${side * 26} -84`, '#A9DFCC', 5) + ellipse(w / 2 + side * 118, h * 0.72, 9, 19, '#BCEBDA') + ellipse(w / 2 + side * 135, h * 0.64, 10, 20, '#A9DFCC')).join('') +
  `<g transform="rotate(-5 ${w / 2} ${h / 2})">` + rect(w * 0.31, h * 0.24, w * 0.38, h * 0.56, '#DCE4E3', 18) + '</g>' +
  rect(w * 0.31, h * 0.23, w * 0.38, h * 0.58, '#FFFFFF', 18) +
  `<rect x="${w * 0.31}" y="${h * 0.23}" width="${w * 0.38}" height="${h * 0.58}" rx="18" fill="none" stroke="#D3DCDB" stroke-width="4"/>` +
  rect(w * 0.42, h * 0.195, w * 0.16, 28, '#B4C0C0', 10) +
  [0.36, 0.44, 0.52].map((at, i) => circle(w * 0.375, h * at, 7, i ? '#DCE4E3' : c.accent) + rect(w * 0.42, h * at - 5, w * [0.2, 0.15, 0.18][i], 10, '#E3E9E8', 5)).join('') +
  circle(w * 0.63, h * 0.66, 42, '#FFFFFF') + line(`M${w * 0.63 + 28} ${h * 0.66 + 28}l30 30`, '#8DA09D', 14) +
  `<circle cx="${w * 0.63}" cy="${h * 0.66}" r="36" fill="#D9F7EC" stroke="#8DA09D" stroke-width="9"/>` +
  line(`M${w * 0.63 - 12} ${h * 0.66 + 9}q12 10 24 0`, '#5F7370', 5) + circle(w * 0.63 - 11, h * 0.66 - 8, 4, '#5F7370') + circle(w * 0.63 + 11, h * 0.66 - 8, 4, '#5F7370')

/**
 * A grey cloud, set off by 0.02 of each side, serves as the shadow of the white one. The cable
 * ends run under the plug and the socket, so those are drawn after it. The plug parts have fixed
 * widths: at a width of 400 the prongs end at 192 and the socket begins at 224, and a much
 * narrower picture would close that gap.
 */
export const noNetwork = (w, h) =>
  circle(w / 2, h * 0.48, w * 0.39, '#F0F5F4') + ellipse(w / 2, h * 0.85, w * 0.24, 8, '#DFE7E5') +
  cloud(w * 0.52, h * 0.46, 118, '#D3DCDB') + cloud(w * 0.5, h * 0.44, 118, '#FFFFFF') +
  line(`M${w * 0.44} ${h * 0.43}v8M${w * 0.56} ${h * 0.43}v8`, '#8DA09D', 9) + line(`M${w * 0.46} ${h * 0.51}q${w * 0.04} -14 ${w * 0.08} 0`, '#8DA09D', 6) +
  line(`M${w * 0.14} ${h * 0.74}H${w * 0.36}M${w * 0.64} ${h * 0.74}H${w * 0.86}`, '#A9B8B6', 8) +
  rect(w * 0.34, h * 0.69, 40, h * 0.1, '#8DA09D', 10) + line(`M${w * 0.34 + 42} ${h * 0.72}h14M${w * 0.34 + 42} ${h * 0.76}h14`, '#8DA09D', 7) +
  rect(w * 0.66 - 40, h * 0.69, 40, h * 0.1, c.green, 10) +
  line(`M${w * 0.5} ${h * 0.69}v-16M${w * 0.5 - 14} ${h * 0.7}l-9 -11M${w * 0.5 + 14} ${h * 0.7}l9 -11`, c.yellow, 5)

/**
 * Drawn on a grid of 100 by 100 and scaled as a whole, so corners and strokes keep their
 * proportions at every size: a width of 300 gives a scale of 3 and a corner of 72. The mark is
 * square, hence no height is taken.
 */
export const logo = (w) => {
  const u = w / 100
  return `<g transform="scale(${u})"><defs><linearGradient id="mark" x2="1" y2="1"><stop stop-color="${c.accent}"/><stop offset="1" stop-color="#00C089"/></linearGradient></defs>` +
    rect(0, 0, 100, 100, 'url(#mark)', 24) +
    path('M50 20L78 43V72Q78 80 70 80H30Q22 80 22 72V43Z', '#FFFFFF') +
    path('M37 67C34 50 45 42 65 42C66 61 55 71 41 68Z', c.green) + line('M34 74C39 64 46 57 55 52', '#FFFFFF', 3.2) + '</g>'
}

/**
 * The pipe and its two end pieces come first, so that the round meter covers the middle of the
 * pipe. The four digit fields are 24 wide and 29 apart, filling 111 of the display's 132 pixels.
 * Disc sizes follow the height and the pipe follows the width, while the display stays fixed.
 */
export const smartMeter = (w, h) =>
  rect(0, 0, w, h, '#E4EEFF', 20) + glyph('drop-fill', '#C9DCFF', w * 0.1, h * 0.3, 84) + glyph('drop-fill', '#C9DCFF', w * 0.9, h * 0.68, 120) +
  rect(w * 0.24, h * 0.52, w * 0.52, 44, '#9FB4CF', 12) + rect(w * 0.22, h * 0.52 - 9, 28, 62, '#8199B8', 8) + rect(w * 0.78 - 28, h * 0.52 - 9, 28, 62, '#8199B8', 8) +
  circle(w / 2, h * 0.5, h * 0.37, '#FFFFFF') + circle(w / 2, h * 0.5, h * 0.32, c.blue) + rect(w / 2 - 66, h * 0.36, 132, 48, '#EAF6FF', 8) +
  [0, 1, 2, 3].map((i) => rect(w / 2 - 56 + i * 29, h * 0.36 + 8, 24, 32, c.dark, 4)).join('') + glyph('wifi-high-bold', '#FFFFFF', w / 2, h * 0.65, 64)

/** How the review of an entry pass stands: the card of the applicant, whatever the result. */
export const passReview = (w, h) =>
  circle(w / 2, h * 0.48, w * 0.44, mint) + ellipse(w / 2, h * 0.88, w * 0.28, 8, '#C9EBDF') + cloud(w * 0.16, h * 0.24, 28) + cloud(w * 0.86, h * 0.32, 22) +
  rect(w * 0.45, h * 0.1, w * 0.1, h * 0.14, '#8FDFC4', 6) + rect(w * 0.26, h * 0.2, w * 0.48, h * 0.62, '#FFFFFF', 18) +
  rect(w * 0.26, h * 0.2, w * 0.48, h * 0.14, c.green, 18) + rect(w * 0.26, h * 0.28, w * 0.48, h * 0.06, c.green) + rect(w * 0.43, h * 0.225, w * 0.14, 10, '#FFFFFF', 5) +
  circle(w / 2, h * 0.48, w * 0.09, '#BFEBDB') + glyph('user-fill', c.green, w / 2, h * 0.485, w * 0.13) +
  [0.64, 0.71].map((at, i) => rect(w * (0.36 + i * 0.05), h * at, w * (0.28 - i * 0.1), 10, '#DCE7E4', 5)).join('') +
  circle(w * 0.74, h * 0.76, w * 0.1, '#FFFFFF') + glyph('magnifying-glass-bold', c.blue, w * 0.74, h * 0.76, w * 0.15)

/** The gate where the pass is shown. */
export const passGate = (w, h) => {
  // Towers, trees, booth and barrier post all end on this line; booth and post get their height by
  // subtracting their top from it, so moving it stretches them instead of lifting them off the
  // ground. The barrier's pole starts over its post and is drawn after it, and the red stripes lie
  // within the pole's length.
  const ground = h * 0.88
  return towers(w * 0.04, ground, w * 0.92, h * 0.66, '#DDF3EB') + tree(w * 0.12, ground, 110, '#8FDFC4') + tree(w * 0.9, ground, 130, '#8FDFC4') +
    rect(0, ground, w, 6, '#C9EBDF', 3) + rect(w * 0.26, h * 0.34, w * 0.16, ground - h * 0.34, '#FFFFFF', 8) + rect(w * 0.24, h * 0.28, w * 0.2, 18, c.green, 8) +
    rect(w * 0.285, h * 0.45, w * 0.11, h * 0.2, '#CFEFFB', 6) + rect(w * 0.47, h * 0.5, 22, ground - h * 0.5, c.dark, 5) +
    rect(w * 0.48, h * 0.54, w * 0.34, 14, '#FFFFFF', 7) + [0, 1, 2, 3].map((i) => rect(w * (0.52 + i * 0.08), h * 0.54, w * 0.035, 14, c.red)).join('')
}
