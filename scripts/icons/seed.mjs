// Pictures of the seeded estate: what residents, shops and the property office would have uploaded.
import { circle, colours as c, ellipse, fade, glyph, path, rect, shade, text } from './draw.mjs'
import { building, cloud, hill, smartMeter, towers, tree } from './scenes.mjs'

/**
 * Lets the pictures below name an emoji without its prefix. Options go on to glyph unchanged, such
 * as the turn of the bell in fireSafety.
 */
const emoji = (name, x, y, size, options) => glyph(`emoji:${name}`, '', x, y, size, options)

/** What a banner announces, in its left half. */
const slogan = (title, line, y, colour) => text(title, 66, y, 74, colour) + text(line, 69, y + 68, 40, colour)

/**
 * Places are fractions of the picture, because it is drawn both at 1125 by 480 and at 900 by 760;
 * sizes and the slogan stay in pixels. The buildings come before the hills, which hide their feet:
 * at 480 high they stand at 365, while the first hill already begins near 330 in the middle. Trees
 * and flowers follow the hills they grow on.
 */
const garden = (w, h) =>
  fade(w, h, '#CBEFFF', '#F1FBF2') + circle(w * 0.93, h * 0.2, 46, '#FFDD83') + cloud(w * 0.82, h * 0.24, 44) +
  building(w * 0.5, h * 0.76, 120, 190, '#F6C9A6') + building(w * 0.62, h * 0.76, 130, 250, '#F2B48A') + building(w * 0.75, h * 0.76, 120, 210, '#F8D4B6') +
  hill(w, h, h * 0.68, '#8FDCB0', 20) + hill(w, h, h * 0.82, '#54C48D', -16) +
  tree(w * 0.08, h * 0.8, 150) + tree(w * 0.2, h * 0.76, 115, '#F49AB5') + tree(w * 0.32, h * 0.77, 135, '#F7AFC4') + tree(w * 0.92, h * 0.86, 200, '#F49AB5') +
  ['tulip', 'blossom', 'sunflower', 'tulip', 'cherry-blossom', 'tulip', 'blossom'].map((name, i) => emoji(name, w * (0.12 + i * 0.125), h * (0.9 - (i % 2) * 0.03), 56)).join('') +
  slogan('中心花园焕新开放', '来走一走，看看花', 122, '#155E46')

/**
 * The phone is measured in pixels but its contents are placed by fractions of h, and the two agree
 * at the banner's height of 480: the screen runs from 69 to 397, the button from 317 to 361.
 * Another height would shift the contents within the phone. They share its rotated group and tilt
 * with it, whereas the coins and the gift stay upright outside.
 */
const payment = (w, h) =>
  fade(w, h, '#00795A', '#009A70') + circle(w * 0.74, h * 0.5, 300, '#FFFFFF', 0.09) + circle(w * 0.74, h * 0.5, 210, '#FFFFFF', 0.11) + towers(0, h, w, h * 0.44, '#FFFFFF', 0.1) +
  `<g transform="rotate(5 ${w * 0.74} ${h * 0.5})">` + rect(w * 0.74 - 95, h * 0.12, 190, 350, c.dark, 30) + rect(w * 0.74 - 84, h * 0.12 + 11, 168, 328, '#FFFFFF', 21) +
  emoji('house', w * 0.74, h * 0.37, 100) + rect(w * 0.74 - 54, h * 0.51, 108, 12, '#CED8DC', 6) + rect(w * 0.74 - 36, h * 0.55, 72, 12, '#E4EAEC', 6) +
  rect(w * 0.74 - 62, h * 0.66, 124, 44, c.accent, 22) + glyph('check-bold', '#FFFFFF', w * 0.74, h * 0.66 + 22, 30) + '</g>' +
  emoji('coin', w * 0.59, h * 0.2, 84) + emoji('coin', w * 0.91, h * 0.7, 100) + emoji('wrapped-gift', w * 0.58, h * 0.76, 124) +
  slogan('物业费年付98折', '在家动动手指，一次缴清', 220, '#FFFFFF') + glyph('sparkle-fill', '#FFF1B8', w * 0.92, h * 0.22, 54)

/**
 * The towers stand at 0.84 of the height and the road, drawn over them, starts at 0.82, so their
 * feet are hidden. The white stripe needs an explicit corner radius of 0 to reach the opacity
 * argument behind it. Firefighter and engine come after the road so that they stand on it.
 */
