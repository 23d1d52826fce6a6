/** What the neighbours have written: posts, and what others say of them. */

interface SeedPost {
  /**
   * The writer's uid. Those in the nine hundreds come from people.ts, while 102, 273 and 275 stand
   * in staff.ts, so renumbering somebody there means changing the posts, praises and comments here
   * too.
   */
  by: number
  /**
   * An age and not a date. Fractions will do: 0.4 is 24 minutes.
   */
  hoursAgo: number
  /**
   * Required, while pictures and a video may be missing: 919's post about the clouds is text
   * alone.
   */
  text: string
  /** under public/static/seed; a video post has the poster first */
  imgs?: string[]
  /**
   * A path like those in `imgs`. The type doesn't tie the two together, so a video post has to
   * bring its poster itself: 913's has `video/ball.jpg` in `imgs` and `video/ball.webm` here.
   */
  video?: string
  /** who has praised it, by uid; the newest last */
  praises?: number[]
  /**
   * Comments and replies carry no time of their own, so their place in the list is the only order
   * they have. Under the first post 914's comment stands alone, while 915's has two replies: 911
   * answers 915, then 915 answers 911.
   */
  comments?: SeedComment[]
  /** the estate, when it isn't the first one */
  hid?: number
}

/** A comment with its replies; a reply names whom it answers, or nobody. */
type SeedComment = [by: number, text: string, replies?: [by: number, text: string, to?: number][]]

/**
 * The order matters, since posts cut their praises out of it by position: slice(2, 9) gives the
 * seven uids from 912 to 918, and slice(0, 11) leaves out 903 and 103. A uid added at the front
 * would shift these, and 911 would then praise her own post. The slices are copies, but 902's post
 * about the roses holds this very array, so a praise pushed onto that post would land here too.
 */
const everybody = [902, 911, 912, 913, 914, 915, 916, 917, 918, 919, 920, 903, 103]

/**
 * Newest first by `hoursAgo`, from 0.4 to 210, but the post of estate 2 stands apart at the end
 * with 28, so the list as a whole isn't sorted. The longest talk is under 902's roses: twelve
 * comments, the first with seven replies, one of them addressed to nobody.
 */
