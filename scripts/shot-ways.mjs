/**
 * Whose page it is (`as`), and with what it opens: a record that the stand-in back end has at first. A page that is
 * handed its record by the one below names that one, and what to `tap` there, as Playwright's selectors. `tabs` has the
 * taps that lead to the further tabs of a home.
 */
const tab = (number) => `footer nav button:nth-child(${number})`
/**
 * Lists of one tap each, for the second to the fifth button of the footer. nth-child counts from
 * 1, and the list starts at 2 because shoot() takes the page as it opens before it plays any of
 * these. It then names each picture by index + 2, so the number in the file name is that of the
 * button as long as the list has no gaps: entry 0 taps button 2 and, at the default width, gives
 * index_index_2-390.png. The merchant's home takes the first three, buttons 2 to 4.
 */
const tabs = [2, 3, 4, 5].map((number) => [tab(number)])
/**
 * Keys have to equal the page's path exactly, since wayTo() looks them up as they are; a page
 * without an entry opens bare, as the role its folder suggests. as, below, tap and tabs are taken
 * out, and what is left becomes the query: { id: 5, title } opens carousel_details?id=5&title=…,
 * and fabuGg's `tab: 0` is such a parameter, not a tap. With `below`, that address is opened
 * instead and any other values are dropped, so its query belongs in the text itself. Taps run in
 * order, and each list in `tabs` goes on from where the one before ended, without a reload.
 */