const fireSafety = (w, h) =>
  fade(w, h, '#FFE4D4', '#FFF6EF') + towers(w * 0.02, h * 0.84, w * 0.96, h * 0.62, '#FFD0B5') + rect(0, h * 0.82, w, h * 0.18, '#F2A079') + rect(0, h * 0.9, w, 8, '#FFFFFF', 0, 0.6) +
  emoji('firefighter', w * 0.62, h * 0.62, 230) + emoji('fire-engine', w * 0.84, h * 0.67, 280) +
  emoji('bell', w * 0.72, h * 0.22, 74, { turn: 14 }) + cloud(w * 0.9, h * 0.2, 46) + slogan('消防安全进小区', '免费学用灭火器，人人会自救', 190, '#8A3B12')

/**
 * Here y is where the straight part of the canopy ends: the cloth begins 46 above it, and the
 * posts and the counter reach down to about 194 below. The goods sit at 0.2, 0.5 and 0.8 of the
 * width, which leaves room for three; at a width of 260 they are 78 apart and 70 in size.
 */
const stall = (x, y, w, colour, goods) => {
  const strip = w / 6
  // The goods follow the counter, since their lower edge overlaps its front, and the canopy comes
  // last to cover the tops of the posts. Each strip ends in a half circle that hangs half a strip
  // lower, about 22 pixels at a width of 260.
  return rect(x + 12, y, 8, 190, '#B98A62') + rect(x + w - 20, y, 8, 190, '#B98A62') + rect(x, y + 110, w, 84, '#DDAE82', 8) + rect(x, y + 110, w, 14, '#C89368', 6) +
    goods.map((name, i) => emoji(name, x + w * (0.2 + i * 0.3), y + 82, 70)).join('') +
    [0, 1, 2, 3, 4, 5].map((i) => path(`M${x + i * strip} ${y - 46}h${strip}v46a${strip / 2} ${strip / 2} 0 0 1 ${-strip} 0z`, i % 2 ? '#FFFFFF' : colour)).join('')
}

/**
 * The stalls start at 0.48 and 0.74 of the width, so at 1125 the first ends at 800 and the second
 * begins at 832. For the pennants, i + j * 4 counts from 0 to 11, which spreads them 90 pixels
 * apart and repeats the four colours in order, while the sine hangs them between 14 and 42 from
 * the top.
 */
const market = (w, h) =>
  fade(w, h, '#FFF3CF', '#FFFAEC') + towers(0, h * 0.8, w, h * 0.62, '#FBE3AB') + rect(0, h * 0.8, w, h * 0.2, '#BFE5C9') +
  stall(w * 0.48, h * 0.44, 260, c.red, ['red-apple', 'tangerine', 'grapes']) + stall(w * 0.74, h * 0.44, 260, c.green, ['leafy-green', 'tomato', 'carrot']) +
  ['#FF8A8E', '#FFC94D', '#6FD6B3', '#8FB5FF'].flatMap((colour, i) => [0, 1, 2].map((j) => path(`M${w * (0.04 + (i + j * 4) * 0.08)} ${28 + 14 * Math.sin(i + j)}h40l-20 38z`, colour))).join('') +
  slogan('周末邻里市集', '新鲜果蔬，送到家门口', 220, '#7A4A12')

/** A cover: a soft ground, one large thing and two small ones beside it. */
const cover = (colour, main, left, right) => (w, h) =>
  rect(0, 0, w, h, shade(colour, 0.8)) + circle(w / 2, h * 0.52, h * 0.4, '#FFFFFF', 0.55) + towers(0, h, w, h * 0.4, shade(colour, 0.68)) + rect(0, h * 0.86, w, h * 0.14, shade(colour, 0.5)) +
  cloud(w * 0.14, h * 0.2, 34, '#FFFFFF', 0.8) + cloud(w * 0.87, h * 0.26, 28, '#FFFFFF', 0.8) +
  emoji(main, w / 2, h * 0.53, h * 0.56) + emoji(left, w * 0.2, h * 0.74, h * 0.29) + emoji(right, w * 0.8, h * 0.74, h * 0.29)

/**
 * Here size is only the straight part; the half circles add half a strip. In a shop front 320 wide
 * with 6 strips, the cloth starts at 32, runs straight to about 70 and ends near 97. Colours
 * alternate from the left, so an even number of strips ends in white. What it should overlap must
 * be drawn before it.
 */
const awning = (w, y, size, colour, strips) => {
  const strip = w / strips
  return Array.from({ length: strips }, (_, i) =>
    path(`M${i * strip} ${y}h${strip}v${size}a${strip / 2} ${strip / 2} 0 0 1 ${-strip} 0z`, i % 2 ? '#FFFFFF' : colour)).join('')
}

