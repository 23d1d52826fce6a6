// Draws every picture under public/static: `node scripts/icons.mjs`.
// Run it after a change to a table; the pictures themselves are committed.
import { accountPictures } from './icons/account.mjs'
import { circle, colours as c, fade, glyph, rect, save, shade, text } from './icons/draw.mjs'
import { festivalPictures } from './icons/festival.mjs'
import {
  captionTile, coupon, estateHead, header, loginHead, logo, noData, noNetwork, passBanner, passGate, passReview, slides, smartMeter, textTile,
} from './icons/scenes.mjs'
import { fieldPictures } from './icons/field.mjs'
import { seedPictures } from './icons/seed.mjs'

/**
 * Three pixels for each one shown: 24.5 × 3 is 73.5, rounded up to 74. Both sizes have to be set
 * above the tables. The functions at the end of the file can be called from up here, since
 * function declarations are hoisted, but tabs() reads this constant while the table is being
 * built, and a constant declared further down would throw.
 */
const tab = 74 // shown at 24.5 px
/**
 * Three pixels for each one shown here too: 24 × 3 is 72. Besides the title bar, some other rows
 * borrow this size, such as the location pin of the home tab, so a change here reaches them as
 * well.
 */
const nav = 72 // shown at 24 px

// path, glyph, colour, size in px, ground: none, "tint" (pale square), "disc" (full colour) or "person"
const icons = [
  // bottom navigation: resident, merchant, staff
  ...tabs('footer_icon', { home: 'house', lingl: 'users-three', message: 'chat-circle-dots', life: 'shopping-bag', user: 'user' }),
  ...tabs('business/tab', { home: 'clipboard-text', shangpin: 'package', lstore: 'storefront', user: 'user' }),
  ...tabs('staff/tab', { work: 'squares-four', renwu: 'list-checks', message: 'chat-circle-dots', user: 'user' }),

  // title bar: dark, and white for the bars that lie over a coloured picture
  ...Object.entries({
    back: 'caret-left-bold', close: 'x', refresh: 'arrow-clockwise', set: 'gear-six', more: 'dots-three-bold',
    collection: 'star', share: 'share-network', notice: 'bell',
  }).flatMap(([name, icon]) => [[`nav/${name}.png`, icon, c.dark, nav], [`nav/${name}_white.png`, icon, c.white, nav]]),
  ['nav/collection_active.png', 'star-fill', c.yellow, nav],

  // small signs
  ['life/sousuo.png', 'magnifying-glass', c.grey, 54],
  ['life/cha.png', 'x', c.grey, 60],
  ['life/xiangxia.png', 'caret-down', c.grey, 48],
  ['life/xiangshang.png', 'caret-up', c.grey, 48],
  ['life/moreH.png', 'caret-right', c.grey, 48],
  ['life/allstar.png', 'star-fill', c.yellow, 48],
  ['life/nostar.png', 'star-fill', '#D9DFE3', 48],
  ['icons/add.png', 'plus-circle-fill', c.accentInk, 72],

  // local shops and orders
  ['life/lifeBack.png', 'caret-left-bold', c.white, nav],
  ['life/fanhuiH.png', 'caret-left-bold', c.dark, nav],
  ['life/search.png', 'magnifying-glass-bold', c.white, nav],
  ['life/searchB.png', 'magnifying-glass-bold', c.dark, nav],
  ['life/shanchu.png', 'trash', c.grey, 60],
  ['life/car1.png', 'shopping-cart-simple-fill', c.grey, 132],
  ['life/car2.png', 'shopping-cart-simple-fill', c.accent, 132],
  ['life/carRe.png', 'minus-circle', c.grey, 84],
  ['life/click.png', 'plus-circle-fill', c.accentInk, 84],
  ['life/phone.png', 'phone-fill', c.green, 60],
  ['wdj.png', 'thermometer-fill', c.orange, 96],
  ['staff/icon/icon_car.png', 'car-profile-fill', c.blue, 192, 'disc'],
  ['staff/icon/icon_phone.png', 'phone-fill', c.accentInk, 72],
  ['location.png', 'map-pin-fill', c.red, 132],
  ['life/address.png', 'map-pin-fill', c.green, 60],
  ['life/time.png', 'clock-fill', c.green, 60],
  ['life/repair.png', 'wrench-fill', c.orange, 144, 'tint'],
  ['my_page/orders/lifeOrder.png', 'shopping-bag-fill', c.green, 120, 'tint'],
  ['my_page/orders/homeService.png', 'paint-brush-household-fill', c.purple, 120, 'tint'],
  ['my_page/orders/exChange.png', 'coins-fill', c.yellow, 120, 'tint'],
  ['my_page/orders/rhservice.png', 'wrench-fill', c.blue, 120, 'tint'],

  ['icons/camera.png', 'camera', c.grey, 96],
  ['icons/camera-add.png', 'camera-plus', c.grey, 90],
  ['icons/trash.png', 'trash', c.grey, 66],
  ['icons/edit.png', 'pencil-simple-line', c.accentInk, 66],
  ['icons/backspace.png', 'backspace', c.dark, 84],
  ['icons/car.png', 'car-profile-fill', c.blue, 132, 'tint'],
  ['icons/email.png', 'envelope-simple-fill', c.green, 120, 'tint'],
  ['payment/xinzeng.png', 'plus-circle-fill', c.accentInk, 72],
  ['payment/meter.png', 'gauge-fill', c.blue, 132, 'tint'],
  ['payment/heating_unit.png', 'thermometer-hot-fill', c.pink, 132, 'tint'],
  ['payment/payment_selected.png', 'check-circle-fill', c.accentInk, 72],
  ['payment/payment_noselected.png', 'circle', '#C5CCD1', 72],

  // the notice composer: its menu and its toolbar
  ...Object.entries({
    insert: 'text-t', edit: 'pencil-simple', image: 'image', delete: 'trash',
    bold: 'text-b-bold', italic: 'text-italic-bold', fontsize: 'text-aa-bold', underline: 'text-underline-bold',
    strike: 'text-strikethrough-bold', alignleft: 'text-align-left-bold', aligncenter: 'text-align-center-bold',
    alignright: 'text-align-right-bold',
  }).map(([name, icon]) => [`richtext/${name}.png`, icon, c.dark, 66]),

  // messages: the ways in from their tab, the composer bar, and a voice message at rest
  ['message/xitong.png', 'bell-ringing-fill', c.orange, 132, 'tint'],
  ['message/dianzan.png', 'user-plus-fill', c.green, 132, 'tint'],
  ['message/haoyou.png', 'address-book-fill', c.blue, 132, 'tint'],
  ['message/wuye.png', 'headset-fill', c.purple, 132, 'tint'],
  ...Object.entries({ sound: 'waveform', keyboard: 'keyboard', emoji: 'smiley', image: 'image', microphone: 'microphone-fill' })
    .map(([name, icon]) => [`message/${name}.png`, icon, c.dark, 84]),

  // the forum
  ['friend/service_avatar.png', 'buildings-fill', c.green, 126, 'disc'],
  ['friend/official.png', 'seal-check-fill', c.yellow, 48],
  ['friend/comment.png', 'chat-circle-dots', c.grey, 60],
  ['friend/praise.png', 'thumbs-up', c.grey, 60],
  ['friend/praise_active.png', 'thumbs-up-fill', c.green, 60],
  ['friend/play.png', 'play-circle-fill', c.white, 168],
  ['icons/add_publish.png', 'pencil-simple-line-fill', '#00855E', 168, 'disc'],

  // signing in by a post
  ['activity/sign_image.png', 'image-fill', c.orange, 168, 'disc'],
  ['activity/sign_video.png', 'video-camera-fill', c.red, 168, 'disc'],

  // inviting friends, step by step
  ...['share-network-fill', 'identification-card-fill', 'coins-fill'].map((icon, at) => [`activity/invite_step${at + 1}.png`, icon, '#E4402B', 144, 'disc']),

  // ways to pay
  ['icons/wx.svg', 'chat-circle-dots-fill', '#22B956', 48, 'disc'],
  ['icons/alipay.svg', 'wallet-fill', '#2F7CF6', 48, 'disc'],
  ['payment/wechat.png', 'chat-circle-dots-fill', '#22B956', 96, 'disc'],
  ['payment/Alipay.png', 'wallet-fill', '#2F7CF6', 96, 'disc'],

  // home tab
  ['grid_icon/icon_dingwei.png', 'map-pin-fill', c.accentInk, nav],
  ['grid_icon/baoxiu.png', 'wrench-fill', c.orange, 132, 'tint'],
  ['grid_icon/jianxiu.png', 'house-line-fill', c.blue, 132, 'tint'],
  ['grid_icon/jiazheng.png', 'paint-brush-household-fill', c.purple, 132, 'tint'],
  ['grid_icon/wuyepingjia.png', 'star-fill', c.yellow, 132, 'tint'],
  ['grid_icon/jiaofei.png', 'receipt-fill', c.green, 132, 'tint'],
  ['grid_icon/lianxi.png', 'phone-call-fill', c.blue, 132, 'tint'],
  ['grid_icon/jianyi.png', 'chat-text-fill', c.orange, 132, 'tint'],

  // community pages
  ['grid_icon/wyMore.png', 'list', c.dark, nav],
  ['icons/thumb.svg', 'thumbs-up-fill', c.dark, 48],
  ['staff/icon/biaoyang.png', 'thumbs-up-fill', c.orange, 96, 'disc'],
  ['staff/icon/piping.png', 'thumbs-down-fill', c.blue, 96, 'disc'],

  // the staff's work: the grid, the notice bar, the rows of the mine tab
  ...Object.entries({
    icon_daka: ['map-pin-line-fill', c.green], icon_fapiao: ['receipt-fill', c.orange], icon_chuchai: ['airplane-tilt-fill', c.blue],
    icon_qingjia: ['calendar-x-fill', c.pink], icon_zhoubao: ['note-fill', c.teal], icon_yuebao: ['notebook-fill', c.purple],
    icon_jiagou: ['tree-structure-fill', c.blue], gg: ['megaphone-fill', c.orange], icon_approval: ['stamp-fill', c.red],
    icon_myapproval: ['check-square-fill', c.green], icon_report: ['chart-bar-fill', c.purple], car_pai: ['car-profile-fill', c.blue],
    baoxiu: ['wrench-fill', c.orange], icon_kefu: ['headset-fill', c.teal], icon_rank_dimension: ['clipboard-text-fill', c.green],
    icon_car_black_list: ['prohibit-fill', c.red], punk_card: ['clock-counter-clockwise-fill', c.yellow], piaoju: ['ticket-fill', c.pink],
    saoma: ['scan-fill', c.green],
  }).map(([name, [icon, colour]]) => [`staff/icon/${name}.png`, icon, colour, 168, 'tint']),
  ['staff/icon/eye.png', 'eye-fill', c.white, 72],
  ['staff/icon/eye_closed.png', 'eye-slash-fill', c.white, 72],
  ['staff/icon/icon_notice.png', 'speaker-high-fill', c.white, 72],
  ...Object.entries({
    icon_gongzi48: ['money-fill', c.green], icon_rongyu48: ['medal-fill', c.yellow], icon_learn_tv48: ['graduation-cap-fill', c.blue],
    icon_service48: ['headset-fill', c.teal], icon_setting48: ['gear-six-fill', c.purple],
  }).map(([name, [icon, colour]]) => [`staff/icon/${name}.png`, icon, colour, 120, 'tint']),
  ['business/icon/icon_home.png', 'house-fill', c.orange, 120, 'tint'],

  // mine tab
  ['my_page/life.png', 'shopping-bag-fill', c.orange, 120, 'tint'],
  ['my_page/point.png', 'coins-fill', c.yellow, 120, 'tint'],
  ['my_page/door_manager.png', 'door-open-fill', c.blue, 120, 'tint'],
  ['my_page/bill.png', 'receipt-fill', c.green, 120, 'tint'],
  ['my_page/shop.png', 'storefront-fill', c.orange, 120, 'tint'],
  ['my_page/ID.png', 'identification-card-fill', c.blue, 120, 'tint'],
  ['my_page/collection.png', 'star-fill', c.yellow, 120, 'tint'],
  ['my_page/eConnect.png', 'phone-call-fill', c.red, 120, 'tint'],
  ['my_page/foloow_us.png', 'heart-fill', c.pink, 120, 'tint'],
  ['my_page/about_us.png', 'info-fill', c.teal, 120, 'tint'],
  ['my_page/face.png', 'user-focus-fill', c.green, 120, 'tint'],
  ['my_page/my_work.png', 'briefcase-fill', c.purple, 120, 'tint'],

  // the merchant's pages: the centre and the wallet, the accounts that are paid to, the shop's operations
  ...Object.entries({
    wallet: ['wallet-fill', c.green], payback: ['hand-coins-fill', c.yellow], fees: ['receipt-fill', c.red], home: ['house-fill', c.blue],
    service: ['headset-fill', c.purple], voice: ['speaker-high-fill', c.orange], about: ['info-fill', c.teal], set: ['gear-six-fill', c.grey],
    withdraw: ['hand-withdraw-fill', c.green], records: ['clock-counter-clockwise-fill', c.blue], accounts: ['credit-card-fill', c.orange],
    history: ['chart-bar-fill', c.blue],
  }).map(([name, [icon, colour]]) => [`business/my/${name}.png`, icon, colour, 120, 'tint']),
  ['business/pay/zhifubao.png', 'wallet-fill', '#2F7CF6', 120, 'disc'],
  ['business/pay/weixin.png', 'chat-circle-dots-fill', '#22B956', 120, 'disc'],
  ['business/pay/bankCard.png', 'credit-card-fill', '#E07A1F', 120, 'disc'],
  ['business/pay/xinz.png', 'plus-bold', c.dark, 60],
  ['business/icon/icon_huodong.png', 'seal-percent-fill', c.red, 144, 'tint'],
  ['business/icon/icon_tuiguang.png', 'rocket-launch-fill', c.purple, 144, 'tint'],

  // fees: the records of the fee hub, the arrears list, the unit cards
  ['payment/icon_zhuzai4.png', 'house-fill', c.green, 120, 'tint'],
  ['payment/icon_shangpu4.png', 'storefront-fill', c.red, 120, 'tint'],
  ['payment/icon_cheku4.png', 'garage-fill', c.orange, 120, 'tint'],
  ['payment/shuifei3.png', 'drop-fill', c.blue, 120, 'tint'],
  ['payment/cheche2.png', 'car-profile-fill', c.purple, 120, 'tint'],
  ['payment/chucangjian2.png', 'package-fill', c.teal, 120, 'tint'],
  ['payment/icon_shangpu.png', 'storefront-fill', '#FF4D4D', 120, 'disc'],
  ['payment/icon_cheku.png', 'garage-fill', '#FF974D', 120, 'disc'],
  ['payment/icon_zhuzhai.png', 'house-fill', c.accent, 120, 'disc'],
  ['payment/icon_shuifei.png', 'drop-fill', '#4D88FF', 120, 'disc'],
  ['payment/icon_jiaoqing.png', 'seal-check-fill', c.green, 160, 'tint'],
  ['payment/zz.png', 'house-fill', c.green, 132, 'tint'],
  ['payment/sp.png', 'storefront-fill', c.red, 132, 'tint'],

  // record rows, by the record's type
  ...[
    ['storefront-fill', c.red], ['garage-fill', c.orange], ['house-fill', c.green], ['drop-fill', c.blue],
    ['package-fill', c.teal], ['thermometer-hot-fill', c.red], ['car-profile-fill', c.purple], ['shopping-bag-fill', c.orange],
    ['coins-fill', c.yellow], ['wallet-fill', c.green], ['ticket-fill', c.pink],
  ].map(([icon, colour], at) => [`payment/type/${at + 1}.png`, icon, colour, 120, 'tint']),

  // services at home
  ['icons/smile.png', 'smiley-fill', c.yellow, 120],
  ['smile.png', 'emoji:smiling-face-with-smiling-eyes', '', 192],
  ['call_icon.png', 'phone-call-fill', c.accentInk, 72],
  ['icons/customer_service.png', 'headset', c.dark, 72],

  // the seeded estate's shop categories
  ...Object.entries({
    fruit: ['red-apple', c.red], food: ['steaming-bowl', c.orange], bakery: ['croissant', c.yellow], coffee: ['hot-beverage', '#8D6B54'],
    grocery: ['shopping-cart', c.blue], flowers: ['tulip', c.pink], laundry: ['t-shirt', c.teal], pets: ['dog-face', c.purple],
    pharmacy: ['pill', c.green],
  }).map(([name, [icon, colour]]) => [`seed/category/${name}.png`, `emoji:${icon}`, colour, 192, 'tint']),

  // chat faces
  ...Object.entries({
    beishang: 'disappointed-face', bizui: 'zipper-mouth-face', daku: 'loudly-crying-face', daxiao: 'grinning-squinting-face',
    emo: 'smiling-face-with-horns', fanu: 'pouting-face', feiwen: 'face-blowing-a-kiss', gaoguai: 'zany-face',
    haixiu: 'flushed-face', jingkong: 'face-screaming-in-fear', jiong: 'grimacing-face', keai: 'smiling-face-with-hearts',
    kuqi: 'crying-face', liuhan: 'downcast-face-with-sweat', liukoushui: 'drooling-face', nuli: 'flexed-biceps',
    se: 'smiling-face-with-heart-eyes', shuaiqi: 'smiling-face-with-sunglasses', shuijiao: 'sleeping-face', tancai: 'money-mouth-face',
    tanqi: 'face-exhaling', tiaopi: 'winking-face-with-tongue', touxiao: 'face-with-hand-over-mouth', weixiao: 'slightly-smiling-face',
    weinan: 'confused-face', xiaoku: 'face-with-tears-of-joy', zaijian: 'waving-hand', ok: 'ok-hand', dianzan: 'thumbs-up',
    liu: 'call-me-hand', ruo: 'thumbs-down', shenshou: 'palm-up-hand', yeah: 'victory-hand', zhangshou: 'hand-with-fingers-splayed',
    zhiyin: 'backhand-index-pointing-right',
  }).map(([name, face]) => [`emoji/bg-${name}.png`, `emoji:${face}`, '', 96]),

  ['default/avatar.jpeg', 'user-fill', '#FFFFFF', 200, 'person'],
]

