/*
 * Plays whole orders through the built app, with a phone for each person of a story and one
 * backend behind them. What one phone taps is awaited as text on another, so the steps stand in
 * the order in which the state of an order moves on. Cards are locators that are looked up again
 * at each step, which is why one constant can follow an order from list to list.
 */
import { test, type Phone } from './phones'

/** What the shop can have paid out; the page stays open. */
async function readWallet(merchant: Phone) {
  await merchant.tap('商家中心')
  await merchant.tap('我的钱包')
  // Matches a text made of nothing but digits, a dot and two decimals, such as 1250.00. Playwright
  // waits for it and fails if two such texts are on the page.
  return Number(await merchant.page.getByText(/^\d+\.\d\d$/).textContent())
}

test("an order goes from the resident's cart over the shop and the courier to its evaluation and the shop's income", async ({ phone }) => {
  const [resident, merchant, courier] = await Promise.all([phone('resident'), phone('merchant'), phone('courier')])
  // Read before anything is sold, since the end of the story checks a difference and not a fixed
  // sum.
  const before = await readWallet(merchant)
  await merchant.back()
  await merchant.tap('订单管理')
  await merchant.tap('全部')
  await courier.tap('任务')
  await courier.tap('生活订单')

  await resident.tap('生活')
  await resident.tap(/^陈记鲜果 月售/)
  await resident.tap('添加走亲访友水果礼盒')
  await resident.tap('去结算')
  await resident.tap(/立即支付$/)
  await resident.tap('确定')
  await resident.tap('确认支付')
  await resident.sees('等待商家接单中')

  const sold = merchant.card('走亲访友水果礼盒')
  await sold.tap('接单')
  await resident.sees('等待配送员接单中')

  const delivery = courier.card('走亲访友水果礼盒')
  await delivery.tap('抢单')
  await resident.sees('您的订单正在配送中')
  await sold.sees('配送中')

  await courier.tap('我的任务')
  await delivery.tap('确认送达')
  await sold.sees('已送达')
  await resident.tap('去评价')
  await resident.write('评价', '包得很漂亮')
  await resident.tap('发布')
  // Going back has to wait for the form to close, or the evaluation could be left before it is
  // sent.
  await resident.hasSent('发布')
  await resident.back()
  await resident.back()
  await resident.tap(/^陈记鲜果 月售/)
  await resident.tap(/^评价/)
  await resident.sees('包得很漂亮')

  // The goods and their box; what the delivery costs isn't the shop's.
  await readWallet(merchant)
  await merchant.sees((before + 129).toFixed(2))
})

test('a visit of a housekeeper goes from its booking over the service fee to its evaluation', async ({ phone }) => {
  const [resident, cleaner] = await Promise.all([phone('resident'), phone('cleaner')])
  await cleaner.tap('任务')

  await resident.tap('家政')
  await resident.tap('日常保洁')
  await resident.tap('立即预约')
  await resident.write('备注', '有两只猫')
  await resident.page.keyboard.press('Tab')
  await resident.tap(/立即支付$/)
  await resident.tap('确认')
  await resident.tap('确认支付')
  await resident.sees('等待家政人员接单中')

  // The remark that the resident typed is the mark by which this visit is found among the tasks.
  const task = cleaner.card('有两只猫')
  await task.tap('抢单')
  await resident.sees('等待家政人员上门中')
  await cleaner.tap('我的任务')
  await task.tap('输入服务费')
  await cleaner.write(/日常保洁/, '36')
  await cleaner.tap('确定')
  await task.sees('服务费：￥36.00（待支付）')

  // The amount is agreed to on the order's card.
  await resident.sees('家政人员服务中')
  // Waiting for the address after each step back keeps the next one from starting while the page
  // is still changing.
  for (const below of [/house_details/, /house_task/, /index\/index/]) {
    await resident.back()
    await resident.page.waitForURL(below)
  }
  await resident.tap('我的')
  await resident.tap('我的订单')
  await resident.tap('家政服务')
  const order = resident.card(/2小时起.*数量：1/)
  await order.tap('确认金额')
  // The card and the dialog both have a button of this name, so the search is narrowed to the
  // dialog.
  await resident.page.getByRole('dialog').getByRole('button', { name: '确认金额' }).click()
  await resident.tap('确认')
  await resident.tap('确认支付')
  await task.sees('服务费：￥36.00（已支付）')
  await order.tap('查看订单')
  await task.tap('确认完成')
  await resident.tap('去评价')
  await resident.tap('发布')
  await resident.hasSent('发布')
  await resident.hasSent('去评价')
})

test('a repair at home goes from its reservation over the price and the payment to its evaluation', async ({ phone }) => {
  const [resident, repairer] = await Promise.all([phone('resident'), phone('repairer')])
  await repairer.tap('任务')
  await repairer.tap('入户检修')

  await resident.tap('入户检修')
  await resident.tap('更换门锁')
  await resident.tap('立即预约')
  await resident.write('描述详情', '锁芯转不动')
  await resident.tap('提交预约')
  await resident.sees('等待维修人员接单中')

  const task = repairer.card('锁芯转不动')
  await task.tap('抢单')
  await resident.sees('维修人员已接单')

  await repairer.tap('我的任务')
  // Opens the details by a tap on the card itself; the steps after it look at the whole screen
  // again.
  await task.open()
  await repairer.tap('输入金额')
  await repairer.write('输入金额', '180')
  await repairer.tap('确认')
  await resident.sees('￥180.00')
  await resident.tap('立即支付')
  await resident.tap('确认')
  await resident.tap('确认支付')

  await repairer.write('维修说明', '锁芯已更换')
  await repairer.tap('确认完成')
  await resident.tap('去评价')
  await resident.tap('发布')
  await repairer.sees('已评论')
})
