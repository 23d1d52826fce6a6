/** The faces of the chat, in the order in which they are offered and looked up: name and picture. */
const table = `
  悲伤 beishang, 闭嘴 bizui, 大哭 daku, 大笑 daxiao, 恶魔 emo, 发怒 fanu, 飞吻 feiwen, 搞怪 gaoguai, 害羞 haixiu,
  惊恐 jingkong, 囧 jiong, 可爱 keai, 哭泣 kuqi, 流汗 liuhan, 流口水 liukoushui, 努力 nuli, 色 se, 帅气 shuaiqi,
  睡觉 shuijiao, 贪财 tancai, 叹气 tanqi, 调皮 tiaopi, 偷笑 touxiao, 微笑 weixiao, 为难 weinan, 笑哭 xiaoku,
  再见 zaijian, OK ok, 点赞 dianzan, 六 liu, 弱 ruo, 伸手 shenshou, 耶 yeah, 张手 zhangshou, 指引 zhiyin`

export interface Face {
  name: string
  /** The address of its picture. */
  src: string
}

export const faces: readonly Face[] = table.split(',').map((row) => {
  const [name, icon] = row.trim().split(' ')
  return { name: name!, src: `/static/emoji/bg-${icon}.png` }
})

/** How a face stands in a chat text. */
export const tokenOf = (face: Face) => `#${face.name};`

/** Splits a chat text into its words and its faces. Part of a name is enough: "#笑;" is the first face that has it. */
export function splitChatText(text: string): (string | Face)[] {
  return text
    .split(/(#[^\s#;]{1,3};)/)
    .map((part, at) => (at % 2 && faces.find(({ name }) => name.includes(part.slice(1, -1)))) || part)
    .filter(Boolean)
}
