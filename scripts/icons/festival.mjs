// Pictures of the new-year campaign: red and gold, lanterns, fireworks and clouds over the estate's roofs.
import { circle, colours as c, ellipse, glyph, line, path, rect } from './draw.mjs'
import { towers } from './scenes.mjs'

/**
 * Used for both stops of the fading foot in `hubHead`, so that only the opacity changes there and
 * not the hue.
 */
const deep = '#9D0405'
/**
 * The plain twin of the gradient `gold` in `paints`, whose middle stop has this same value; change
 * them together. Straight strokes such as a lantern's cord need the plain one: a gradient is
 * measured on the shape's bounding box, and a vertical line has a box of no width, so it would not
 * be painted.
 */
const gold = '#FFD36B'
const cream = '#FFF3D0'

/**
 * Gradients for `url(#gold)`, `url(#paper)` and `url(#lamp)`. A picture that uses one of these
 * must carry `paints` in its own body, since ids are looked up within one SVG. Anything built with
 * `night` or `evening` gets it from `sky`.
 */
const paints =
  '<linearGradient id="gold" x2="0" y2="1"><stop stop-color="#FFF4C4"/><stop offset="0.55" stop-color="#FFD36B"/><stop offset="1" stop-color="#F0A52E"/></linearGradient>' +
  '<linearGradient id="paper" x2="0" y2="1"><stop stop-color="#F0443A"/><stop offset="1" stop-color="#C4161C"/></linearGradient>' +
  '<radialGradient id="lamp" cx="0.5" cy="0.55"><stop stop-color="#FF8B4D"/><stop offset="0.6" stop-color="#EE3A2C"/><stop offset="1" stop-color="#B90F16"/></radialGradient>'

/**
 * Spreads the colours evenly from top to bottom: three of them stop at 0, 0.5 and 1. It needs at
 * least two, as a single one would divide 0 by 0. The id is fixed, so a picture can hold one
 * ground.
 */
const ground = (w, h, ...colours) =>
  `<linearGradient id="ground" x2="0" y2="1">${colours.map((colour, at) => `<stop offset="${at / (colours.length - 1)}" stop-color="${colour}"/>`).join('')}</linearGradient>` + rect(0, 0, w, h, 'url(#ground)')

/** Words of the campaign, centred on x, with a dark rim. */
const words = (text, x, y, size, { fill = 'url(#gold)', rim = '#7A0A08', width = size * 0.12, spacing = 0 } = {}) => {
  // Letter spacing is also added after the last letter, which pulls centred words to the left by
  // half of it; moving x by `spacing / 2` undoes that. The `<text` tag is also what makes `render`
  // load the system fonts.
  const draw = (more) => `<text x="${x + spacing / 2}" y="${y}" text-anchor="middle" letter-spacing="${spacing}" font-family="Noto Serif CJK SC" font-weight="700" font-size="${size}" ${more}>${text}</text>`
  // The rim is the same text with a thick stroke, laid underneath. Half of a stroke falls inside
  // the letter and is covered by the second drawing, so a size of 124 with its default width of
  // 14.88 shows a rim of about 7.4. A width of 0 leaves the rim out.
  return (width ? draw(`fill="${rim}" stroke="${rim}" stroke-width="${width}" stroke-linejoin="round"`) : '') + draw(`fill="${fill}"`)
}

/** Light in steps: a smooth one would make the files three times as big. */
const glow = (x, y, r) => [1, 0.8, 0.6, 0.42].map((part) => circle(x, y, r * part, '#FFC766', 0.09)).join('')

/** `s` is half the width of its body; the cord goes up to the edge. */
const lantern = (x, y, s, sign = '') =>
  line(`M${x} ${-10}V${y - s}`, gold, s * 0.06) + glow(x, y, s * 1.9) + ellipse(x, y, s, s * 0.82, 'url(#lamp)') +
  [0.36, 0.72].map((part) => `<ellipse cx="${x}" cy="${y}" rx="${s * part}" ry="${s * 0.82}" fill="none" stroke="#FFC36B" stroke-width="${s * 0.035}" opacity="0.7"/>`).join('') +
  [-1, 1].map((side) => rect(x - s * 0.42, y + side * s * 0.82 - s * 0.09, s * 0.84, s * 0.18, 'url(#gold)', s * 0.07)).join('') +
  [-0.2, 0, 0.2].map((at) => line(`M${x + at * s} ${y + s * 0.92}v${s * (0.75 - Math.abs(at))}`, gold, s * 0.07)).join('') +
  (sign && words(sign, x, y + s * 0.25, s * 0.72, { width: 0 }))

const firework = (x, y, r, colour, rays = 14) =>
  Array.from({ length: rays }, (_, i) => {
    // Direction of the ray as a unit vector. The first one points right and the rest follow
    // clockwise, because y grows downwards.
    const [dx, dy] = [Math.cos((i * 2 * Math.PI) / rays), Math.sin((i * 2 * Math.PI) / rays)]
    // Odd rays are shorter. Keep the number of rays even, or the last and the first would be two
    // long ones side by side.
    const reach = r * (i % 2 ? 0.72 : 1)
    // The streak starts away from the centre and stops short of its dot. With r = 60 an odd ray
    // reaches 43.2: its streak runs from 18 to about 35.4 and a dot of radius 3 sits at 43.2.
    return line(`M${x + dx * r * 0.3} ${y + dy * r * 0.3}L${x + dx * reach * 0.82} ${y + dy * reach * 0.82}`, colour, r * 0.045, 0.85) + circle(x + dx * reach, y + dy * reach, r * 0.05, colour)
  }).join('')