export const posts: SeedPost[] = [
  {
    by: 911, hoursAgo: 0.4, text: '第一次没塌的戚风！送邻居尝尝，3栋楼下自取，先到先得～', imgs: ['goods/bread.jpg', 'goods/croissant.jpg', 'goods/milk.jpg'],
    praises: everybody.slice(2, 9),
    comments: [[914, '马上下楼！给我留一块'], [915, '姑娘手真巧，教教阿姨', [[911, '阿姨随时来，我在家呢', 915], [915, '好嘞，明天下午', 911]]]],
  },
  {
    by: 901, hoursAgo: 3, text: '【温馨提示】今晚起有大风，请收好阳台上的花盆和衣物，关好门窗。需要帮忙搬花的老人家，可以打物业电话，我们上门。', imgs: ['cover/tree-planting.jpg'],
    praises: everybody.slice(0, 11),
    comments: [[902, '我家三十盆月季都搬进屋啦'], [917, '地库入口的挡板也检查一下吧', [[901, '已安排，今晚八点前完成', 917]]]],
  },
  {
    by: 902, hoursAgo: 5, text: '月季开了第一茬。今年雨水好，花比碗口还大。想要枝条扦插的邻居，周末来5栋楼下，我给大家剪。',
    imgs: ['goods/bouquet.jpg', 'banner/garden.jpg', 'cover/tree-planting.jpg', 'goods/greens.jpg'],
    praises: everybody,
    comments: [
      [915, '老赵的花是咱们小区一景！', [
        [902, '过奖过奖，您的舞也是一景', 915], [919, '哈哈哈，互相夸起来了'], [915, '周末花前跳一曲', 902], [902, '没问题', 915],
        [911, '我来拍照！', 915], [914, '带上我', 911], [918, '娃想学浇花，可以吗？', 902],
      ]],
      [919, '向阳那边能种月季吗？', [[902, '向阳最好，记得多浇水', 919]]],
      [912, '周末骑车路过，一定来'], [920, '猫会不会吃月季叶子？', [[902, '叶子没事，刺要当心', 920], [920, '谢谢赵叔！', 902], [913, '狗子表示对花没兴趣']]],
      [903, '糖糖说要送一朵给老师'], [916, '拍照真好看'], [917, '求一枝粉色的'], [918, '已经闻到花香了'], [913, '毛豆上次在花坛边赖着不走'],
      [914, '阳台朝北还有希望吗'], [103, '店里有花肥，邻居价'], [102, '花坛边的水管周五修好，浇水更方便'],
    ],
  },
  {
    by: 913, hoursAgo: 8, text: '毛豆学会了握手，骄傲', imgs: ['video/ball.jpg'], video: 'video/ball.webm', praises: everybody.slice(4, 10),
    comments: [[920, '我家猫连名字都不应'], [916, '毛豆666']],
  },
  { by: 101, hoursAgo: 20, text: '谁家的小朋友把滑板车忘在中心花园的长椅旁边了？我先放到3栋大堂，粉色的，贴了小兔子。', imgs: ['goods/shirt.jpg'], praises: [903, 902], comments: [[903, '是糖糖的！谢谢林姐姐', [[101, '不客气，放学来拿', 903]]], [101, '已经物归原主啦']] },
  { by: 917, hoursAgo: 22, text: '求推荐靠谱的空调清洗师傅，两台挂机一台柜机。', comments: [[918, '上次用的物业的家政服务，洗得挺干净'], [102, '入户检修里可以预约，我来给您看看']] },
  { by: 103, hoursAgo: 26, text: '今早到的草莓，自家大棚，没打蜡。海棠湾的邻居下单送到家门口，满30元不收配送费。', imgs: ['goods/strawberries.jpg', 'goods/apples.jpg', 'goods/oranges.jpg', 'goods/tomatoes.jpg', 'goods/greens.jpg'], praises: [911, 914, 915], comments: [[914, '已下单两盒']] },
  { by: 912, hoursAgo: 30, text: '周六早上七点，沿河骑行30公里，东门集合。新手友好，有人压阵。', imgs: ['cover/ev-charging.jpg'], praises: [916, 913, 918], comments: [[916, '+1'], [918, '能带儿童座椅吗？', [[912, '可以，我们骑慢一点', 918]]]] },
  { by: 915, hoursAgo: 47, text: '广场舞队招新啦！每晚七点半，中心广场，九点准时结束，不吵大家休息。', praises: [902, 919], comments: [[914, '音量小一点就更好了'], [915, '换了小音箱，欢迎监督']] },
  { by: 903, hoursAgo: 50, text: '整理出来一箱绘本，三到六岁，九成新。放在社区读书角了，大家随便拿。', imgs: ['cover/reading-room.jpg', 'goods/paper.jpg'], praises: [918, 101, 911, 915] },
  { by: 918, hoursAgo: 55, text: '儿童游乐区的秋千又响又晃，已经报修了，先别让孩子玩。', praises: [903], comments: [[102, '收到，今天下午换轴承', [[918, '效率真高', 102]]]] },
  { by: 920, hoursAgo: 70, text: '橘猫，公，已绝育，走丢一晚上了，右耳缺一角。看到请告诉我，必有重谢！', imgs: ['avatar/6.jpg'], praises: [913], comments: [[913, '昨晚在7栋车库见过一只，我再去看看'], [920, '找到了！在8栋阿姨家吃饱了饭，谢谢大家']] },
  { by: 919, hoursAgo: 75, text: '早起看见云像一大片鱼鳞。' },
  { by: 916, hoursAgo: 80, text: 'Anyone for basketball tonight? 8pm, the court behind building 9.', praises: [912] },
  { by: 914, hoursAgo: 96, text: '地铁口新开的那家面馆，牛肉给得很实在，汤头偏咸。', imgs: ['goods/noodles.jpg'], praises: [916, 917] },
  { by: 911, hoursAgo: 100, text: '包了一百个饺子，冻起来慢慢吃。', imgs: ['goods/dumplings.jpg', 'goods/greens.jpg'] },
  { by: 902, hoursAgo: 120, text: '下棋的老伙计们，凉亭的石桌修好了。' },
  { by: 101, hoursAgo: 130, text: '元宵灯会真好看，谢谢挂灯的邻居们！', imgs: ['cover/lantern-festival.jpg'], praises: [902, 903, 911, 915, 919] },
  { by: 913, hoursAgo: 140, text: '遛狗请牵绳、带好袋子，大家一起监督我和毛豆。', praises: [915, 919, 920, 917] },
  { by: 912, hoursAgo: 150, text: '车棚的充电桩三号口接触不良，换个口就好。' },
  { by: 917, hoursAgo: 170, text: '出一台用了半年的空气炸锅，60元，自提。', comments: [[914, '还在吗？'], [917, '已经被邻居拿走啦']] },
  { by: 903, hoursAgo: 190, text: '有没有一起拼课的？小区附近的游泳班，四个孩子成班。' },
  { by: 915, hoursAgo: 200, text: '谢谢物业小哥帮我把米扛上楼！', imgs: ['goods/rice.jpg'], praises: [102, 902] },
  { by: 102, hoursAgo: 210, text: '给各位邻居提个醒：卫生间的地漏每季度倒一壶热水，能少堵一半。', praises: [902, 915, 918] },

  { by: 101, hoursAgo: 28, hid: 2, text: '云栖里的桂花提前开了，走到东门就能闻到。', imgs: ['banner/garden.jpg'], praises: [919] },
]

/** The property column, which staff write and staff read. */
export const columnPosts: SeedPost[] = [
  { by: 273, hoursAgo: 6, text: '本周重点：3栋、5栋电梯年检，请工程部提前一天张贴通知。', imgs: ['cover/lift-service.jpg'] },
  { by: 275, hoursAgo: 54, text: '表扬秩序部小孙，雨夜帮业主推车两公里。', imgs: ['cover/health-day.jpg'] },
]

/** What is said of the articles, by the article's place in the list. */
export const articleComments: Record<number, SeedComment[]> = {
  0: [[918, '已转给家里老人看'], [917, '充电棚什么时候加盖顶棚？', [[901, '月底开工', 917]]], [912, '“充满即拔”最容易忘']],
  1: [[903, '糖糖每周都去！', [[911, '我周三在那里讲故事', 903]]]],
}