// path, drawing, width, height
const pictures = [
  ['life/halfstar.png', halfStar, 48, 48],
  ['voice.png', (w, h) => waves('wifi-high', w, h), 72, 72],
  ['voice.gif', (w, h) => ['wifi-none', 'wifi-low', 'wifi-medium', 'wifi-high', 'wifi-high'].map((name) => waves(name, w, h)), 72, 72],
  ['kefuBg.png', serviceDesk, 780, 300],
  ['staff/icon/approval_agree.png', stamp('已同意', c.accentInk), 240, 240],
  ['staff/icon/approval_no.png', stamp('已驳回', '#D0342C'), 240, 240],
  ['logo.png', logo, 192, 192],
  ['icons/no_data_icon.png', noData, 480, 480],
  ['icons/no_network_icon.png', noNetwork, 480, 480],
  ['login_bg.png', loginHead, 780, 440],
  ...slides.map((slide, at) => [`lead/pic${at + 1}.png`, slide, 640, 600]),
  ['home_pass_check_bg.png', passBanner, 702, 180],
  ['discount.png', coupon('#00855E'), 702, 240],
  ['discountLose.png', coupon('#6B757E'), 702, 240],

  ['check_status1.png', passReview, 400, 400],
  ['qrcode.png', passGate, 750, 240],

  // heads of the mine tab and the pay pages
  ['activity/five_bg.png', estateHead, 780, 420],
  ['payment/house_bg.png', header('#009E72', 'house-fill'), 780, 420],
  ['payment/sp_bg.png', header('#DE524D', 'storefront-fill'), 780, 420],
  ['payment/purchased_park_payment_bg.png', header('#DB6B1C', 'garage-fill'), 780, 420],
  ['payment/car_bg.png', header('#2F6FDB', 'car-profile-fill'), 780, 420],
  ['payment/car_rent_bg.png', header('#7A5AD9', 'letter-circle-p-fill'), 780, 420],
  ['payment/storage_room_payment_bg.png', header('#0E8C9F', 'package-fill'), 780, 420],
  ['payment/water_bg.png', header('#3D7EF0', 'drop-fill'), 780, 420],
  ['payment/smart_waber_bg.png', header('#4A72E0', 'gauge-fill'), 780, 420],

  // heads of the merchant's money
  ['business/icon/icon_bg2.png', header('#00855E', 'chart-line-up-fill'), 780, 420],
  ['business/pay/my_money_bg.png', header('#00855E', 'hand-coins-fill'), 780, 420],

  // tiles of the fee hub and the choice of water fee
  ['payment/zzwyfx.png', captionTile('#00855E', 'house-fill'), 220, 220],
  ['payment/scoreWyf.png', captionTile('#D2413C', 'storefront-fill'), 220, 220],
  ['payment/carKuwyfei.png', captionTile('#BC5810', 'garage-fill'), 220, 220],
  ['payment/waterF.png', captionTile('#2F6BDE', 'drop-fill'), 220, 220],
  ['payment/portZl.png', captionTile('#7157D9', 'car-profile-fill'), 220, 220],
  ['payment/cwzlx.png', captionTile('#7157D9', 'letter-circle-p-fill'), 220, 220],
  ['payment/chucj.png', captionTile('#0C7D8E', 'package-fill'), 220, 220],
  ['payment/heating.png', captionTile('#C8446A', 'thermometer-hot-fill'), 220, 220],
  ['payment/payment_water.png', textTile('#3D7EF0', 'drop-fill'), 702, 240],
  ['payment/payment_smart_water.png', textTile('#0FAF7E', 'gauge-fill'), 702, 240],
  ['payment/smart_meter.png', smartMeter, 702, 320],

  // floating entries that sway a little
  ['activity/friends_ceng.gif', sway('emoji:wrapped-gift', '#CDF3E5'), 144, 144],
  ['activity/redbag_ceng.gif', sway('emoji:red-envelope', '#FFE7B8'), 144, 144],

  ...accountPictures,
  ...festivalPictures,
  ...fieldPictures,
  ...seedPictures,
]