/** An old cloud: scrolls on a flat foot. */
const scroll = (x, y, s, fill, edge) => {
  // One curl: a filled disc with two rings inside it. Offsets and radius are given in units of
  // `s`, so the cloud scales as a whole.
  const puff = (dx, dy, r) => circle(x + dx * s, y + dy * s, r * s, fill) + [0.72, 0.42].map((part) => `<circle cx="${x + dx * s}" cy="${y + dy * s}" r="${r * s * part}" fill="none" stroke="${edge}" stroke-width="${s * 0.045}"/>`).join('')
  // The foot goes down to 0.22 s below y while the lowest curl ends at 0.18 s, which keeps the
  // underside flat. The large middle curl comes last in order to overlap its two neighbours.
  return rect(x - s * 1.5, y - s * 0.22, s * 3, s * 0.44, fill, s * 0.22) + puff(-0.78, -0.26, 0.42) + puff(0.72, -0.2, 0.38) + puff(0, -0.5, 0.62)
}

/** Rows of overlapping waves, from `top` to the lower edge. */
const waves = (w, h, top, r, fill, edge) => {
  // Later rows are painted over earlier ones, so with a solid fill only the upper arcs of each row
  // stay visible. The string must therefore be built from top to bottom.
  let all = ''
  // A row's circles touch `top + row * r * 0.5` with their upper edge. For h = 1334, top = 1200.6
  // and r = 60 this gives rows 0 to 6, the last of them beyond the lower edge. `r` must be above
  // zero, or the loops would not end.
  for (let row = 0; top + row * r * 0.5 < h + r; row++) {
    // Circles in a row touch each other, and odd rows start half a circle earlier, which puts
    // their crests between those of the row above. Rows begin at x = 0 whatever the caller's left
    // margin, and run past the right edge.
    for (let x = row % 2 ? 0 : r; x <= w + r; x += r * 2) {
      all += [1, 0.72, 0.44].map((part) => `<circle cx="${x}" cy="${top + r + row * r * 0.5}" r="${r * part}" fill="${fill}" stroke="${edge}" stroke-width="${r * 0.05}"/>`).join('')
    }
  }
  return all
}

/**
 * The darker disc, 0.12 r lower, gives the coin its thickness. It lies inside the rotated group,
 * so a turn swings it sideways too. The hole is a painted square and lets nothing behind it show
 * through.
 */
const coin = (x, y, r, turn = 0) =>
  `<g transform="rotate(${turn} ${x} ${y})">${circle(x, y + r * 0.12, r, '#D98A1C')}${circle(x, y, r, 'url(#gold)')}<circle cx="${x}" cy="${y}" r="${r * 0.78}" fill="none" stroke="#E29A2B" stroke-width="${r * 0.08}"/>${rect(x - r * 0.26, y - r * 0.26, r * 0.52, r * 0.52, '#E08E22', r * 0.06)}</g>`

/**
 * `s` is half the width from tip to tip. Each `T` mirrors the control point of the `Q` before it,
 * so moving a point on one side also reshapes the other half.
 */
const ingot = (x, y, s) =>
  path(`M${x - s} ${y - s * 0.3}Q${x - s * 0.55} ${y + s * 0.1} ${x} ${y + s * 0.08}T${x + s} ${y - s * 0.3}Q${x + s * 0.9} ${y + s * 0.55} ${x} ${y + s * 0.55}T${x - s} ${y - s * 0.3}Z`, 'url(#gold)') +
  ellipse(x, y - s * 0.06, s * 0.46, s * 0.34, '#FFE79A') + ellipse(x - s * 0.12, y - s * 0.18, s * 0.16, s * 0.08, '#FFFFFF', 0.8)

/** Twigs of plum with a few flowers; `side` 1 grows to the right. */
const plum = (x, y, s, side) =>
  line(`M${x} ${y}q${side * s * 0.6} ${-s * 0.1} ${side * s} ${s * 0.35}M${x + side * s * 0.45} ${y + s * 0.02}q${side * s * 0.2} ${-s * 0.3} ${side * s * 0.45} ${-s * 0.28}`, '#6E1510', s * 0.05) +
  [[0.3, -0.02, 0.13], [0.62, 0.1, 0.16], [0.95, 0.32, 0.13], [0.86, -0.26, 0.12], [0.6, -0.14, 0.09]].map(([dx, dy, r]) => {
    // Only the horizontal offset is mirrored by `side`; the flowers keep their heights, as the
    // twigs do.
    const [fx, fy] = [x + side * dx * s, y + dy * s]
    // Five petals, 1.257 being a fifth of a turn in radians. With an odd number the two shades
    // can't alternate all the way round, so the petals 4 and 0 share the lighter one. The gold
    // heart goes on top, where the petals meet.
    return Array.from({ length: 5 }, (_, i) => circle(fx + Math.cos(i * 1.257) * r * s * 0.62, fy + Math.sin(i * 1.257) * r * s * 0.62, r * s * 0.52, i % 2 ? '#FFB3B0' : '#FFC9C4')).join('') + circle(fx, fy, r * s * 0.3, gold)
  }).join('')

