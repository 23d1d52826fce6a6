/*
 * Expands a compact table of tuples, keyed by shop id and category name, into three flat arrays
 * that refer to each other: goods name their category by `gcid` and hold their shop's promotion as
 * an object. `seedGoods` walks the table once, `add` fills in the defaults of each tuple, and
 * `promotionOf` finds or makes the promotion. Ids come from array lengths and two running
 * counters, so a row inserted in the middle shifts the ids of the rows after it. Each call starts
 * from empty arrays and fresh counters.
 */
import type { Goods, GoodsCategory, Promotion } from '../src/types/shops'

/** Goods with what only their shop knows. */
export interface StockedGoods extends Omit<Goods, 'cart_num'> {
  price: number
  activity: ShopPromotion | null
  /** 0 when taken off the shelf */
  status: 0 | 1
  stock: number
  original_price: number
  packet_fee: number
  /** all pictures; the first one is `goods_img` */
  pictures: string[]
  /** what the values of its specs cost on top, by their id */
  extra: Record<number, number>
}

/** A shop's own; the goods that take part in one refer to it. */
export type ShopPromotion = Promotion & { aid: number; sid: number }

export type Category = GoodsCategory & { sid: number }

/**
 * From the name of a group to the name of a value to its surcharge: in `bowl`, 大碗 adds 4 and 小碗
 * adds nothing.
 */
type Specs = Record<string, Record<string, number>>
type Seed = [title: string, picture: string, price: number, sales: number, more?: { specs?: Specs; activity?: Promotion | null; stock?: number; status?: 0 | 1 }]

/**
 * These two are templates that many rows share; `promotionOf` copies them for each shop, so `aid`
 * and `sid` never end up in here.
 */
const over30: Promotion = { type: 1, title: '满减优惠', reduct_num: 30, reduct_val: 5 }
const off20: Promotion = { type: 2, title: '限时折扣', dicount_val: 8 }

const heat = { 口味: { 原味: 0, 微辣: 0, 特辣: 0 } }
const bowl = { 规格: { 小碗: 0, 大碗: 4 } }
const cup = { 杯型: { 中杯: 0, 大杯: 3 }, 温度: { 热: 0, 少冰: 0, 去冰: 0 }, 糖度: { 全糖: 0, 半糖: 0, 无糖: 0 } }
const box = { 规格: { '1斤装': 0, '3斤装': 21, '5斤礼盒': 42 } }

/** The goods of the seeded shops, by the shop's id and their category. */
const seeds: Record<number, Record<string, Seed[]>> = {
  1: {
    今日特价: [
      ['红富士苹果 脆甜多汁', 'apples', 9.9, 326, { activity: off20 }],
      ['赣南脐橙', 'oranges', 12.8, 215, { activity: over30 }],
      ['奶油草莓 现摘', 'strawberries', 29.9, 188, { specs: box }],
    ],
    应季水果: [
      ['沃柑 薄皮无籽', 'oranges', 15.8, 143, { activity: over30 }],
      ['阿克苏冰糖心苹果', 'apples', 13.8, 122, { specs: box }],
      ['红颜草莓礼盒', 'strawberries', 68, 57, { stock: 6 }],
      ['圣女果', 'tomatoes', 8.8, 96],
    ],
    鲜切果盘: [
      ['双拼果盒（苹果+脐橙）', 'apples', 16.8, 84],
      ['草莓酸奶杯', 'strawberries', 18.8, 73, { specs: { 酸奶: { 原味: 0, 低糖: 1 } } }],
    ],
    礼盒: [
      ['走亲访友水果礼盒', 'oranges', 128, 31],
      ['苹果脐橙双拼礼盒', 'apples', 98, 26, { status: 0 }],
    ],
    蔬菜: [
      ['小青菜 400g', 'greens', 4.5, 162],
      ['沙瓤番茄 500g', 'tomatoes', 6.9, 148],
    ],
    蛋奶: [
      ['散养土鸡蛋 10枚', 'eggs', 15.9, 137],
      ['鲜牛奶 950ml', 'milk', 16.5, 119],
    ],
  },
  2: {
    招牌面: [
      ['红烧牛肉面', 'noodles', 26, 412, { specs: { ...bowl, ...heat } }],
      ['番茄鸡蛋面', 'noodles', 18, 265, { specs: bowl, activity: over30 }],
      ['雪菜肉丝面', 'noodles', 19, 198, { specs: bowl }],
    ],
    饺子馄饨: [
      ['猪肉白菜水饺 15只', 'dumplings', 22, 176, { activity: over30 }],
      ['韭菜鸡蛋水饺 15只', 'dumplings', 20, 133],
    ],
    盖饭: [['红烧肉盖饭', 'rice', 24, 154], ['青椒肉丝盖饭', 'rice', 22, 121]],
    小菜: [['凉拌番茄', 'tomatoes', 8, 88], ['卤蛋', 'eggs', 3, 301]],
  },
  3: {
    面包: [
      ['北海道吐司', 'bread', 16.8, 243, { activity: off20 }],
      ['法式可颂', 'croissant', 9.8, 318],
      ['全麦核桃包', 'bread', 14.8, 102],
    ],
    早餐: [['可颂鲜奶套餐', 'croissant', 19.8, 165, { specs: { 牛奶: { 常温: 0, 加热: 0 } } }], ['鲜牛奶 250ml', 'milk', 6.5, 139]],
    甜点: [['草莓奶油蛋糕', 'strawberries', 36, 94, { specs: { 尺寸: { 单人份: 0, '6寸': 92, '8寸': 152 } } }]],
  },
  4: {
    咖啡: [
      ['拿铁', 'coffee', 22, 286, { specs: cup, activity: off20 }],
      ['美式咖啡', 'coffee', 16, 251, { specs: cup }],
      ['手冲耶加雪菲', 'coffee', 32, 67],
    ],
    茶饮: [['橙香美式', 'oranges', 24, 78, { specs: cup }], ['草莓拿铁', 'strawberries', 26, 91, { specs: cup }]],
    点心: [['黄油可颂', 'croissant', 12, 149]],
  },
  5: {
    叶菜: [['小青菜 净菜 300g', 'greens', 5.9, 233], ['菠菜 300g', 'greens', 6.5, 187, { activity: over30 }]],
    瓜果: [['普罗旺斯番茄 500g', 'tomatoes', 9.9, 204, { activity: over30 }], ['圣女果 500g', 'tomatoes', 8.9, 132]],
    鲜蛋: [['初生蛋 12枚', 'eggs', 19.9, 176]],
  },
  6: {
    粮油: [['东北大米 5kg', 'rice', 39.9, 211], ['鲜鸡蛋 10枚', 'eggs', 12.9, 344]],
    乳品: [['纯牛奶 250ml×12', 'milk', 45, 267, { activity: off20 }]],
    速食: [['速冻水饺 1kg', 'dumplings', 26.9, 158], ['红烧牛肉方便面 5连包', 'noodles', 14.5, 289]],
    日用: [['抽纸 3层×12包', 'paper', 29.9, 312, { activity: over30 }]],
  },
  7: {
    花束: [['郁金香花束', 'bouquet', 69, 48, { specs: { 数量: { '10枝': 0, '20枝': 59 }, 包装: { 简装: 0, 礼盒: 20 } } }], ['生日花束', 'bouquet', 128, 35]],
    绿植: [['桌面小绿植', 'greens', 29, 41]],
  },
  8: { 日常洗衣: [['衬衫 水洗熨烫', 'shirt', 12, 96], ['T恤', 'shirt', 10, 74]], 家居: [['床品四件套', 'paper', 39, 22]] },
  9: { 日用: [['宠物尿垫 50片', 'paper', 36, 38]], 零食: [['羊奶 200ml', 'milk', 9.9, 52]] },
  10: { 护理: [['医用棉片', 'paper', 9.9, 87]], 营养: [['高钙奶粉', 'milk', 68, 45]] },
}