// An icon is square, so its one size serves as width and height. A row of four entries leaves the
// ground undefined, and iconBody() then draws the bare glyph: 'life/cha.png' becomes a grey cross
// on a picture of 60 by 60 with nothing behind it.
for (const [file, name, colour, size, ground] of icons) save(file, size, size, iconBody(name, colour, size, ground))
// The second entry of a row has to be a function of width and height. Some rows name one directly,
// like halfStar; others call a maker that returns one, like stamp(…) or sway(…). What it returns
// goes to save() as it is: one drawing as a string, or for the .gif rows a list of drawings, one
// for each frame.
for (const [file, draw, w, h] of pictures) save(file, w, h, draw(w, h))
// Counts rows rather than drawings, so an animated picture adds one, however many frames it has.
console.log(`${icons.length + pictures.length} pictures drawn`)

/**
 * Makes the two rows that each tab needs, resting and selected. With the folder 'footer_icon', the
 * pair home: 'house' gives 'footer_icon/home_nor.png' with the glyph 'house' in grey, and
 * 'footer_icon/home_sel.png' with 'house-fill' in the accent colour. The caller therefore passes
 * the plain name of a glyph that also exists with '-fill' at its end; a name that already carries
 * a weight would give a wrong second name.
 */
function tabs(folder, glyphs) {
  // flatMap takes away one level of nesting, so that five tabs come out as ten rows and not as
  // five pairs. The caller spreads them into the table, where they look like rows written by hand.
  return Object.entries(glyphs).flatMap(([name, icon]) => [
    [`${folder}/${name}_nor.png`, icon, c.grey, tab],
    [`${folder}/${name}_sel.png`, `${icon}-fill`, c.accentInk, tab],
  ])
}