export const ways = {
  'pages/index/index': { tabs },
  'pages/staff_page/index': { tabs: [[tab(2), 'text=公共报修'], [tab(2), 'text=入户检修'], [tab(3)], [tab(4)]] },
  'pages/business_page/index': { tabs: tabs.slice(0, 3) },

  'pages/login/lead': { as: 'nobody' },
  'pages/login/login': { as: 'nobody' },
  'pages/login/register': { as: 'nobody' },
  'pages/login/sms_login': { as: 'nobody' },
  'pages/login/forget_password': { as: 'nobody' },
  'pages/login/bind_house': { as: 'newcomer' },

  'pages/home/advisory_list_details': { id: 1 },
  'pages/home/carRentalPay': { below: 'pages/home/carRental', tap: ['text=立即续费'] },
  'pages/home/carousel_details': { id: 5, title: '消防安全进小区' },
  'pages/home/home_inspection_details': { id: 100 },
  'pages/home/house_details': { id: 601 },
  'pages/home/inspection_reservation': { id: 100, title: '水龙头维修' },
  'pages/home/integral_buy_now': { sgid: 4 },
  'pages/home/integral_details': { sgid: 4 },
  'pages/home/notice_details': { id: 1 },
  'pages/home/order_now': { below: 'pages/home/house_details?id=601', tap: ['text=立即预约'] },
  'pages/home/pass_prove': { params: JSON.stringify({ id: 1, time: 1790000000, status: 1, remark: '' }) },
  'pages/home/pay_car_list_details': { id: 1, num: '京A82K36' },
  'pages/home/pay_history': { type: 3 },
  'pages/home/payment_list': { type: 3 },
  'pages/home/purchased_park_payment': { hid: 1, zone: 'B1-086', shop_name: '京A·82K36' },
  'pages/home/serviceCommentDetail/serviceCommentDetail': { below: 'pages/home/serviceCommentList/serviceCommentList', tap: ['text=宋佳'] },
  'pages/home/storeroom_payment': { hid: 2, zone: 'C-032' },
  'pages/home/vote_details': { vid: 1 },

  'pages/charge/heating_charge_pay': { below: 'pages/charge/heating_charge', tap: ['text=立即缴费'] },
  'pages/charge/house_charge2_pay': { below: 'pages/charge/house_charge2', tap: ['text=立即续费'] },
  'pages/charge/smart_water_charge': { below: 'pages/home/smart_water_list', tap: ['text=充值'] },
  'pages/charge/store_charge2_pay': { below: 'pages/charge/store_charge2', tap: ['text=立即续费'] },

  'pages/life/classify/food': { scid: 2, title: '美食餐饮' },
  'pages/life/goodsSearch/goodsSearch': { sid: 1 },
  'pages/life/lifePay/lifePay': { soid: 9001, payMony: '32.80', addr: '海棠湾3栋2单元1201室', sid: 1 },
  'pages/life/order_info': { id: 1 },
  'pages/life/submitOrder/submitOrder': { below: 'pages/life/order_info?id=1', tap: ['[aria-label^=添加赣南脐橙]', 'text=去结算'] },

  'pages/mypage/about_us': { type: 'about' },
  'pages/mypage/comment': { sid: 7, soid: 9003 },
  'pages/mypage/exchange_order_details': { id: 2 },
  'pages/mypage/homeComment/homeComment': { oid: 8002 },
  'pages/mypage/integralComment/integralComment': { oid: 2 },
  'pages/mypage/life_order_details': { id: 9011 },
  'pages/mypage/my_page': { uid: 911 },
  'pages/mypage/order_details': { id: 8004 },
  'pages/mypage/protocol': { type: 1 },
  'pages/mypage/rhComment/rhComment': { sid: 6003, title: '水路维修' },
  'pages/mypage/rhService_order_fetail/rhService_order_fetail': { id: 6005 },
  'pages/mypage/serviceComment/serviceComment': { oid: 4002 },

  'pages/message/chatdetails': { to_uid: 102, nickname: '周建国', face: '/static/seed/avatar/2.jpg' },

  'pages/friend/details': { id: 1, type: 'bbs' },
  'pages/friend/publish': { type: 0 },
  'pages/friend/reply_details': { below: 'pages/friend/details?id=1&type=bbs', tap: ['text=阿姨随时来'] },
  'pages/friend/report': { type: 1, type_id: 1 },

  'pages/staff_page/home/adviceback_list': { as: 'serviceDesk' },
  'pages/staff_page/home/approval_details': { below: 'pages/staff_page/home/dealwith_approval', tap: ['article button'] },
  'pages/staff_page/home/car_black_list': { as: 'gatekeeper' },
  'pages/staff_page/home/card_record': { uid: 102 },
  'pages/staff_page/home/employee_report_details': { below: 'pages/staff_page/home/employee_report', tap: ['text=的周报'] },
  'pages/staff_page/home/fabuGg/fabuGg': { as: 'clerk', tab: 0 },
  'pages/staff_page/home/ggManage/ggManage': { as: 'clerk' },
  'pages/staff_page/home/my_approval_details': { below: 'pages/staff_page/home/my_approval', tap: ['article button'] },
  'pages/staff_page/home/property_list': { as: 'clerk' },
  'pages/staff_page/home/rankDimension/rank_dimension_list': { as: 'courierHead' },
  'pages/staff_page/home/rankDimension/rank_dimension_log': { as: 'gatekeeper', num: 'SB1001' },
  'pages/staff_page/home/receipt_check': { as: 'courierHead' },
  'pages/staff_page/home/saoma/saoma': { as: 'gatekeeper' },
  'pages/staff_page/home/saomaResult/saomaResult': { as: 'gatekeeper', smId: 1, type: 1 },
  'pages/staff_page/home/smNopass/smNopass': { as: 'gatekeeper', content: '该通行证不存在' },
  'pages/staff_page/home/user_info': {
    below: 'pages/staff_page/home/find_contact',
    tap: [...'京A82K36'].map((key) => `text="${key}"`).concat('text=确定'),
  },
  'pages/staff_page/home/waterPaoT/waterPaoT': { as: 'waterman' },
  'pages/staff_page/my/my_log': { type: 1 },
  'pages/staff_page/my/my_log_details': { below: 'pages/staff_page/my/my_log?type=1', tap: ['text=3栋'] },
  'pages/staff_page/my/study_details': { id: 1 },
  'pages/staff_page/task/task_details': { below: 'pages/staff_page/index', tap: [tab(2), 'text=入户检修', 'text=我的任务', 'text=查看详情'] },

  'pages/business_page/bind_review': { as: 'newcomer' },
  'pages/business_page/management/goods_management': { sgid: 1001 },
  'pages/business_page/operation/activity_details': { below: 'pages/business_page/operation/activity', tap: ['text=活动编辑'] },
}
