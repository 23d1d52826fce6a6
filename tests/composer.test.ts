import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, ref, useTemplateRef } from 'vue'
import ComposerBar from '../src/components/text/ComposerBar.vue'
import { useEndList } from '../src/components/chat/useEndList'
import { useLongPress } from '../src/composables/useLongPress'
import { overlays } from '../src/platform/overlays'
import { topPage } from '../src/platform/pages'
import { launchWith } from './launch'

/** Two frames later everything has its new size and place. */
const settle = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))

/** A small chat: a list above the composer bar. */
async function openChat() {
  const rows = ref(Array.from({ length: 30 }, (_, at) => at))
  const text = ref('')
  const sent: string[] = []
  let toEnd!: () => Promise<void>
  const screen = await launchWith({
    chat: () => {
      const list = useTemplateRef<HTMLElement>('list')
      toEnd = useEndList(list).toEnd
      return () =>
        h('div', { style: 'display: flex; flex-direction: column; min-height: 100%' }, [
          h(
            'div',
            { ref: 'list', style: 'flex: 1' },
            rows.value.map((row) => h('p', { key: row, style: 'height: 60px' }, `第${row}条`)),
          ),
          h(ComposerBar, {
            modelValue: text.value,
            'onUpdate:modelValue': (value: string) => (text.value = value),
            emoji: true,
            label: '消息',
            onSend: () => sent.push(text.value),
          }),
        ])
    },
  })
  await expect.element(screen.getByText('第29条')).toBeVisible()
  await settle()
  const scroller = topPage()!.scroller!
  return {
    screen,
    rows,
    text,
    sent,
    scroller,
    toEnd: () => toEnd(),
    fromEnd: () => scroller.scrollHeight - scroller.clientHeight - scroller.scrollTop,
    topOf: (row: number) => Math.round(screen.getByText(`第${row}条`, { exact: true }).element().getBoundingClientRect().top),
  }
}

test('the list stays at its end, and holds its place for a reader further up', async () => {
  const { screen, rows, scroller, fromEnd, topOf, toEnd } = await openChat()
  expect(fromEnd()).toBeLessThan(2)
  rows.value.push(30)
  await settle()
  expect(fromEnd()).toBeLessThan(2)
  await screen.getByRole('button', { name: '表情' }).click()
  await settle()
  expect(fromEnd()).toBeLessThan(2)
  // The keyboard makes the page smaller.
  await page.viewport(390, 500)
  await settle()
  expect(fromEnd()).toBeLessThan(2)

  for (const place of [0, 130]) {
    scroller.scrollTop = place
    await settle()
    const before = topOf(3)
    rows.value.unshift(...Array.from({ length: 20 }, (_, at) => rows.value[0]! - 20 + at))
    await settle()
    expect(topOf(3)).toBe(before)
  }
  await toEnd()
  expect(fromEnd()).toBeLessThan(2)
  await page.viewport(390, 844)
  await screen.getByRole('button', { name: '表情' }).click()
  await vi.waitFor(() => expect(history.state).toBe(0))
})

test('the bar sends by key and button, and a tap on it leaves the keyboard open', async () => {
  const { screen, text, sent } = await openChat()
  const field = screen.getByLabelText('消息')
  await field.fill('你好')
  // Enter takes over a word of the Chinese keyboard.
  field.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }))
  expect(sent).toEqual([])
  await userEvent.keyboard('{Enter}')
  await screen.getByRole('button', { name: '发送' }).click()
  expect(sent).toEqual(['你好', '你好'])
  expect(document.activeElement).toBe(field.element())

  await screen.getByRole('button', { name: '表情' }).click()
  expect(document.activeElement).not.toBe(field.element())
  await screen.getByRole('button', { name: '大笑' }).click()
  expect(text.value).toBe('你好#大笑;')
  history.back()
  await expect.element(screen.getByRole('button', { name: '大笑' })).not.toBeInTheDocument()
})

test('only a touch that is held opens the menu, and its release taps nothing', async () => {
  const done: string[] = []
  const screen = await launchWith({
    rows: () => {
      const { press } = useLongPress(() => [
        ['回复', () => done.push('reply')],
        ['举报', () => done.push('report')],
      ])
      const handlers = Object.fromEntries(Object.entries(press).map(([name, act]) => [`on${name[0]!.toUpperCase()}${name.slice(1)}`, act]))
      return () => h('button', { ...handlers, onClick: () => done.push('tap') }, '评论')
    },
  })
  const row = screen.getByRole('button', { name: '评论' })
  await expect.element(row).toBeVisible()
  const touch = (type: string) => row.element().dispatchEvent(new PointerEvent(type, { bubbles: true }))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  for (const end of ['pointerup', 'pointercancel', 'pointerleave']) {
    touch('pointerdown')
    vi.advanceTimersByTime(900)
    touch(end)
    vi.advanceTimersByTime(1000)
    expect(overlays.sheet, end).toBeNull()
  }
  touch('pointerdown')
  vi.advanceTimersByTime(1000)
  touch('pointerup')
  touch('click')
  // The finger may lift over the menu that has just come up.
  await vi.waitFor(() => expect(document.querySelector('.backdrop')).toBeTruthy())
  document.querySelector('.backdrop')!.dispatchEvent(new PointerEvent('click', { bubbles: true }))
  expect(overlays.sheet?.items).toEqual(['回复', '举报'])
  overlays.sheet!.answer(1)
  await vi.waitFor(() => expect(done).toEqual(['report']))
  touch('pointerdown')
  touch('pointerup')
  touch('click')
  expect(done).toEqual(['report', 'tap'])
})
