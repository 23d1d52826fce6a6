/**
 * Generates a fixed list of order seeds: 44 past ones worked out from their index, then nine
 * recent ones written by hand, with the customers dealt out in turn. Ages are in hours and fall
 * throughout, which keeps the oldest first.
 */
type Seed = [sid: number, status: number, hoursAgo: number, goods: string[], more?: { uid?: number; full?: string; remarks?: string; ready?: boolean }]

const customers = [
  { uid: 902, full: '海棠湾5栋1单元302室' },
  { uid: 903, full: '海棠湾2栋3单元1801室' },
  { uid: 911, full: '海棠湾7栋2单元604室' },
  { uid: 912, full: '海棠湾1栋1单元1102室' },
  { uid: 915, full: '海棠湾8栋2单元201室' },
  { uid: 918, full: '海棠湾6栋1单元905室' },
]

/** What the other residents have ordered from the two shops whose merchants have accounts, the oldest first. */
export function neighboursOrders(): Seed[] {
  const fruit = [['脐橙', '圣女果'], ['奶油草莓'], ['冰糖心苹果', '土鸡蛋'], ['沃柑'], ['小青菜', '沙瓤番茄', '鲜牛奶'], ['双拼果盒'], ['红富士苹果']]
  const past = Array.from({ length: 44 }, (_, index): Seed => {
    // Runs from 314 hours for index 0 down to 13 for index 43, so it stays older than the recent
    // ones below.
    const hoursAgo = 6 + (44 - index) * 7
    // Every fourth order goes to shop 3. Of the rest, only indexes 6 and 32 get -1; 19 would too,
    // but it belongs to shop 3.
    return index % 4 === 3 ? [3, 4, hoursAgo, ['吐司', '可颂']] : [1, index % 13 === 6 ? -1 : 4, hoursAgo, fruit[index % fruit.length]!]
  })
  const today: Seed[] = [
    [1, 3, 1.1, ['脐橙', '小青菜'], { ready: true }],
    [1, 3, 0.8, ['冰糖心苹果'], { ready: false }],
    [3, 2, 0.6, ['核桃包'], { ready: true }],
    [1, 2, 0.5, ['沃柑', '圣女果', '鲜牛奶'], { ready: true }],
    [1, 2, 0.35, ['草莓酸奶杯'], { remarks: '少放糖' }],
    [3, 1, 0.25, ['可颂', '鲜牛奶']],
    [1, 1, 0.2, ['奶油草莓', '红富士苹果'], { remarks: '草莓要今天到的，谢谢。没有的话换成沃柑也可以。' }],
    [1, 1, 0.1, ['双拼果盒']],
    [1, 1, 0.03, ['脐橙', '沙瓤番茄', '土鸡蛋', '小青菜']],
  ]
  // `more` is spread last, so a `uid` or `full` of its own would win over the customer's.
  return [...past, ...today].map(([sid, status, hoursAgo, goods, more], index) => [
    sid,
    status,
    hoursAgo,
    goods,
    { ...customers[index % customers.length], ...more },
  ])
}
