/*
 * Expands three compact tables of housekeeping offers into full service records. Each table goes
 * through `category` with its own number, which picks the tools and leads the service ids. The
 * records are built anew on every call of `housekeepingServices`, but they share the arrays of
 * steps and tools, so a change made to one of those through a record lasts and shows in others.
 */
import type { HousekeepingService } from '../src/types/housekeeping'

export interface Service extends HousekeepingService {
  hcid: number
  /**
   * The options with their own prices, as text with two decimals.
   */
  attr: { title: string; original_price: string }[]
}

/**
 * `options` needs at least one entry: the lowest of none is Infinity, which would become the
 * price. `picture` is a file name without its ending, and several services may share one.
 */
type Seed = [title: string, picture: string, unit: string, options: [title: string, price: number][], minutes: number, about: string]

/**
 * The row decides the id: 衣橱整理 is eleventh, so it gets 611. A row put in between would renumber
 * those after it.
 */
const cleaning: Seed[] = [
  ['日常保洁', 'daily', '小时', [['日常保洁 2小时起', 45], ['日常保洁（含擦玻璃）', 55]], 120, '客厅、卧室、厨房和卫生间的日常清洁，地面、台面、家具表面一次做完。'],
  ['深度保洁', 'deep', '小时', [['深度保洁', 68], ['深度保洁（含除螨）', 88]], 240, '边角、缝隙、踢脚线逐处清理，适合换季或久未打扫的家。'],
  ['新居开荒保洁', 'new-home', 'm²', [['开荒保洁', 6.5], ['开荒保洁（含除胶）', 8]], 360, '装修后的第一次打扫：除尘、除胶、除漆点，收拾到可以直接入住。'],
  ['厨房专项清洁', 'kitchen', '次', [['厨房清洁', 168], ['厨房清洁（含油烟机表面）', 218]], 150, '灶台、墙面、橱柜外表的油污一次去除。'],
  ['卫生间专项清洁', 'bathroom', '间', [['卫生间清洁', 98], ['卫生间清洁（含除水垢）', 128]], 90, '马桶、台盆、淋浴房和地面，去水垢、去皂渍、消毒。'],
  ['床垫沙发除螨', 'bedding', '件', [['单人床垫', 79], ['双人床垫', 99], ['布艺沙发（每座）', 49]], 60, '高频拍打、紫外线杀菌、强力吸尘，孩子和过敏人群更安心。'],
  ['木地板打蜡', 'floor', 'm²', [['清洁打蜡', 5], ['清洁打蜡（进口蜡）', 7.5]], 180, '先清洁再上蜡，恢复光泽，减少划痕。'],
  ['家庭除虫', 'pests', '次', [['蟑螂防治', 138], ['蚊虫防治', 118]], 60, '使用低毒环保药剂，做完通风一小时即可正常使用。'],
  ['家电表面清洁', 'fridge', '小时', [['家电表面清洁', 50]], 60, '冰箱、洗衣机、微波炉外表及门封条的清洁。'],
  ['阳台清洁', 'balcony', '次', [['封闭阳台', 68], ['开放阳台', 88]], 60, '地面、栏杆、晾衣架和排水口一起收拾干净。'],
  ['衣橱整理', 'deep', '小时', [['衣橱整理', 75]], 120, '分类、折叠、收纳，换季衣物一次归位。'],
]
const windows: Seed[] = [
  ['室内擦窗', 'window', 'm²', [['双面玻璃', 6], ['双面玻璃（含窗框窗槽）', 8]], 120, '玻璃、窗框、窗槽一起擦净，不留水痕。'],
  ['阳台落地窗', 'balcony', '扇', [['落地窗（双面）', 25], ['落地窗（含纱窗拆洗）', 38]], 90, '大面积落地玻璃，专用刮刀，通透无痕。'],
  ['镜面与玻璃隔断', 'mirror', '面', [['镜面', 18], ['淋浴房玻璃（去水垢）', 48]], 60, '淋浴房水垢、镜面手印，一次擦亮。'],
]
const appliances: Seed[] = [
  ['空调清洗', 'aircon', '台', [['挂式空调', 89], ['柜式空调', 129], ['中央空调（每风口）', 109]], 60, '拆洗滤网，高温蒸汽清洗蒸发器，制冷更快、更省电。'],
  ['洗衣机清洗', 'washer', '台', [['波轮洗衣机', 119], ['滚筒洗衣机', 149]], 90, '拆机清洗内筒夹层，去除霉菌和水垢。'],
  ['冰箱清洗', 'fridge', '台', [['双门冰箱', 109], ['对开门冰箱', 139]], 90, '层架拆洗、除味、杀菌，门封条逐条清理。'],
  ['油烟机清洗', 'hood', '台', [['中式油烟机', 139], ['欧式油烟机', 159], ['侧吸式油烟机', 159]], 120, '拆卸叶轮，高温去油，恢复吸力。'],
  ['热水器清洗', 'heater', '台', [['电热水器', 99], ['燃气热水器', 129]], 60, '排出内胆水垢，检查镁棒，用水更放心。'],
]

const steps = ['确认预约时间与服务内容', '师傅上门，自带工具和清洁剂', '按项目逐项服务', '与您一起验收，清理现场']
/**
 * By category number. A new category needs its entry here, since the `!` where this is read only
 * quiets the compiler and the service would go out without tools.
 */
const tools: Record<number, string[]> = {
  6: ['吸尘器', '分色抹布', '中性清洁剂', '一次性鞋套'],
  7: ['伸缩擦窗器', '玻璃刮刀', '无痕清洁剂'],
  8: ['高温蒸汽机', '拆机工具箱', '食品级清洗剂', '防水罩'],
}

function category(hcid: number, seeds: Seed[]): Service[] {
  return seeds.map(([title, picture, unit, options, duration, about], index) => {
    // Compared as numbers before they turn into text, and wherever the cheapest option stands: 79,
    // 99 and 49 for 床垫沙发除螨 give "49.00".
    const lowest = Math.min(...options.map(([, price]) => price)).toFixed(2)
    // `is_area` hangs on the exact unit text m²; another spelling such as m2 would give 0.
    return {
      hwid: hcid * 100 + index + 1,
      hcid,
      title,
      img: `/static/seed/service/${picture}.jpg`,
      price: lowest,
      make_price: lowest,
      unit,
      is_area: unit === 'm²' ? 1 : 0,
      content: `<p>${about}</p><p>价格含上门费和清洁用品。家中需有水电，师傅到达前请收好贵重物品。</p>`,
      duration,
      process: steps,
      tool: tools[hcid]!,
      video: '',
      attr: options.map(([name, price]) => ({ title: name, original_price: price.toFixed(2) })),
    }
  })
}

/** What the housekeepers offer: cleaning, windows, appliances. */
export const housekeepingServices = () => [...category(6, cleaning), ...category(7, windows), ...category(8, appliances)]

export const guarantees = [
  { title: '实名认证', content: '每位师傅都经过身份核验和健康体检，持证上岗。' },
  { title: '明码标价', content: '按预约的项目收费，现场增加的项目先确认金额再服务。' },
  { title: '不满意返工', content: '服务后48小时内不满意，免费上门返工一次。' },
  { title: '财产保障', content: '服务中造成的物品损坏，由物业先行赔付。' },
]
