/*
 * Tests useFormSend and useLeave on tiny pages made for the purpose, without the real app's pages.
 * The form's request is a mock whose answers the test gives by hand, which lets it tap while a
 * request is pending, after a refusal and after a success.
 */
import { expect, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { RequestFailed, type Reply } from '../src/common'
import { useFormSend } from '../src/composables/useFormSend'
import { useLeave } from '../src/composables/useLeave'
import { back, openPage, stack, type Route } from '../src/platform/pages'
import { launchWith } from './launch'
import { pause } from './person'

const top = () => stack.at(-1)!.path

test('a form is sent once, tried again after a refusal, and leaves after its success', async () => {
  const answers: ((accepted: boolean) => void)[] = []
  // Each call leaves a promise open and queues the function that settles it, so answers.shift()
  // decides the fate of the oldest request.
  const request = vi.fn(
    () =>
      new Promise<Reply<null>>((resolve, reject) =>
        answers.push((accepted) => (accepted ? resolve({ status: 200, message: '已收到', data: null }) : reject(new RequestFailed()))),
      ),
  )
  const screen = await launchWith({
    list: () => () => h('p', '列表'),
    other: () => () => h('p', '别的页面'),
    complaint: () => {
      const text = ref('')
      const save = useFormSend({ checks: () => [[!text.value, '请输入内容']], request, done: ({ message }) => message, stay: 50 })
      return () =>
        h('div', [
          h('input', { 'aria-label': '内容', onInput: (event: Event) => (text.value = (event.target as HTMLInputElement).value) }),
          h('button', { onClick: save }, '提交'),
        ])
    },
  })
  openPage('/complaint' as Route)
  const button = screen.getByRole('button', { name: '提交' })
  await button.click()
  await expect.element(screen.getByText('请输入内容')).toBeVisible()
  expect(request).not.toHaveBeenCalled()

  await screen.getByLabelText('内容').fill('路灯不亮')
  await button.click()
  await button.click()
  expect(request).toHaveBeenCalledTimes(1)
  answers.shift()!(false)
  // The refusal takes a moment to free the button, so the tap is repeated until a second request
  // goes out. Further taps while that one is pending must not add a third.
  await vi.waitFor(async () => {
    ;(button.element() as HTMLElement).click()
    expect(request).toHaveBeenCalledTimes(2)
  })
  answers.shift()!(true)
  await expect.element(screen.getByText('已收到')).toBeVisible()
  ;(button.element() as HTMLElement).click()
  expect(request).toHaveBeenCalledTimes(2)

  // What opened above the form meanwhile stays; the form goes when it would be seen again.
  openPage('/other' as Route)
  // Longer than the 50 ms of `stay`, so the form's time to leave has come while another page
  // covers it.
  await pause(80)
  expect(top()).toBe('other')
  back()
  await vi.waitFor(() => expect(top()).toBe('list'))
})

test('a page that ends by opening another one does so once', async () => {
  const screen = await launchWith({
    order: () => {
      const leaveAfter = useLeave()
      return () => h('button', { onClick: () => leaveAfter(0, () => openPage('/result' as Route)) }, '提交')
    },
    result: () => () => h('p', '结果'),
  })
  await screen.getByRole('button', { name: '提交' }).click()
  await expect.element(screen.getByText('结果')).toBeVisible()
  back()
  await expect.element(screen.getByRole('button', { name: '提交' })).toBeVisible()
  // Gives a second opening the chance to happen; the page must stay where it is.
  await pause(50)
  expect(top()).toBe('order')
})