/** A shop's window: what it sells under its awning. */
const shopFront = (colour, main, left, right) => (w, h) =>
  fade(w, h, shade(colour, 0.62), shade(colour, 0.82)) + rect(0, h * 0.84, w, h * 0.16, shade(colour, 0.3)) +
  emoji(left, w * 0.2, h * 0.72, w * 0.28) + emoji(right, w * 0.8, h * 0.72, w * 0.28) + emoji(main, w * 0.5, h * 0.62, w * 0.48) +
  rect(0, 0, w, h * 0.1, shade(colour, -0.12)) + awning(w, h * 0.1, h * 0.12, colour, 6)

/** A shop's advertisement, four times as wide as high. */
const advert = (colour, names) => (w, h) =>
  fade(w, h, shade(colour, 0.5), shade(colour, 0.8)) + circle(w * 0.16, h * 0.6, h * 0.62, '#FFFFFF', 0.28) + circle(w * 0.84, h * 0.6, h * 0.62, '#FFFFFF', 0.28) +
  rect(0, h * 0.88, w, h * 0.12, shade(colour, 0.26)) +
  names.map((name, i) => emoji(name, w * (0.1 + (i * 0.8) / (names.length - 1)), h * (i % 2 ? 0.62 : 0.56), h * (i % 2 ? 0.42 : 0.56))).join('') +
  awning(w, 0, h * 0.1, colour, 24)

/**
 * Meant for a square: the emoji is 0.56 of the side and centred, so its lower edge falls at 0.78,
 * exactly where the shadow has its middle. At 400 that is 312. Sizes follow w and heights follow
 * h, so another shape would part the two.
 */
const goods = (ground, name) => (w, h) =>
  rect(0, 0, w, h, ground) + circle(w / 2, h * 0.48, w * 0.37, '#FFFFFF', 0.6) + ellipse(w / 2, h * 0.78, w * 0.24, 10, shade(ground, -0.12)) + emoji(name, w / 2, h * 0.5, w * 0.56)

/** A service at home; its list shows the middle of the picture as a square. */
const service = (colour, main, left, right) => (w, h) =>
  fade(w, h, shade(colour, 0.66), shade(colour, 0.86)) + rect(0, h * 0.8, w, h * 0.2, shade(colour, 0.42)) + circle(w / 2, h * 0.5, h * 0.4, '#FFFFFF', 0.5) +
  emoji(main, w / 2, h * 0.5, h * 0.56) + emoji(left, w * 0.25, h * 0.73, h * 0.28) + emoji(right, w * 0.75, h * 0.73, h * 0.28)

/** The smart water meter as it is sold: itself, in the phone, and with whoever installs it. */
const meterAlone = (w, h) => rect(0, 0, w, h, '#E4EEFF') + `<g transform="translate(0 ${(h - 342) / 2})">${smartMeter(w, 342)}</g>`
/**
 * The screen is inset by 0.015 of each side, and the droplet and the button are centred on the
 * phone. The two texts have an x set by hand instead, so a longer figure or label needs its x
 * moved to stay in the middle.
 */
const meterInPhone = (w, h) =>
  rect(0, 0, w, h, '#DDF5EC') + rect(w * 0.32, h * 0.12, w * 0.36, h * 0.76, c.dark, 40) + rect(w * 0.335, h * 0.135, w * 0.33, h * 0.73, '#FFFFFF', 30) +
  emoji('droplet', w / 2, h * 0.34, w * 0.18) + text('36.54', w * 0.405, h * 0.56, 72, c.dark) + text('剩余水量(立方)', w * 0.395, h * 0.62, 26, '#5B6673') + rect(w * 0.39, h * 0.7, w * 0.22, 54, c.accent, 27)
/**
 * The worker is drawn first and the two small things overlap its sides from the front, 0.26 of the
 * width to either side of the middle. At 750 by 562 the pale disc, 285 in radius, just fills the
 * height.
 */
const meterInstalled = (w, h) =>
  rect(0, 0, w, h, '#FFF0D9') + circle(w / 2, h * 0.5, w * 0.38, '#FFFFFF', 0.6) + emoji('construction-worker', w / 2, h * 0.46, w * 0.44) + emoji('wrench', w * 0.24, h * 0.72, w * 0.17) + emoji('droplet', w * 0.76, h * 0.72, w * 0.17)

