/** What the property office has written: the texts of notices, articles, banners and votes. */

/** Pictures in a text are named by their whole address: that of the server where the app has asked. */
export const withPictures = <T extends { content: string }>(record: T, origin: string): T => ({
  ...record,
  content: record.content.replace(/("src":"|src=")\//g, `$1${origin}/`),
})

/**
 * Texts go in unescaped, which lets a paragraph carry tags such as `<strong>`; a literal `<` would
 * have to be written as an entity.
 */
const p = (...paragraphs: string[]) => paragraphs.map((text) => `<p>${text}</p>`).join('')
const list = (...items: string[]) => `<ul>${items.map((text) => `<li>${text}</li>`).join('')}</ul>`
/**
 * The double quote followed directly by a slash is what `withPictures` searches for to put the
 * origin in front. With single quotes or without the leading slash, the path would stay as it is.
 */
const cover = (name: string) => `<img src="/static/seed/cover/${name}.jpg" alt="">`

/** By the name of the picture, which each of them has to itself. */
export const noticeTexts: Record<string, string> = {
  'water-outage':
    cover('water-outage') +
    p('尊敬的各位业主：', '为保障饮用水卫生，物业将于本周六 <strong>9:00–12:00</strong> 清洗二次供水水箱，届时 7 层以上住户暂停供水。') +
    list('请提前储存两小时的生活用水', '外出前确认水龙头已关闭', '恢复供水后先放水一分钟再使用') +
    p('给您带来不便，敬请谅解。', '海棠湾物业服务中心'),
  'lift-service':
    p('3栋、5栋电梯将进行年度检修，检修期间每单元保留一部电梯运行。') +
    '<table><tr><th>楼栋</th><th>日期</th><th>时间</th></tr><tr><td>3栋</td><td>周二</td><td>9:00–17:00</td></tr><tr><td>5栋</td><td>周三</td><td>9:00–17:00</td></tr></table>' +
    p('家中有老人或行动不便的住户，可拨打便民电话预约协助。'),
  'tree-planting': p('云栖里东门人行通道的路面修复和绿化补种已经完成，即日起恢复通行。', '新栽的树木还在养护期，请勿倚靠。'),
  'ev-charging':
    p('地下车库 B1 层新增 12 个充电车位，功率 7 kW，扫码即充。') + list('电价：0.68 元/度（含服务费）', '充满后请在 30 分钟内驶离') + cover('ev-charging'),
  'health-day': p('本月社区义诊日请到了街道卫生服务中心的医生，免费测血压、血糖，并解答用药问题。', '地点：中心花园凉亭；请携带医保卡。') + cover('health-day'),
}

/** As it is written on a phone, with the app's composer. */
const block = (text: string, style = 'padding:10px;font-size:14px') => ({ name: 'p', attrs: { style }, children: [{ type: 'text', text }] })
/**
 * As JSON this becomes `"src":"/static…`, the second form that `withPictures` recognises.
 */
const picture = (src: string) => ({ name: 'img', attrs: { style: 'display:block;width:100%;margin:5px 0;border-radius:10px;', src } })

/**
 * A string like the HTML texts, but one that holds an array of nodes. It must be stringified
 * without indentation: a space after the colon would keep `withPictures` from finding the picture.
 */
export const composedNotice = JSON.stringify([
  block('新的开放时间', 'padding:10px;font-size:18px;font-weight:bold'),
  block('从下周一起，垃圾房的开放时间改为每天 6:30–9:00 和 17:30–21:00，其余时间由值班人员代投。'),
  picture('/static/seed/cover/waste-sorting.jpg'),
  block('厨余垃圾请破袋投放，大件垃圾请提前一天联系物业。'),
])

export const companyNotices = [
  { title: '关于开展冬季消防演练的通知', content: p('各项目部须在本月底前完成一次消防演练，并把签到表和照片交到安全管理部。') },
  { title: '元旦值班安排', content: p('元旦期间各岗位按排班表值班，项目经理保持电话畅通。') + list('1 日：工程部、秩序部', '2 日：客服中心、保洁部') },
]

/**
 * Keyed by title, unlike `noticeTexts`. The pictures are written out because `cover` only reaches
 * the cover folder and these lie in the banner folder; they keep the `src="/` form that
 * `withPictures` needs.
 */
export const bannerStories: Record<string, string> = {
  消防安全进小区:
    p('消防车开进了小区！上周末，辖区消防救援站的队员为 200 多位邻居演示了灭火器的用法。') +
    '<img src="/static/seed/banner/fire-safety.jpg" alt="">' +
    p('<strong>记住四个字：提、拔、握、压。</strong>') +
    list('提起灭火器，站在上风口', '拔掉保险销', '握住喷管，对准火焰根部', '压下手柄，左右扫射'),
  中心花园焕新开放:
    p('历时两个月，中心花园的步道、座椅和儿童沙池全部翻新，从今天起重新开放。') + '<img src="/static/seed/banner/garden.jpg" alt="">' + p('开放时间：6:00–22:00。'),
}

/**
 * The entries have neither key nor title, so only their position tells them apart. The closing
 * paragraph is added to each at the end.
 */
export const proposals = [
  '3栋东侧现有一处闲置空地，拟增设 40 个非机动车充电位，配备烟感、喷淋和自动断电装置，费用由公共收益承担。',
  '儿童游乐区的塑胶地面已使用七年，多处开裂。拟更换为环保防滑地面，预算 8.6 万元，从小区公共收益中列支。',
  '改造后灯具平时保持 30% 亮度，有人或车经过时全亮，预计每年节电 4.2 万度。',
  '音乐喷泉目前开放至 22:30。部分低层住户反映影响休息，拟改为 22:00 关闭，周末不变。',
].map((text) => p(text, '投票结果将在公告栏公示七天，感谢您的参与。'))

/**
 * Puts the picture after the first paragraph and the others behind it: three paragraphs give
 * first, picture, second, third. At least one is required, since the `!` only quiets the compiler
 * and an empty call would print "undefined". The parameter hides the `picture` function above.
 */
const article = (picture: string, ...paragraphs: string[]) => p(paragraphs[0]!) + cover(picture) + p(...paragraphs.slice(1))

/**
 * Newest first: the days rise, and of the two on day 1 the later hour leads. Hours may be
 * fractions, 8.5 being 8:30 and 7.75 being 7:45, which the arithmetic of `daysAgo` turns into
 * whole seconds. Each row names its cover twice, once for itself and once for the picture in its
 * text, so change both together. Covers recur, health-day three times, so they cannot identify an
 * article.
 */
export const articles: [title: string, cover: string, days: number, hour: number, content: string][] = [
  ['一家人的用电安全：电动车充电“三要三不要”', 'ev-charging', 1, 8.5, article('ev-charging', '冬天是电动车火灾的高发期，充电时请记住“三要三不要”。', '要用原装充电器，要到充电棚充电，要充满即拔；不要进楼入户，不要飞线充电，不要整夜充电。')],
  ['社区读书角每晚开到九点，带孩子来坐坐吧', 'reading-room', 1, 7.75, article('reading-room', '社区活动中心二楼的读书角添了六百多本新书，一半是邻居们捐的。', '每晚七点有志愿者给孩子们讲故事，九点闭馆。')],
  ['独居老人如何预约上门助老服务？一张图看懂', 'health-day', 3, 16.5, article('health-day', '七十岁以上的独居老人，每月可以预约两次免费的上门服务。', '拨打便民电话，或者请邻居在“投诉建议”里留言，物业会在一个工作日内联系您。')],
  ['厨余垃圾去哪儿了？跟着清运车走一趟', 'waste-sorting', 5, 9.25, article('waste-sorting', '早上六点，清运车准时开进小区。', '两个小时以后，这些厨余垃圾会变成有机肥的原料。分得越干净，肥料就越好。')],
  ['元宵灯会回顾：八百盏灯，照亮回家的路', 'lantern-festival', 8, 20, article('lantern-festival', '八百盏灯笼，一半出自小区里的孩子之手。', '谢谢每一位来挂灯、猜谜、煮汤圆的邻居。')],
  ['认养一棵树：邻居们的春天计划', 'tree-planting', 12, 10.5, article('tree-planting', '中心花园的四十棵新树，都有了自己的名字牌。', '认养人每周浇一次水，物业负责修剪和施肥。')],
  ['电梯里的那些按钮，您都按对了吗', 'lift-service', 15, 9, article('lift-service', '被困电梯时，最要紧的是别扒门。', '按下警铃按钮，值班室会在三十秒内应答，维保人员二十分钟内赶到。')],
  ['停水前后，这几件小事别忘了', 'water-outage', 18, 17, article('water-outage', '水箱清洗以后，水里可能有少量气泡，放一会儿就清了。', '热水器、净水机请在恢复供水后再开。')],
  ['换季了，家里的药箱该理一理', 'health-day', 21, 8, article('health-day', '过期药品属于有害垃圾，不能随手扔。', '垃圾房旁边的红色回收箱每周五清理一次。')],
  ['春天种什么？阳台党的三个建议', 'tree-planting', 25, 11, article('tree-planting', '朝南的阳台适合月季和薄荷，朝北的可以试试绿萝。', '花盆请放在栏杆以内，安全第一。')],
  ['邻里图书漂流：一本书的八户人家', 'reading-room', 30, 19, article('reading-room', '一本旧书，三个月走过了八户人家。', '扉页上写满了留言，最后一行是：“请继续传下去。”')],
  ['旧衣回收箱搬家了，新位置在这里', 'waste-sorting', 34, 10, article('waste-sorting', '为了给充电棚让出位置，旧衣回收箱搬到了南门岗亭旁。', '衣物请洗净、装袋后投放。')],
]
