// Writes src/common/pinyin-table.ts: node scripts/pinyin.mjs
import { writeFileSync } from 'node:fs'
import { pinyin } from 'pinyin-pro'

// The reading list also gives obsolete readings. Here one would sort first and file a name
// under a letter where nobody looks for it, so the modern reading stands instead.
const modern = parse(`
  chang厂 di坻柢 dun蹲 fang枋 fen份 fo佛 fu拂 guang广 hai胲 hang夯 he呵纥颌
  huang潢 hui隳 jiao剿 jin矜 jing净 ju拘苴 kan阚 kang亢 ke苛 kui傀匮 kuo括
  m呒 miao缪 nai佴 nao淖 pan拚 pang旁彷 peng彭堋 pi陂擗纰睥 pin频 qi其齐岂
  qia袷 qian乾浅堑嵌 qiang抢 qie且 qing箐 qu趋渠趣朐瞿 rao桡 sha嗄 shan栅
  shang裳 shao芍 she摄 shen沈 shi适 shuai衰 si厶 sui隋 ta她 tang汤倘淌帑樘
  tao焘 ting铤 tuo柁 wei隗 wen汶玟 wo斡喔 wu芴唔 xi戏郗 xia虾呷 xian莶
  xiao嚣 xie些挟 xin信 xing饧 xu许 xue噱 ya轧 yan阏 yang羊仰 yi遗疑佚诒眙
  yin吲窨龈 yu俞愉禺於 yuan垸箢 yun韫 ze泽 zha楂 zhan辗崭 zhao啁 zhi枝
  zhou粥 zhu朱助竺 zhuai拽 zhui椎追隹 zhun肫 zu菹 zuo嘬酢
`)

// Parts of characters, which nobody reads aloud.
const radicals = '匚刂冂亻勹亠冫冖讠卩阝廴凵艹廾扌彡犭夂饣忄丬氵宀辶彐屮纟攵灬礻肀钅疒衤虍'

function parse(text) {
  return new Map(
    text
      .trim()
      .split(/\s+/)
      .flatMap((entry) => {
        const [, syllable, characters] = entry.match(/^([a-z]+)(.+)$/)
        return [...characters].map((character) => [character, syllable])
      }),
  )
}

function hanzi() {
  const decoder = new TextDecoder('gb2312')
  const found = []
  for (let row = 0xb0; row <= 0xf7; row++) {
    for (let cell = 0xa1; cell <= 0xfe; cell++) {
      const character = decoder.decode(Uint8Array.of(row, cell))
      if (/^\p{Script=Han}$/u.test(character) && !radicals.includes(character)) found.push(character)
    }
  }
  return found
}

// Of several readings the alphabetically first one counts.
function reading(character) {
  const all = pinyin(character, { type: 'array', toneType: 'none', multiple: true, v: true })
  return modern.get(character) ?? all.map((syllable) => syllable.replace('ve', 'ue')).sort()[0]
}

const table = {}
for (const character of hanzi()) {
  const syllable = reading(character)
  table[syllable] = (table[syllable] ?? '') + character
}
const lines = Object.keys(table)
  .sort()
  .map((syllable) => syllable + table[syllable])

writeFileSync(
  new URL('../src/common/pinyin-table.ts', import.meta.url),
  `// Written by scripts/pinyin.mjs: a syllable and its characters on each line.\nexport default \`${lines.join('\n')}\`\n`,
)
