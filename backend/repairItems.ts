/*
 * Spreads a compact price table of home repairs into the records and the category tree that others
 * import. Both are built once, when the module loads, and the tree takes its children from the
 * finished records, so the ids in the two agree. Those ids come from positions in the table, which
 * makes its order part of the data.
 */
import type { RepairItem } from '../src/types/repairs'

/**
 * `fee` is finished text with its unit, such as 60元/个, and goes out unchanged as `fee_plain`;
 * nothing calculates with it.
 */
type Fee = [name: string, remark: string, spec: string, fee: string]
/**
 * A null price comes out as 面议, and a number as text with two decimals: 60 becomes "60.00".
 */
type Seed = [name: string, price: number | null, ...fees: Fee[]]

const labour = '仅人工费用'
const withPart = '含一个配件'

/**
 * Ids are (category place + 1) * 100 + row, so 线路改造, fourth in the second category, is 203. Add
 * rows and categories at the end, or later ids move; a 101st row would run into the next
 * category's ids.
 */
const categories: Record<string, Seed[]> = {
  水路维修: [
    ['更换水龙头', 60, ['更换水龙头', labour, '', '60元/个'], ['厨房抽拉龙头', withPart, '304不锈钢', '260元/套']],
    ['疏通地漏', 80, ['地漏疏通', labour, '', '80元/处'], ['更换防臭地漏', withPart, '10×10cm', '128元/个']],
    ['马桶维修', 70, ['更换进水阀', withPart, '通用型', '95元/套'], ['更换排水阀', withPart, '通用型', '110元/套'], ['马桶疏通', labour, '', '70元/次']],
    ['水管漏水', null, ['明管漏水', labour, '', '100元起'], ['暗管漏水', '需现场检测', '', '面议']],
    ['更换角阀', 40, ['更换角阀', withPart, '4分铜阀', '65元/个']],
  ],
  电路维修: [
    ['更换插座开关', 30, ['更换插座', labour, '', '30元/个'], ['五孔插座', withPart, '86型 10A', '48元/个']],
    ['跳闸检修', 80, ['线路排查', labour, '', '80元/次'], ['更换空气开关', withPart, '32A 2P', '135元/个']],
    ['更换灯具', 50, ['吸顶灯安装', labour, '直径60cm以内', '50元/盏'], ['吊灯安装', labour, '', '120元/盏起']],
    ['线路改造', null, ['明线改造', labour, '', '35元/米'], ['暗线改造', '需现场勘察', '', '面议']],
  ],
  门窗维修: [
    ['更换门锁', 100, ['更换锁芯', withPart, 'C级锁芯', '220元/个'], ['更换整锁', labour, '', '100元/把']],
    ['窗户五金', 60, ['更换窗滑轮', withPart, '', '75元/扇'], ['更换窗把手', withPart, '', '68元/个']],
    ['纱窗更换', 45, ['更换纱网', '金刚网另计', '1.2m²以内', '45元/扇']],
  ],
  家具维修: [
    ['柜门合页', 35, ['更换合页', withPart, '阻尼合页', '35元/个']],
    ['抽屉滑轨', 45, ['更换滑轨', withPart, '40cm', '58元/副']],
    ['打孔安装', 20, ['墙面打孔', labour, '直径10mm以内', '20元/孔'], ['置物架安装', labour, '', '60元/个']],
  ],
  家电检修: [
    ['热水器检修', 80, ['上门检测', '维修后免收', '', '80元/次'], ['更换镁棒', withPart, '', '150元/根']],
    ['燃气灶检修', 60, ['更换点火器', withPart, '', '95元/个'], ['清理火盖', labour, '', '60元/次']],
    ['油烟机检修', 80, ['上门检测', '维修后免收', '', '80元/次']],
    ['洗衣机检修', 80, ['上门检测', '维修后免收', '', '80元/次'], ['更换排水泵', withPart, '通用型', '190元/个']],
  ],
  墙面地面: [
    ['墙面修补', null, ['局部补漆', '需现场比对颜色', '', '面议']],
    ['瓷砖修补', 120, ['更换松动瓷砖', labour, '30×30cm', '120元/块']],
    ['防水补漏', null, ['卫生间防水', '需现场检测', '', '面议']],
  ],
}

export interface Repairable extends RepairItem {
  category: string
}

/** Stands for a price that is agreed on the spot. */
export const onTheSpot = '面议'

/** What the property repairs at home, with its usual prices. */
export const repairItems: Repairable[] = Object.entries(categories).flatMap(([category, seeds], at) =>
  seeds.map(([name, price, ...fees], index) => ({
    id: (at + 1) * 100 + index,
    category,
    name,
    reference_price: price?.toFixed(2) ?? onTheSpot,
    items: fees.map(([name, remark, spec, fee_plain]) => ({ name, remark, spec, fee_plain })),
  })),
)

/**
 * Numbered from 1 in the table's order, so category 2 holds the items from 200 to 203.
 */
export const repairCategories = Object.keys(categories).map((name, at) => ({
  id: at + 1,
  name,
  children: repairItems.filter(({ category }) => category === name).map(({ id, name }) => ({ id, name })),
}))