export function seedGoods() {
  const categories: Category[] = []
  const goods: StockedGoods[] = []
  const promotions: ShopPromotion[] = []
  let lastKey = 0
  let lastValue = 0

  // Keeps one promotion for each shop and type. The first row that asks for it creates it, and
  // later rows get the same object: in shop 1, `off20` becomes 501 and `over30` 502, which the 沃柑
  // row then reuses, while `over30` in shop 2 becomes 503. Only `type` is compared, so the amounts
  // of the first row count for the whole shop.
  function promotionOf(sid: number, kind: Promotion) {
    const known = promotions.find((each) => each.sid === sid && each.type === kind.type)
    // The blanks stand before `kind` so that its own values win: `over30` keeps 30 and 5 and gets
    // an empty `dicount_val`. `aid` is worked out before the push, hence 501 for the first.
    if (!known) promotions.push({ reduct_num: '', reduct_val: '', dicount_val: '', ...kind, aid: 501 + promotions.length, sid })
    // `known` still holds the result from before the push, so when it is undefined the last
    // element is the one just added.
    return known ?? promotions.at(-1)!
  }

  // Defaults replace only what is undefined, so an explicit `status: 0` stays 0, and a row without
  // `more` gets no specs, no promotion, a stock of 99 and status 1.
  function add(sid: number, gcid: number, [title, picture, price, sales, { specs = {}, activity = null, stock = 99, status = 1 } = {}]: Seed) {
    // Read before the push below, so the first row gets 1001; the spec values carry the same id.
    const sgid = 1001 + goods.length
    const extra: Record<number, number> = {}
    // Both counters run on across all goods, so a value's id is unique among them and can serve as
    // the key in `extra`. The first row with specs, 奶油草莓, gets group 1 with values 1 to 3 and
    // `extra` {1: 0, 2: 21, 3: 42}; the next one with `box` gets group 2 with values 4 to 6.
    const groups = Object.entries(specs).map(([attr_name, values]) => {
      const attr_key_id = ++lastKey
      const attrval = Object.entries(values).map(([attr_value, more]) => {
        // The counter goes up before it is used, and the object returned next must read that same
        // number, or the surcharge would belong to another value.
        extra[++lastValue] = more
        return { attr_value, val_id: lastValue, attr_key_id, sgid }
      })
      return { attr_name, attrval }
    })
    const goods_img = `/static/seed/goods/${picture}.jpg`
    goods.push({
      sgid,
      sid,
      gcid,
      title,
      goods_img,
      pictures: [goods_img],
      price,
      original_price: price,
      packet_fee: 0,
      sales,
      is_specs: groups.length ? 1 : 0,
      specs: groups,
      activity: activity && promotionOf(sid, activity),
      status,
      stock,
      extra,
    })
  }

  // Object keys come back as strings, hence the `Number(sid)` further down, and whole-number keys
  // come in rising order however the table is written.
  for (const [sid, shelves] of Object.entries(seeds)) {
    for (const [index, [gcname, rows]] of Object.entries(shelves).entries()) {
      const gcid = 101 + categories.length
      // `gcid` runs on through all shops, while `sort` starts again at 100 in each and falls by
      // one: shop 1 has 101 to 106 with 100 down to 95, and shop 2 begins at 107 with 100.
      categories.push({ gcid, gcname, sort: 100 - index, sid: Number(sid) })
      for (const row of rows) add(Number(sid), gcid, row)
    }
  }
  return { categories, goods, promotions }
}