/** The glyphs' people are blond in the lighter skin tones; the estate's are dark-haired. */
const avatar = (ground, name, size = 0.74) => (w, h) =>
  rect(0, 0, w, h, ground) + emoji(name, w / 2, h * 0.52, w * size).replace(/#fff9ba|#a56953/g, '#3D3130')

/**
 * A bounce of 0 has the ball on the ground and 1 at its highest: in a picture 400 high its centre
 * goes from 336 up to 136, while the shadow stays in place and shrinks from 34 to 18 in radius.
 * The default lets the still picture be drawn with just a width and a height.
 */
export const dogWithBall = (w, h, bounce = 0) =>
  fade(w, h, '#BFE8FF', '#E9F8EE') + hill(w, h, h * 0.74, '#7FD6A4', 12) + tree(w * 0.12, h * 0.8, 130) + cloud(w * 0.7, h * 0.2, 30) +
  ellipse(w * 0.66, h * 0.9, 34 - bounce * 16, 7, '#4FA878') + emoji('dog', w * 0.42, h * 0.74, 170) + emoji('soccer-ball', w * 0.66, h * (0.84 - bounce * 0.5), 54)

/**
 * Turns a map of file names to drawing functions into entries of path, function, width and height.
 * One size holds for the whole map, so pictures of another size in the same folder need a second
 * call, as the meters under goods do.
 */
const folder = (name, w, h, pictures) => Object.entries(pictures).map(([file, draw]) => [`seed/${name}/${file}`, draw, w, h])

/**
 * Each entry pairs a path with a function that has yet to be called, so building the list draws
 * nothing. Paths must stay unique: a file name repeated within one map silently replaces the
 * earlier one, and one repeated across two calls for the same folder leaves two entries for one
 * file. The garden appears twice on purpose, under two names and sizes. Avatars of animals and
 * flowers take 0.66 of the width in place of the 0.74 used for people.
 */
export const seedPictures = [
  ...folder('banner', 1125, 480, { 'garden.jpg': garden, 'payment.jpg': payment, 'fire-safety.jpg': fireSafety, 'market.jpg': market }),
  ['seed/banner/garden-day.jpg', garden, 900, 760],
  ...folder('cover', 600, 400, {
    'water-outage.jpg': cover(c.blue, 'droplet', 'wrench', 'bucket'),
    'lift-service.jpg': cover(c.purple, 'elevator', 'toolbox', 'construction-worker'),
    'tree-planting.jpg': cover(c.green, 'deciduous-tree', 'seedling', 'bucket'),
    'waste-sorting.jpg': cover(c.teal, 'recycling-symbol', 'wastebasket', 'newspaper'),
    'lantern-festival.jpg': cover(c.orange, 'red-paper-lantern', 'moon-cake', 'fireworks'),
    'health-day.jpg': cover(c.pink, 'stethoscope', 'red-heart', 'adhesive-bandage'),
    'ev-charging.jpg': cover(c.yellow, 'motor-scooter', 'electric-plug', 'battery'),
    'reading-room.jpg': cover('#6C93B8', 'books', 'potted-plant', 'hot-beverage'),
  }),
  ...folder('shop', 320, 320, {
    'grocery.png': shopFront('#2D9CDB', 'shopping-cart', 'glass-of-milk', 'bread'), 'bakery.png': shopFront('#E8964A', 'bread', 'croissant', 'cupcake'),
    'noodles.png': shopFront('#E8615A', 'steaming-bowl', 'dumpling', 'chopsticks'), 'fruit.png': shopFront('#F2803D', 'red-apple', 'tangerine', 'grapes'),
    'laundry.png': shopFront('#4A8DF0', 't-shirt', 'basket', 'soap'), 'flowers.png': shopFront('#E8739B', 'bouquet', 'tulip', 'potted-plant'),
    'pharmacy.png': shopFront('#23AFA3', 'pill', 'stethoscope', 'adhesive-bandage'), 'pets.png': shopFront('#8B74DE', 'dog-face', 'cat-face', 'bone'),
    'coffee.png': shopFront('#9A7357', 'hot-beverage', 'cookie', 'shortcake'), 'greens.png': shopFront('#2DBE7E', 'leafy-green', 'tomato', 'carrot'),
  }),
  ...folder('shop-banner', 1372, 344, {
    'fruit.jpg': advert('#F2803D', ['red-apple', 'strawberry', 'tangerine', 'grapes', 'watermelon', 'cherries', 'pineapple']),
    'bakery.jpg': advert('#E0A23C', ['bread', 'cookie', 'croissant', 'cupcake', 'shortcake', 'doughnut', 'pretzel']),
    'flowers.jpg': advert('#E8739B', ['bouquet', 'tulip', 'potted-plant', 'rose', 'sunflower', 'blossom', 'hibiscus']),
  }),
  ...folder('goods', 400, 400, {
    'apples.jpg': goods('#FFE4E0', 'red-apple'), 'oranges.jpg': goods('#FFEBD2', 'tangerine'), 'strawberries.jpg': goods('#FFE1E6', 'strawberry'), 'greens.jpg': goods('#DFF3DF', 'leafy-green'),
    'tomatoes.jpg': goods('#FFE5DC', 'tomato'), 'eggs.jpg': goods('#F6EBDD', 'egg'), 'milk.jpg': goods('#DFECFB', 'glass-of-milk'), 'bread.jpg': goods('#FBECD3', 'bread'),
    'croissant.jpg': goods('#FCEBD8', 'croissant'), 'noodles.jpg': goods('#FFE9D6', 'steaming-bowl'), 'dumplings.jpg': goods('#EAF0E2', 'dumpling'), 'rice.jpg': goods('#E3EAF6', 'cooked-rice'),
    'coffee.jpg': goods('#EFE5DC', 'hot-beverage'), 'bouquet.jpg': goods('#FBE3EE', 'bouquet'), 'shirt.jpg': goods('#DDEBFA', 't-shirt'), 'paper.jpg': goods('#E7E8F5', 'roll-of-paper'),
  }),
  ...folder('service', 720, 480, {
    'daily.jpg': service(c.green, 'broom', 'bucket', 'soap'), 'deep.jpg': service(c.blue, 'couch-and-lamp', 'sponge', 'sparkles'),
    'kitchen.jpg': service(c.orange, 'cooking', 'sponge', 'lotion-bottle'), 'bathroom.jpg': service(c.teal, 'bathtub', 'toilet', 'soap'),
    'new-home.jpg': service(c.purple, 'house', 'broom', 'key'), 'bedding.jpg': service(c.pink, 'bed', 'teddy-bear', 'sparkles'),
    'floor.jpg': service('#9A7357', 'wood', 'broom', 'sparkles'), 'pests.jpg': service('#6C93B8', 'mosquito', 'bug', 'lotion-bottle'),
    'window.jpg': service(c.blue, 'window', 'sponge', 'bucket'), 'balcony.jpg': service(c.yellow, 'sun', 'window', 'potted-plant'),
    'mirror.jpg': service(c.purple, 'mirror', 'sponge', 'sparkles'), 'aircon.jpg': service(c.teal, 'snowflake', 'wind-face', 'wrench'),
    'washer.jpg': service(c.blue, 'cyclone', 'basket', 'soap'), 'fridge.jpg': service('#6C93B8', 'ice', 'glass-of-milk', 'sponge'),
    'hood.jpg': service(c.orange, 'fire', 'cooking', 'soap'), 'heater.jpg': service(c.red, 'shower', 'droplet', 'wrench'),
  }),
  // The first picture of the clip that scripts/clip.mjs records.
  ['seed/video/ball.jpg', dogWithBall, 640, 400],
  ...folder('goods', 750, 562, { 'meter-1.jpg': meterAlone, 'meter-2.jpg': meterInPhone, 'meter-3.jpg': meterInstalled }),
  ...folder('avatar', 200, 200, {
    '1.jpg': avatar('#CDEFE2', 'woman-medium-light'), '2.jpg': avatar('#D5E4FB', 'man-medium-light'), '3.jpg': avatar('#FCE3D0', 'old-woman-medium-light'), '4.jpg': avatar('#E3E0F8', 'old-man-medium-light'),
    '5.jpg': avatar('#FFE9B8', 'girl-medium-light'), '6.jpg': avatar('#FBDDE6', 'cat-face', 0.66), '7.jpg': avatar('#D8EEF5', 'panda', 0.66), '8.jpg': avatar('#DDF1D4', 'sunflower', 0.66),
    '9.jpg': avatar('#FBE0D2', 'koala', 0.66), '10.jpg': avatar('#D6EBDD', 'fox', 0.66), '11.jpg': avatar('#DCE6FA', 'dog-face', 0.66), '12.jpg': avatar('#F9E3EC', 'cherry-blossom', 0.66),
    '13.jpg': avatar('#E8E4DA', 'boy-medium-light'), '14.jpg': avatar('#D9F0EE', 'woman-office-worker-medium-light'),
  }),
]