/**
 * The shape is in the picture's own coordinates, not relative to the body. Ids hold for the whole
 * SVG, so two clips in one picture need different ones. Gradients defined inside the clipped group
 * can still be used, as they are found by id.
 */
const clip = (id, shape, body) => `<clipPath id="${id}">${shape}</clipPath><g clip-path="url(#${id})">${body}</g>`

/** The sky over the estate: by night, and while the last day of the year goes down. */
const sky = (colours, sparks, far, near) => (w, h, roofs) =>
  paints + ground(w, h, ...colours) + glow(w * 0.5, h * 0.42, w * 0.5) +
  firework(w * 0.5, h * 0.16, w * 0.1, sparks[0], 18) + firework(w * 0.36, h * 0.27, w * 0.05, sparks[1], 10) + firework(w * 0.63, h * 0.28, w * 0.06, sparks[2], 12) +
  towers(-w * 0.02, roofs, w * 1.04, h * 0.3, far, 0.55) + towers(w * 0.06, roofs, w * 1.1, h * 0.2, near, 0.8)
/**
 * Takes a third argument, `roofs`, the height handed to both rows of towers, so it can't stand in
 * a list of pictures by itself. The three sparks colour the large middle firework, then the left
 * one, then the right one.
 */
const night = sky(['#7E0306', '#B90F14', '#E4402B'], [gold, '#FFB08A', cream], '#8F0508', '#A80A0E')
const evening = sky(['#FFC53D', '#FF9736', '#EE4B2B'], ['#FFF6D6', '#FFFFFF', '#FFFFFF'], '#D93A1E', '#C92A1A')

// ---- the red envelope

const pocket = (x, y, w, h, flap) =>
  rect(x, y + 8, w, h, '#8C0709', w * 0.07, 0.4) + rect(x, y, w, h, 'url(#paper)', w * 0.07) +
  clip('pocket', `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${w * 0.07}"/>`,
    waves(w + x * 2, y + h, y + h * 0.78, w * 0.09, '#D12219', '#E85A3C') + flap)

/**
 * The seal is placed where the flap's curve is lowest, so the two have to move together.
 */
function closedEnvelope(w, h) {
  // The side margins are equal, which lets `pocket` work out the full width for its waves: 552 + 2
  // × 24 = 600.
  const [x, y, pw, ph] = [w * 0.04, h * 0.02, w * 0.92, h * 0.94]
  // With a height of 780 this is 382.2, and the measures of flap and seal start from it.
  const fold = y + ph * 0.5
  // A quadratic curve passes halfway between its ends and its control point: ends at 312.2 and
  // control at 472.2 give a lowest point of 392.2, which is `fold + 10`. The gold line repeats the
  // curve, so change both.
  const flap = path(`M${x} ${y}H${x + pw}V${fold - 70}Q${w / 2} ${fold + 90} ${x} ${fold - 70}Z`, '#E23A2E') + line(`M${x} ${fold - 70}Q${w / 2} ${fold + 90} ${x + pw} ${fold - 70}`, gold, 6)
  // Flap and twigs go through `pocket` to be cut at its rounded edge; the twigs start 10 outside
  // it, so their ends don't show. The darker disc 8 below the seal is its thickness.
  return paints + pocket(x, y, pw, ph, flap + plum(x - 10, y + 40, 110, 1) + plum(x + pw + 10, y + 52, 100, -1)) +
    words('新年红包', w / 2, y + ph * 0.225, 76, { width: 0, spacing: 6 }) + words('好运已经装好', w / 2, y + ph * 0.3, 34, { fill: cream, width: 0, spacing: 4 }) +
    glow(w / 2, fold + 10, 108) + circle(w / 2, fold + 16, 88, '#C77A14') + circle(w / 2, fold + 8, 88, 'url(#gold)') + `<circle cx="${w / 2}" cy="${fold + 8}" r="74" fill="none" stroke="#E29A2B" stroke-width="4"/>` +
    words('開', w / 2, fold + 40, 90, { fill: '#B5121B', width: 0 }) + words('点击领取', w / 2, y + ph * 0.75, 36, { fill: cream, width: 0, spacing: 6 })
}