/**
 * The star between 'life/allstar.png' and 'life/nostar.png'. It repeats their yellow, their grey
 * and their size of 48, so that the three match in a row of stars; a change to one of those rows
 * has to be made here too.
 */
function halfStar(w, h) {
  // The whole star is drawn in grey first, then the same star in yellow over it, cut off at the
  // middle by the clip path. At a width of 48 the yellow shows from 0 to 24. Both glyphs need the
  // same centre and size, or the two halves would not meet. The other order would hide the yellow,
  // as later shapes in an SVG cover earlier ones.
  return glyph('star-fill', '#D9DFE3', w / 2, h / 2, w) + `<clipPath id="half"><rect width="${w / 2}" height="${h}"/></clipPath><g clip-path="url(#half)">${glyph('star-fill', c.yellow, w / 2, h / 2, w)}</g>`
}

/**
 * Draws the ground first and the glyph over it, each measured as a share of the size, so that an
 * icon keeps its proportions at any size. What the row's colour paints depends on the ground: the
 * glyph and, paler, the square behind it for a tint, the disc alone for a disc, and only the glyph
 * in the other cases.
 */
function iconBody(name, colour, size, ground) {
  const middle = size / 2
  // At a size of 132 the corners have a radius of 39.6 and the glyph measures 76.56. The pale
  // square is worked out from the row's colour, so an emoji on a tint still has to name one, as
  // the shop categories do; the chat faces, which have no ground, can pass an empty string.
  if (ground === 'tint') return rect(0, 0, size, size, shade(colour, 0.87), size * 0.3) + glyph(name, colour, middle, middle, size * 0.58)
  // The disc touches all four edges: at 168 its radius is 84, and the glyph on it measures 100.8.
  // The glyph is white whatever the row says, so the row's colour has to be strong enough for
  // white to show on it.
  if (ground === 'disc') return circle(middle, middle, middle, colour) + glyph(name, c.white, middle, middle, size * 0.6)
  // The square has a fixed colour and no rounded corners; the picture is a JPEG, which cannot be
  // transparent, so the ground has to cover all of it. The glyph sits below the middle and is
  // larger than on the other grounds: at 200 it measures 172 around a centre at 112, so it reaches
  // from 26 to 198 and stands almost on the lower edge.
  if (ground === 'person') return rect(0, 0, size, size, '#BDE9DB') + glyph(name, colour, middle, size * 0.56, size * 0.86)
  // Reached by each row without a ground, and also by one whose ground is misspelt, since nothing
  // checks the word. The glyph gets the full size here, not the smaller share it has on a ground.
  return glyph(name, colour, middle, middle, size)
}

