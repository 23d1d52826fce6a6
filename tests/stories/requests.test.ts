/*
 * Plays requests that one person makes and another one answers, on phones that share a backend.
 * The tests reach into that backend where no phone of the story acts: to grant the pass and to
 * clear older approvals.
 */
import { Params } from '../../backend/params'
import { test, type Phone } from './phones'

test('a pass goes from its application to the gate, which reads it from the phone', async ({ phone, backend }) => {
  const [resident, gatekeeper] = await Promise.all([phone('resident'), phone('gatekeeper')])
  await resident.tap(/^电子出入证/)
  await resident.addPicture('public/static/logo.png')
  await resident.tap('提交审核')
  await resident.sees('审核中')
  backend.switches.get('pass')!(new Params({}))
  await resident.tap('刷新一下')
  await resident.page.locator('.qr').waitFor()

  // The code has to be on the resident's screen by now, as a still picture of it becomes the
  // camera's image. This also has to come before the scan asks for the camera.
  await gatekeeper.lookAt(resident)
  await gatekeeper.tap('进出扫码')
  await gatekeeper.tap('扫码进小区')
  await gatekeeper.sees('采购通行证')
  await gatekeeper.tap('确认提交')
  await gatekeeper.sees('提交成功')
})

/** Moves the time in a row of a form by so many years. */
async function postpone({ page }: Phone, row: string, years: number) {
  const time = page.getByRole('group', { name: row }).getByRole('button').first()
  // parseInt stops at the first character that isn't a digit, so a text opening with 2030 gives
  // 2030, and two years on the button 2032 is tapped.
  const year = parseInt((await time.textContent())!)
  await time.click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: String(year + years) })
    .click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
}

test('a leave is asked for, decided by the head, and the answer is there at once', async ({ phone, backend }) => {
  // Empties the list in place, so the 1 on the head's button counts this leave alone.
  backend.approvals.approvals.splice(0)
  const [cleaner, head] = await Promise.all([phone('cleaner'), phone('housekeepingHead')])
  await cleaner.tap('申请请假')
  await cleaner.tap(/^请假类型/)
  await cleaner.tap('事假')
  await cleaner.tap('确定')
  await postpone(cleaner, '开始时间', 1)
  // One year on for the start and two for the end keep them in order.
  await postpone(cleaner, '结束时间', 2)
  await cleaner.write('请假原因', '家里有事')
  await cleaner.tap('提交申请')
  await cleaner.tap('消息')

  await head.tap('处理审批 1')
  await head.tap('何桂花的请假单')
  await head.tap('同意')
  await head.tap('确定')
  // The notice has its mark before anybody looks.
  await cleaner.tap('系统消息 有新消息')
  await cleaner.tap(/^您的请假申请已通过/)
  await cleaner.sees('审批通过')
  await head.sees('审批通过')
})

test('a complaint reaches the service desk, and its answer the resident', async ({ phone }) => {
  const [resident, desk] = await Promise.all([phone('resident'), phone('serviceDesk')])
  await desk.tap('客服中心')

  await resident.tap('投诉建议')
  await resident.write('投诉详情', '北门的路灯坏了三盏，晚上看不清路。')
  await resident.tap('提交')
  await desk.card('北门的路灯').open()

  await resident.hasSent('提交')
  await resident.tap('投诉建议')
  await resident.tap('我的投诉')
  await resident.card('北门的路灯').sees('待处理')
  await desk.write('处理结果', '路灯已换新')
  await desk.tap('确定')
  await resident.card('北门的路灯').sees(/路灯已换新/)
})