/** Words stand on the card that comes out of it. */
function openedEnvelope(w, h) {
  // Back, card, front and gold edge are painted in this order, so that the card seems to stand in
  // the pocket.
  const [x, pw, top] = [w * 0.06, w * 0.88, h * 0.42]
  // At a height of 700 the card ends at 497, while the front's opening dips from 364 at the sides
  // to 455 in the middle. Its lower end stays hidden, and words on the card have to stay above
  // that curve.
  return paints + path(`M${x} ${top + 30}Q${w / 2} ${h * 0.12} ${x + pw} ${top + 30}V${h * 0.7}H${x}Z`, '#A80C10') +
    rect(w * 0.12, h * 0.05, w * 0.76, h * 0.66, '#FFF8E3', 22) + `<rect x="${w * 0.15}" y="${h * 0.07}" width="${w * 0.7}" height="${h * 0.62}" rx="14" fill="none" stroke="#F0C987" stroke-width="3"/>` +
    clip('front', `<path d="M${x} ${top + 70}Q${w / 2} ${h * 0.78} ${x + pw} ${top + 70}V${h * 0.92}Q${x + pw} ${h * 0.96} ${x + pw - 26} ${h * 0.96}H${x + 26}Q${x} ${h * 0.96} ${x} ${h * 0.92}Z"/>`,
      rect(0, 0, w, h, 'url(#paper)') + waves(w, h, h * 0.84, 44, '#D12219', '#E85A3C')) +
    line(`M${x} ${top + 70}Q${w / 2} ${h * 0.78} ${x + pw} ${top + 70}`, gold, 6) +
    ingot(w * 0.5, h * 0.76, 62) + coin(w * 0.31, h * 0.74, 30, -14) + coin(w * 0.69, h * 0.74, 30, 14) + words('新春快乐', w / 2, h * 0.9, 44, { width: 0, spacing: 10 }) +
    glyph('emoji:sparkles', '', w * 0.85, h * 0.1, 60) + coin(w * 0.08, h * 0.2, 22, 20)
}

/**
 * The pale hill starts at 0.86 h, the same height that is given to `evening` as roofs, and rises
 * to 0.82 h in the middle. It is painted after the sky, and the clouds after it, over its two
 * ends.
 */
function envelopeHead(w, h) {
  return evening(w, h, h * 0.86) + lantern(w * 0.12, h * 0.24, 50, '福') + lantern(w * 0.88, h * 0.28, 50, '春') +
    words('万元红包', w / 2, h * 0.43, 124, { spacing: 4 }) + rect(w * 0.24, h * 0.5, w * 0.52, 52, '#7A0A08', 26, 0.55) + words('除夕夜八点 · 天天签到攒积分', w / 2, h * 0.5 + 36, 27, { fill: cream, width: 0 }) +
    coin(w * 0.16, h * 0.58, 25, -20) + coin(w * 0.87, h * 0.56, 20, 24) + coin(w * 0.72, h * 0.21, 15, 12) + coin(w * 0.26, h * 0.15, 13, -8) +
    path(`M0 ${h * 0.86}Q${w * 0.5} ${h * 0.78} ${w} ${h * 0.86}V${h}H0Z`, '#F7F2C2') + scroll(w * 0.07, h * 0.88, 62, '#FFE3A0', '#F2B95A') + scroll(w * 0.94, h * 0.87, 70, '#FFE3A0', '#F2B95A')
}

/** The panel that holds the countdown, the button or the amount. */
const envelopeBox = (w, h) =>
  paints + rect(0, 0, w, h, 'url(#gold)', 34) + rect(9, 9, w - 18, h - 18, '#A80C10', 27) +
  clip('box', `<rect x="9" y="9" width="${w - 18}" height="${h - 18}" rx="27"/>`, ground(w, h, '#D5281F', '#B00E14') + waves(w, h, h * 0.8, 46, '#C01A19', '#D94A35') + glow(w / 2, h * 0.4, w * 0.4)) +
  `<rect x="20" y="20" width="${w - 40}" height="${h - 40}" rx="18" fill="none" stroke="#FFD36B" stroke-width="2" opacity="0.55"/>`

/**
 * Returns the drawing function for one state, so both pictures share their measures and the same
 * outer width.
 */
const smallEnvelope = (open) => (w, h) => {
  // What stands behind the front when open: raised flap, card and coin. The card ends at 0.66 h,
  // below the notch of the front at 0.6 h, so no gap appears between them.
  const back = open ? path(`M${w * 0.17} ${h * 0.36}L${w * 0.5} ${h * 0.06}L${w * 0.83} ${h * 0.36}Z`, '#A80C10') + rect(w * 0.25, h * 0.16, w * 0.5, h * 0.5, '#FFF3D0', 6) + coin(w / 2, h * 0.32, w * 0.13) : ''
  // Means two different things: when open it is the whole front of the envelope with its notch,
  // when closed just the flap that hangs over a body drawn separately.
  const flap = open ? path(`M${w * 0.17} ${h * 0.36}L${w * 0.5} ${h * 0.6}L${w * 0.83} ${h * 0.36}V${h * 0.94}H${w * 0.17}Z`, '#E5382C') : path(`M${w * 0.17} ${h * 0.12}H${w * 0.83}V${h * 0.36}Q${w / 2} ${h * 0.6} ${w * 0.17} ${h * 0.36}Z`, '#F0584A')
  // Upper edge of the body, which also sets the clip: at a height of 120 that is 43.2 when open
  // and 14.4 when closed. The lower edge stays at 0.94 h in both.
  const top = open ? 0.36 : 0.12
  return paints + back + (open ? '' : rect(w * 0.17, h * top, w * 0.66, h * (0.94 - top), 'url(#paper)', 9)) + clip('small', `<rect x="${w * 0.17}" y="${h * top}" width="${w * 0.66}" height="${h * (0.94 - top)}" rx="9"/>`, flap) +
    (open ? '' : coin(w / 2, h * 0.5, w * 0.14))
}

