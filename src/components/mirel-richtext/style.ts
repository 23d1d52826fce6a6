/** What the composer's toolbar does to a paragraph's inline style, which is stored as it stands here. */

export const defaultStyle = 'padding:10px;font-size:14px;'

/** These are taken back by a second tap; the blank in the last two belongs to the stored form. */
const switches = {
  bold: 'font-weight:bold',
  italic: 'font-style:italic',
  underline: 'text-decoration: underline',
  strike: 'text-decoration: line-through',
}
const choices = {
  alignleft: 'text-align:left',
  aligncenter: 'text-align:center',
  alignright: 'text-align:right',
}
const declarations = { ...switches, ...choices }
export type Command = keyof typeof declarations | 'fontsize'

const partsOf = (style: string) => style.split(';').filter(Boolean)

export const isOn = (style: string, command: Command) => command !== 'fontsize' && partsOf(style).includes(declarations[command])

/** Puts a declaration at the end, in the place of the one that the style had of that property. */
function declare(style: string, declaration: string): string {
  const property = declaration.split(':')[0] + ':'
  return [...partsOf(style).filter((part) => !part.startsWith(property)), declaration].map((part) => `${part};`).join('')
}

export const setFontSize = (style: string, size: string) => declare(style, `font-size:${size}`)

export function applyCommand(style: string, command: Exclude<Command, 'fontsize'>): string {
  const declaration = declarations[command]
  return command in switches && isOn(style, command) ? style.replace(`${declaration};`, '') : declare(style, declaration)
}