/** The sound of a voice message, which comes from the right. */
function waves(name, w, h) {
  // The turn of -90 lays the wifi sign, whose arcs open upwards, on its side. At 72 the glyph
  // measures 64.8, which leaves 3.6 on each side. The weight is added here, so callers pass names
  // like 'wifi-low' without one. 'voice.gif' goes from 'wifi-none' up to 'wifi-high' and names the
  // last one twice, so that the full sign stays for two frames; 'voice.png' is that same full sign
  // at rest.
  return glyph(`${name}-bold`, c.dark, w / 2, h / 2, w * 0.9, { turn: -90 })
}

/** What a head's decision leaves on an application. */
function stamp(words, colour) {
  // The stroke lies half inside and half outside the radius. The outer ring, 110 with a width of
  // 8, covers 106 to 114 and so stays 6 short of the edge of a picture of 240. The inner one, 94
  // with a width of 3, covers 92.5 to 95.5, which leaves a gap of 10.5 between them.
  const ring = (r, width) => `<circle cx="120" cy="120" r="${r}" fill="none" stroke="${colour}" stroke-width="${width}"/>`
  // The returned function ignores the size it is called with. All numbers belong to a square of
  // 240 with its centre at 120, so a row with another size would need new ones. The start of the
  // words is fixed as well: three characters of 44 are 132 wide and run from 54 to 186, evenly
  // around 120, while a longer word would sit off centre. The opacity is set on the group, so the
  // rings and the words fade as one drawing.
  return () => `<g transform="rotate(-18 120 120)" opacity="0.8">${ring(110, 8)}${ring(94, 3)}${text(words, 54, 136, 44, colour)}</g>`
}