/**
 * The coin's shade hangs 0.12 r below it, so moving it up by one evens the margins: with a size of
 * 48 they are 3.8 above and about 3.5 below.
 */
const scoreBadge = (w, h) => paints + circle(w / 2, h / 2, w / 2, '#FFFFFF') + coin(w / 2, h / 2 - 1, w * 0.4)

/**
 * Only the upper corners are rounded; the lower ones stay square. The clouds stand on the lower
 * edge, and the clip cuts off what hangs below.
 */
function signHead(w, h) {
  return clip('sign', `<path d="M0 ${h}V30Q0 0 30 0H${w - 30}Q${w} 0 ${w} 30V${h}Z"/>`,
    paints + ground(w, h, '#B90F14', '#F05A3C') + glow(w / 2, h * 0.55, w * 0.42) + firework(w * 0.14, h * 0.36, 52, gold) + firework(w * 0.87, h * 0.3, 60, '#FFC7A0') +
    words('发帖签到', w / 2, h * 0.42, 76, { spacing: 6 }) + words('和邻居说说你家的年味', w / 2, h * 0.6, 32, { fill: cream, width: 0 }) +
    scroll(w * 0.12, h, 62, '#FFFFFF', '#FFE1C2') + scroll(w * 0.88, h, 66, '#FFFFFF', '#FFE1C2') + scroll(w * 0.5, h * 1.06, 62, '#FFFFFF', '#FFE1C2'))
}

// ---- invitations

