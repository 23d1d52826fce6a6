/**
 * Map tiles for development: the same small estate again and again, one to each square of zoom 16, which is some 500 m
 * wide here. Nearer tiles show a part of it, farther ones repeat it.
 */
const size = 1024
const home = 16

const rect = (x: number, y: number, w: number, h: number, fill: string, r = 0) =>
  `<rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${r}" fill="${fill}"/>`
const words = (text: string, x: number, y: number, px = 15, fill = '#5b6570') =>
  `<text x="${x}" y="${y}" font-size="${px}" fill="${fill}" text-anchor="middle" dominant-baseline="central">${text}</text>`

function drawEstate() {
  const buildings = Array.from({ length: 12 }, (_, index) => {
    const [column, line] = [index % 3, Math.floor(index / 3)]
    // The garden lies between the second row and the third.
    const [x, y] = [140 + column * 270, 130 + line * 165 + (line > 1 ? 165 : 0)]
    return rect(x + 3, y + 4, 200, 62, '#cfd3cb', 4) + rect(x, y, 200, 62, '#f7f0e3', 4) + words(`${index + 1}栋`, x + 100, y + 31)
  })
  const ways = [235, 400, 730, 895].map((y) => rect(90, y, 844, 12, '#fff')).join('') + rect(365, 90, 14, 844, '#fff') + rect(635, 90, 14, 844, '#fff')
  const trees = Array.from({ length: 26 }, (_, index) => {
    const [x, y] = [110 + ((index * 137) % 800), 440 + ((index * 89) % 150)]
    return `<circle cx="${x}" cy="${y}" r="${7 + (index % 3) * 2}" fill="#a9cf9d"/>`
  })
  return [
    rect(0, 0, size, size, '#e9ede6'),
    // The street around it belongs to the next estates as well.
    ...[
      [0, 0, size, 40],
      [0, 984, size, 40],
      [0, 0, 40, size],
      [984, 0, 40, size],
    ].map(([x, y, w, h]) => rect(x!, y!, w!, h!, '#fdfdfb')),
    rect(70, 70, 884, 884, '#dcead3', 18),
    ways,
    rect(490, 895, 44, 129, '#fff'),
    rect(100, 428, 824, 178, '#cbe3bf', 40),
    ...trees,
    '<path d="M380 520q60-75 170-50t90 70-120 45-260-20" fill="#a8d5ea"/>',
    words('中心花园', 220, 520, 18, '#47704a'),
    rect(742, 478, 130, 78, '#d9b08c', 6),
    words('物业中心', 807, 517),
    ...buildings,
    words('南门', 512, 940),
    words('海棠路', 760, 1004, 16, '#8a929a'),
    words('云栖街', 250, 20, 16, '#8a929a'),
  ].join('')
}
const estate = drawEstate()

/** The picture of a tile, such as "/18/219532/107224.svg"; nothing for what is no tile. */
export function drawTile(address: string): string | undefined {
  const [zoom, column, row] = /^\/(\d{1,2})\/(\d+)\/(\d+)\.svg$/.exec(address)?.slice(1).map(Number) ?? []
  if (zoom === undefined) return undefined
  const shown = size * 2 ** (home - zoom)
  const corner = (at: number) => (at * shown) % size
  return `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="${corner(column!)} ${corner(row!)} ${shown} ${shown}" font-family="sans-serif">
    <defs><pattern id="estate" width="${size}" height="${size}" patternUnits="userSpaceOnUse">${estate}</pattern></defs>
    ${zoom < 12 ? `<rect width="100%" height="100%" fill="#e3eadd"/>` : zoom < home ? `<rect width="${shown}" height="${shown}" fill="url(#estate)"/>` : estate}
  </svg>`
}
