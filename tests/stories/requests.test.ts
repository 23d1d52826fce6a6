import { Params } from '../../backend/params'
import { test } from './phones'

test('a pass goes from its application to the gate, which reads it from the phone', async ({ phone, backend }) => {
  const [resident, gatekeeper] = await Promise.all([phone('resident'), phone('gatekeeper')])
  await resident.tap(/^电子出入证/)
  await resident.addPicture('public/static/logo.png')
  await resident.tap('提交审核')
  await resident.sees('审核中')
  backend.switches.get('pass')!(new Params({}))
  await resident.tap('刷新一下')
  await resident.page.locator('.qr').waitFor()

  await gatekeeper.lookAt(resident)
  await gatekeeper.tap('进出扫码')
  await gatekeeper.tap('扫码进小区')
  await gatekeeper.sees('采购通行证')
  await gatekeeper.tap('确认提交')
  await gatekeeper.sees('提交成功')
})

test('a complaint reaches the service desk, and its answer the resident', async ({ phone }) => {
  const [resident, desk] = await Promise.all([phone('resident'), phone('serviceDesk')])
  await desk.tap('客服中心')

  await resident.tap('投诉建议')
  await resident.write('投诉详情', '北门的路灯坏了三盏，晚上看不清路。')
  await resident.tap('提交')
  await desk.card('北门的路灯').open()

  // The form has closed by itself.
  await resident.sees('便民电话')
  await resident.tap('投诉建议')
  await resident.tap('我的投诉')
  await resident.card('北门的路灯').sees('待处理')
  await desk.write('处理结果', '路灯已换新')
  await desk.tap('确定')
  await resident.card('北门的路灯').sees(/路灯已换新/)
})