/** The head of the merchants' service desk; words stand at its left. */
function serviceDesk(w, h) {
  // Centres are shares of the width and height, but radii and glyph sizes are fixed for 780 by
  // 300. There the big circle lies around 624, 168 and the leftmost small one ends near 458, which
  // keeps the left free for the words. Order matters: the figure and the two signs come last, to
  // lie over the circles. The replacement works on the figure's own SVG text only and gives two of
  // its fills one dark colour. It looks for those exact codes, so a figure with other fills would
  // come out unchanged.
  return fade(w, h, '#C9F5E4', '#EAFBF4') + circle(w * 0.8, h * 0.56, 118, c.white, 0.7) + circle(w * 0.62, h * 0.2, 26, c.white, 0.7) + circle(w * 0.95, h * 0.16, 18, c.white, 0.7) +
    glyph('emoji:woman-office-worker-medium-light', '', w * 0.8, h * 0.56, 190).replace(/#fff9ba|#a56953/g, '#3D3130') + glyph('headset-fill', c.green, w * 0.64, h * 0.74, 60) + glyph('chat-circle-dots-fill', c.green, w * 0.93, h * 0.34, 52)
}

/**
 * Returns a function of the size that yields a list of eight frames instead of one drawing, so its
 * rows have paths ending in .gif. The ground is a finished pale colour and is used as given,
 * unlike the tint in iconBody(), which is worked out from a stronger one.
 */
function sway(name, ground) {
  // The angles go out to 8, back through 0 to -8 and home again, with steps of 5 near the middle
  // and 3 near the ends, so that the swing slows before it turns. The list stops at -5 because the
  // next round begins with 0; a 0 at the end would make the picture halt there. Only the glyph
  // turns, but each frame repeats the discs, as it is a whole picture. At 144 the white disc has a
  // radius of 71 and the coloured one 66, which leaves a white rim of 5.
  return (w, h) => [0, 5, 8, 5, 0, -5, -8, -5].map((turn) =>
    circle(w / 2, h / 2, w / 2 - 1, c.white) + circle(w / 2, h / 2, w / 2 - 6, ground) + glyph(name, '', w / 2, h / 2, w * 0.62, { turn }))
}
