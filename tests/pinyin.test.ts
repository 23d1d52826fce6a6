import { expect, test } from 'vitest'
import { pin } from '../src/common/pinyin'

const { convertPY, convertPYs } = await pin()

test.each([
  ['', ''],
  [undefined, ''],
  ['Z', 'Z'],
  ['é', 'é'],
  [' ', ' '],
  ['7', '7'],
  ['张三', 'zhang'],
  ['绿', 'lu'],
  ['女', 'nv'],
  ['略', 'lue'],
  ['虐', 'nue'],
  // several readings: the alphabetically first
  ['单', 'chan'],
  ['曾', 'ceng'],
  ['长', 'chang'],
  ['重', 'chong'],
  ['行', 'hang'],
  ['区', 'ou'],
  ['说', 'shui'],
  ['红', 'gong'],
  // surnames whose obsolete reading would sort first
  ['沈', 'shen'],
  ['许', 'xu'],
  ['朱', 'zhu'],
  ['彭', 'peng'],
  ['汤', 'tang'],
  // nothing to read: a radical, full width, another script, half an emoji
  ['氵', ''],
  ['Ａ', ''],
  ['あ', ''],
  ['😀', ''],
])('the first character of %j reads %j', (text, syllable) => {
  expect(convertPY(text)).toBe(syllable)
})

test.each([
  ['张三', 'zhangsan', 'zs'],
  ['Tom李', 'Tomli', 'Toml'],
  ['欧阳', 'ouyang', 'oy'],
  ['😀小红', 'xiaogong', 'xg'],
  ['😀，', '', ''],
  [undefined, '', ''],
])('%j reads %j with the initials %j', (text, syllables, initials) => {
  expect(convertPYs(text)).toEqual([syllables, initials])
})