const neighbour = (who, x, y) => glyph(`emoji:${who}-raising-hand-medium-light`, '', x, y, 210).replace(/#fff9ba|#a56953/gi, '#3D3130')

function invitationHead(w, h) {
  // Sixteen rays, one every 0.3927 radians (a sixteenth of a turn) and each 0.18 wide, so the gaps
  // are slightly wider than the rays. They are as long as the picture is wide, which carries them
  // past the farthest corner: 780 against about 558. The hill at the end covers their lower part.
  return paints + ground(w, h, '#FFD426', '#FFB52E') +
    `<g opacity="0.35">${Array.from({ length: 16 }, (_, i) => path(`M${w / 2} ${h * 0.64}L${w / 2 + Math.cos(i * 0.3927) * w} ${h * 0.64 + Math.sin(i * 0.3927) * w}L${w / 2 + Math.cos(i * 0.3927 + 0.18) * w} ${h * 0.64 + Math.sin(i * 0.3927 + 0.18) * w}Z`, '#FFE98A')).join('')}</g>` +
    plum(-8, h * 0.07, 120, 1) + plum(w + 8, h * 0.05, 120, -1) +
    words('邀好友 得福利', w / 2, h * 0.21, 80, { fill: '#C4161C', rim: '#FFF6D6', width: 12 }) + words('好友缴多少，你得多少积分', w / 2, h * 0.31, 32, { fill: '#8A3208', width: 0, spacing: 2 }) +
    circle(w / 2, h * 0.66, 170, cream, 0.7) + neighbour('woman', w * 0.27, h * 0.66) + neighbour('man', w * 0.73, h * 0.66) +
    glyph('emoji:wrapped-gift', '', w / 2, h * 0.66, 190) + glyph('emoji:sparkles', '', w * 0.6, h * 0.42, 60) + coin(w * 0.12, h * 0.5, 26, -16) + coin(w * 0.89, h * 0.46, 30, 18) + coin(w * 0.42, h * 0.42, 18, 10) +
    path(`M0 ${h * 0.86}Q${w / 2} ${h * 0.78} ${w} ${h * 0.86}V${h}H0Z`, '#FFD426')
}

// ---- the hub

function hubHead(w, h) {
  // `night` comes first because it fills the whole picture. The foot comes last, to sink the lower
  // part of clouds, ingot and coins into `deep`; it is one pixel taller than needed, so a
  // fractional start can't leave a thin seam at the lower edge.
  return night(w, h, h * 0.8) + lantern(w * 0.13, h * 0.3, 58, '新') + lantern(w * 0.3, h * 0.17, 38) + lantern(w * 0.72, h * 0.18, 38) + lantern(w * 0.88, h * 0.3, 58, '春') +
    words('礼动新春', w / 2, h * 0.5, 140, { spacing: 6 }) + words('年味在小区，好礼送到家', w / 2, h * 0.57, 36, { fill: cream, width: 0, spacing: 4 }) +
    scroll(w * 0.06, h * 0.84, 84, '#C4241C', '#E8603E') + scroll(w * 0.95, h * 0.82, 90, '#C4241C', '#E8603E') +
    ellipse(w * 0.5, h * 0.855, 250, 26, '#7A0A08', 0.4) + glyph('emoji:wrapped-gift', '', w * 0.36, h * 0.775, 130) + glyph('emoji:firecracker', '', w * 0.65, h * 0.76, 130) + glyph('emoji:mouse-face', '', w * 0.505, h * 0.765, 150) + ingot(w * 0.5, h * 0.855, 54) +
    coin(w * 0.25, h * 0.845, 26, -12) + coin(w * 0.77, h * 0.845, 26, 12) +
    `<linearGradient id="foot" x2="0" y2="1"><stop stop-color="${deep}" stop-opacity="0"/><stop offset="1" stop-color="${deep}"/></linearGradient>` + rect(0, h * 0.84, w, h * 0.16 + 1, 'url(#foot)')
}

/**
 * `things` is a function of the card's size and is painted last, inside the rounded clip. The
 * waves have no fill here, so their overlapping rings all show as a pattern and the ground stays
 * visible.
 */
const entryCard = (from, to, things) => (w, h) =>
  paints + clip('card', `<rect width="${w}" height="${h}" rx="22"/>`, ground(w, h, from, to) + circle(w * 0.82, h * 0.62, h * 0.66, '#FFFFFF', 0.1) + waves(w, h, h * 0.84, 34, 'none', 'rgba(255,255,255,0.2)') + things(w, h))

/**
 * The first glyph is large and centred, the next ones are smaller, 0.15 w further right, and every
 * second one sits lower. At 702 by 200 two names give sizes of 120 and 84 at x = 421 and 526; the
 * left half stays free.
 */
const serviceRow = (from, to, ...things) => (w, h) =>
  paints + clip('row', `<rect width="${w}" height="${h}" rx="22"/>`,
    ground(w, h, from, to) + circle(w * 0.67, h * 0.5, h * 0.74, '#FFFFFF', 0.13) + things.map((name, at) => glyph(`emoji:${name}`, '', w * (0.6 + at * 0.15), h * (0.5 + (at % 2) * 0.12), h * (at ? 0.42 : 0.6))).join('') +
    scroll(w * 0.98, h * 1.02, 46, '#FFFFFF', 'rgba(200,60,30,0.25)'))

/** The campaign's advertisements: wide in the home's carousel, high in the pop-up. */
const hubAd = (w, h) =>
  night(w, h, h) + lantern(w * 0.62, h * 0.26, 44, '福') + lantern(w * 0.93, h * 0.3, 44, '春') + glyph('emoji:wrapped-gift', '', w * 0.7, h * 0.72, 150) + glyph('emoji:red-envelope', '', w * 0.85, h * 0.66, 170, { turn: 10 }) +
  words('礼动新春', w * 0.3, h * 0.48, 112, { spacing: 4 }) + words('红包 · 签到 · 好礼兑换', w * 0.3, h * 0.66, 42, { fill: cream, width: 0 }) + coin(w * 0.58, h * 0.82, 28, -14) + coin(w * 0.95, h * 0.86, 24, 14)

/**
 * The pale disc behind the wheel has a radius of 300 and is cut by the picture's upper and lower
 * edge; the wheel, with 190, fits into the height of 480 with 50 to spare.
 */
const drawAd = (w, h) =>
  paints + ground(w, h, '#FF8A3D', '#F4511E') + circle(w * 0.76, h * 0.5, 300, '#FFFFFF', 0.12) + wheel(w * 0.77, h * 0.5, 190) + coin(w * 0.58, h * 0.2, 34, -18) + coin(w * 0.95, h * 0.78, 40, 14) +
  words('缴费有礼', w * 0.29, h * 0.46, 112, { fill: '#FFFFFF', rim: '#B53508', spacing: 4 }) + words('每缴一笔，多抽一次', w * 0.29, h * 0.66, 44, { fill: '#FFF3D0', width: 0 })

/**
 * Layers from back to front: red disc, bulbs, slices, gifts, hub. Slices end at 0.88 r, which
 * leaves a red rim for the bulbs at 0.94 r.
 */
function wheel(x, y, r) {
  const slices = Array.from({ length: 8 }, (_, i) => {
    // Point on the outer edge of the slices for an angle in radians.
    const at = (turn) => `${x + Math.cos(turn) * r * 0.88} ${y + Math.sin(turn) * r * 0.88}`
    // 0.7854 is an eighth of a turn. The arc's flags ask for the short way round, clockwise, which
    // fits as long as a slice is less than half a turn.
    return path(`M${x} ${y}L${at(i * 0.7854)}A${r * 0.88} ${r * 0.88} 0 0 1 ${at((i + 1) * 0.7854)}Z`, i % 2 ? '#FFE6B0' : '#FFFFFF')
  })
  // One name for each slice, in order, so the length has to match the eight slices. The second
  // half repeats the first, which puts equal gifts opposite each other.
  const gifts = ['red-envelope', 'coin', 'wrapped-gift', 'tangerine', 'red-envelope', 'coin', 'wrapped-gift', 'tangerine']
  // Adding 0.39, half a slice, moves each gift from the slice's edge to its middle.
  return circle(x, y, r, '#D9240F') + Array.from({ length: 16 }, (_, i) => circle(x + Math.cos(i * 0.3927) * r * 0.94, y + Math.sin(i * 0.3927) * r * 0.94, r * 0.03, i % 2 ? gold : '#FFFFFF')).join('') + slices.join('') +
    gifts.map((name, i) => glyph(`emoji:${name}`, '', x + Math.cos(i * 0.7854 + 0.39) * r * 0.6, y + Math.sin(i * 0.7854 + 0.39) * r * 0.6, r * 0.3)).join('') + circle(x, y, r * 0.24, 'url(#gold)') + words('抽', x, y + r * 0.1, r * 0.28, { fill: '#B5121B', width: 0 })
}

/**
 * The clip leaves the corners transparent, which the file's PNG format keeps. The button is two
 * equal bars, the darker one 0.01 h lower as its edge.
 */
const poster = (w, h) =>
  clip('poster', `<rect width="${w}" height="${h}" rx="30"/>`, night(w, h, h * 0.9) + lantern(w * 0.15, h * 0.2, 54, '新') + lantern(w * 0.85, h * 0.2, 54, '春') +
    words('礼动新春', w / 2, h * 0.42, 126, { spacing: 6 }) + words('红包等你开，好礼换回家', w / 2, h * 0.5, 36, { fill: cream, width: 0, spacing: 2 }) +
    glyph('emoji:red-envelope', '', w * 0.3, h * 0.68, 190, { turn: -12 }) + glyph('emoji:wrapped-gift', '', w * 0.7, h * 0.69, 170, { turn: 8 }) + glyph('emoji:mouse-face', '', w * 0.5, h * 0.67, 190) +
    scroll(w * 0.08, h * 0.84, 74, '#C4241C', '#E8603E') + scroll(w * 0.93, h * 0.83, 74, '#C4241C', '#E8603E') +
    rect(w * 0.22, h * 0.84, w * 0.56, 92, '#B8660F', 46) + rect(w * 0.22, h * 0.83, w * 0.56, 92, 'url(#gold)', 46) + words('去看看', w / 2, h * 0.83 + 62, 46, { fill: '#A3160D', width: 0, spacing: 8 }))

// ---- sharing

const shareTarget = (colour, icon) => (w, h) => circle(w / 2, h / 2, w / 2, colour) + glyph(icon, c.white, w / 2, h / 2, w * 0.54)
const shareCard = (w, h) => paints + ground(w, h, '#E4402B', '#A80C10') + glow(w / 2, h / 2, w * 0.46) + glyph('emoji:red-envelope', '', w / 2, h * 0.45, w * 0.62) + words('缴费有礼', w / 2, h * 0.92, w * 0.17, { width: 0 })

// ---- the draw, a web page of its own

const drawHead = (w, h) =>
  firework(w * 0.14, h * 0.34, 60, gold) + firework(w * 0.87, h * 0.3, 70, '#FFD9A8') + paints + words('缴费有礼', w / 2, h * 0.38, 112, { spacing: 6, rim: '#A32708' }) + words('抽出惊喜', w / 2, h * 0.66, 96, { fill: '#FFFFFF', rim: '#A32708', spacing: 10 }) +
  coin(w * 0.13, h * 0.64, 30, -18) + coin(w * 0.88, h * 0.62, 34, 16)

/**
 * Four coins given as fractions of the size. Their place in the list sets the rest: radii 18, 21,
 * 24 and 27, turns 0, 30, 60 and 90 degrees.
 */
const drawGround = (w, h) =>
  paints + ground(w, h, '#E8471B', '#FF7A37', '#FFB057') + glow(w / 2, h * 0.2, w * 0.62) + waves(w, h, h * 0.9, 60, '#FFA64D', '#FFC07A') +
  [[0.06, 0.28], [0.94, 0.4], [0.08, 0.62], [0.93, 0.74]].map(([x, y], at) => coin(w * x, h * y, 18 + at * 3, at * 30)).join('')

/**
 * The insets keep the frames even round the gold plate, which ends 12 above the lower edge for the
 * shade. At a height of 690 it ends at 678, the red one at 662 and the inner one at 638: 16 and 40
 * below, as at the top and the sides.
 */
const drawBox = (w, h) =>
  paints + rect(0, 10, w, h - 10, '#9E2A08', 52) + rect(0, 0, w, h - 12, 'url(#gold)', 52) + rect(16, 16, w - 32, h - 44, '#D9310F', 40) + rect(40, 40, w - 80, h - 92, '#A81E08', 26)

/**
 * The face is 8 shorter than the picture so that the darker plate shows as its lower edge; the
 * gift is centred a little above the middle to match the face.
 */
const drawCell = (w, h) => paints + rect(0, 6, w, h - 6, '#E8B15C', 22) + rect(0, 0, w, h - 8, '#FFF8E6', 22) + glyph('emoji:wrapped-gift', '', w / 2, h * 0.47, h * 0.62)
const drawButton = (w, h) =>
  paints + rect(0, 6, w, h - 6, '#B86409', 22) + rect(0, 0, w, h - 10, 'url(#gold)', 22) + words('开始', w / 2, h * 0.46, 58, { fill: '#B5121B', width: 0 }) + words('抽奖', w / 2, h * 0.8, 58, { fill: '#B5121B', width: 0 })
/**
 * A stroke lies half on each side of its outline, so a width of 14 needs the inset of 7 to stay
 * whole inside the picture. Only the fill is translucent; the border stays solid.
 */
const drawFrame = (w, h) => `<rect x="7" y="7" width="${w - 14}" height="${h - 14}" rx="24" fill="#FFD400" fill-opacity="0.25" stroke="#FFE600" stroke-width="14"/><rect x="14" y="14" width="${w - 28}" height="${h - 28}" rx="18" fill="none" stroke="#E8471B" stroke-width="3"/>`
/**
 * Both states come from the same measures, so swapping one image for the other changes colours and
 * nothing else.
 */
const lampOf = (colour, rim) => (w, h) => circle(w / 2, h / 2, w / 2, rim, 0.5) + circle(w / 2, h / 2, w * 0.34, colour)
/**
 * The red band is clipped to the card's rounded corners. The gold line repeats its curve, from 0.2
 * h at the sides to 0.27 h in the middle, and has to change with it.
 */
const prizeCard = (w, h) =>
  paints + rect(0, 0, w, h, '#FFF8E6', 36) + clip('prize', `<rect width="${w}" height="${h}" rx="36"/>`, path(`M0 0H${w}V${h * 0.2}Q${w / 2} ${h * 0.34} 0 ${h * 0.2}Z`, 'url(#paper)') + firework(w * 0.12, h * 0.12, 50, gold) + firework(w * 0.88, h * 0.12, 50, gold)) +
  line(`M0 ${h * 0.2}Q${w / 2} ${h * 0.34} ${w} ${h * 0.2}`, gold, 7)
const cross = (w, h) => line(`M${w * 0.28} ${h * 0.28}L${w * 0.72} ${h * 0.72}M${w * 0.72} ${h * 0.28}L${w * 0.28} ${h * 0.72}`, c.white, w * 0.08) + `<circle cx="${w / 2}" cy="${h / 2}" r="${w * 0.46}" fill="none" stroke="#fff" stroke-width="${w * 0.05}"/>`

/**
 * Puts the folder before each file name and passes the drawing function and size on unchanged.
 */
const folder = (name, ...pictures) => pictures.map(([file, ...rest]) => [`${name}/${file}`, ...rest])

/**
 * Each entry is file, drawing function, width and height. `save` takes the format from the
 * extension: PNG keeps transparency, JPEG is laid on white. Names are joined to the static root,
 * so `../lucky` lands in a folder beside it.
 */
export const festivalPictures = [
  ...folder(
    'activity',
    ['openRedbagInhomePage.png', closedEnvelope, 600, 780],
    ['openedRedbag.png', openedEnvelope, 600, 700],
    ['new_years_red_envelope2.png', envelopeHead, 780, 760],
    ['redbag_bg2.png', envelopeBox, 702, 300],
    ['redbag_jifen.png', scoreBadge, 48, 48],
    ['red_open.png', smallEnvelope(true), 120, 120],
    ['red_close.png', smallEnvelope(false), 120, 120],
    ['sign_bg.png', signHead, 590, 330],
    ['invitation_banner.png', invitationHead, 780, 624],
    ['invitation_bg.png', envelopeBox, 702, 240],
    ['banner_bg.png', hubHead, 780, 832],
    ['invite_card.png', entryCard('#FF9A3D', '#F2601F', (w, h) => glyph('emoji:party-popper', '', w * 0.78, h * 0.66, h * 0.5)), 343, 228],
    ['redbag_card.png', entryCard('#F0443A', '#C4161C', (w, h) => glyph('emoji:red-envelope', '', w * 0.78, h * 0.64, h * 0.52, { turn: 10 })), 343, 228],
    ['item_bg01.png', serviceRow('#F2803D', '#E4552B', 'broom', 'bucket'), 702, 200],
    ['item_bg02.png', serviceRow('#E8615A', '#C93A4A', 'window', 'sponge'), 702, 200],
    ['item_bg03.png', serviceRow('#E0A23C', '#CC7A1E', 'television', 'snowflake'), 702, 200],
  ),
  ...folder(
    'share',
    ['share_weixin.png', shareTarget('#22B956', 'chat-circle-dots-fill'), 120, 120],
    ['share_friends.png', shareTarget('#F5A524', 'aperture-fill'), 120, 120],
    ['share_qq.png', shareTarget('#3D7EFF', 'chats-circle-fill'), 120, 120],
    ['copy.png', shareTarget('#6B7A88', 'link-bold'), 120, 120],
    ['more.png', shareTarget('#8A9199', 'dots-three-bold'), 120, 120],
    ['share.png', shareCard, 300, 300],
  ),
  ...folder('seed/banner', ['new-year.jpg', hubAd, 1125, 480], ['lucky-draw.jpg', drawAd, 1125, 480], ['new-year-poster.png', poster, 660, 860]),
  ...folder(
    '../lucky',
    ['sybg.png', drawGround, 750, 1334],
    ['sybg_top.png', drawHead, 750, 480],
    ['choujiang.png', drawBox, 720, 690],
    ['1.png', drawCell, 215, 200],
    ['go.png', drawButton, 215, 200],
    ['select.png', drawFrame, 240, 220],
    ['dark.png', lampOf('#FFD9A0', '#B8431A'), 36, 36],
    ['light.png', lampOf('#FFFFFF', '#FFE600'), 36, 36],
    ['win_bg.png', prizeCard, 600, 720],
    ['closes.png', cross, 84, 84],
  ),
]
