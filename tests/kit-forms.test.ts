/*
 * Tests form components, dialogs and the date functions by playing the page that owns them. For
 * the components, place mounts one, records its events in order in heard, and hands out given, the
 * reactive props a test changes as a parent would. Many checks thus turn on whether a component
 * keeps its own state or waits for the page to follow. The date functions are checked directly
 * with tables of values. The sheet test launches its own page, because it needs neighbours around
 * the component to follow the focus.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { h, reactive, ref, toHandlerKey, type Component } from 'vue'
import GetDate from '../src/common/GetDate'
import AdrModal from '../src/components/adrModal.vue'
import InputDialog from '../src/components/dialog/input-dialog.vue'
import Pay from '../src/components/dialog/pay.vue'
import InputList from '../src/components/form/input-list.vue'
import ItemList from '../src/components/form/item-list.vue'
import DatePicker from '../src/components/form/velkin-dtpicker.vue'
import Payment from '../src/components/payment.vue'
import Sheet from '../src/components/frame/Sheet.vue'
import { onEvent } from '../src/platform/events'
import { launchWith } from './launch'
import { tap } from './person'

// Pages keep their code once it has loaded, so each has its own name.
let pages = 0

/** A page with one component; `heard` has its events in their order. */
async function place(component: Component, events: string[] = [], props: Record<string, unknown> = {}) {
  // The proxy wraps the caller's own object, so nested records stay shared with the test. Writes
  // through given are seen by Vue; writes to the plain object are not.
  const given = reactive(props)
  const heard: unknown[][] = []
  // Turns an event name into Vue's listener prop, for example 'change' into 'onChange', and stores
  // the name with its payload. The listeners return nothing, so a callback whose promise matters
  // has to be passed in props instead.
  const listeners = Object.fromEntries(events.map((name) => [toHandlerKey(name), (...payload: unknown[]) => void heard.push([name, ...payload])]))
  const page = () => {
    // changeAddress comes over the platform's events rather than from the component's emits.
    // Recording it in the same array makes its order among the other events visible.
    onEvent('changeAddress', (address) => heard.push(['changeAddress', address]))
    // The spread runs on each render, so a key added to given later, such as showPop2, reaches the
    // component as well. As given comes last, its entries win over listeners of the same name.
    return () => h('div', { class: 'kit' }, h(component, { ...listeners, ...given }))
  }
  const screen = await launchWith({ [`form${++pages}`]: page })
  await vi.waitFor(() => expect(document.querySelector('.kit')).not.toBeNull())
  const choose = (name: string) => screen.getByRole('radio', { name }).click()
  /** Turns a wheel of the open picker. */
  const turn = async (wheel: number, text: string) => {
    // Looked up anew on each call because the wheel exists just after the picker has opened.
    const column = () => document.querySelectorAll('.van-picker-column')[wheel]
    await vi.waitFor(() => expect(column()).toBeTruthy())
    // Needs the exact text, with the leading zero: '02' finds February where '2' finds nothing.
    const option = [...column()!.querySelectorAll('li')].find((item) => item.textContent === text)
    expect(option, `${text} on wheel ${wheel}`).toBeTruthy()
    option!.click()
    // Confirming before the wheel has taken the option could report the previous one, so the turn
    // ends with the option marked as selected.
    await vi.waitFor(() => expect(option!.className).toContain('selected'))
  }
  // Confirms and waits until the dialog has left, so that the next tap lands on the page and not
  // on the closing sheet.
  const pick = async () => {
    await tap('确定')
    await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  }
  return { screen, given, heard, tap, choose, turn, pick }
}

/**
 * Taken off the object, these functions are called without a receiver, so they can't rely on
 * `this`.
 */
const { format, getLoopArray, getMonthDay, getCurrentStringValue, getCompare, getDateTimes, getTimeIndex, withData } = GetDate

// The results are computed while the table is built, before its tests run. The rows show that
// getLoopArray includes both ends, that numbers are padded to two digits, and that leap years
// follow the century rule: 2000 has 29 days in February, 1900 has 28. An impossible month gives a
// message string instead of an array.
test.each([
  [withData('007'), '07'],
  [withData(2024), '2024'],
  [format([2024]), '2024'],
  [format([2024, 3, 5]), '2024/03/05'],
  [format([2024, 3, 5, 9, 7]), '2024/03/05 09:07'],
  [getCurrentStringValue('2024/03/05 09:07'), ['2024', '03', '05', '09', '07']],
  [getCurrentStringValue('2024/03'), ['2024', '03']],
  [getLoopArray(8, 11), ['08', '09', '10', '11']],
  [getLoopArray(), ['00', '01']],
  [[2000, 2024, 1900, 2023].map((year) => getMonthDay(year, '02').length), [29, 29, 28, 28]],
  [['01', '04', '12'].map((month) => getMonthDay(2023, month).length), [31, 30, 31]],
  [getMonthDay(2023, '13'), '月份格式不正确，请重新输入！'],
  [GetDate.getTimes('2024-03-05 09:07'), new Date(2024, 2, 5, 9, 7).getTime()],
])('date functions: %j', (result, expected) => expect(result).toEqual(expected))

test('a value beyond its limits takes the place of the limit on the wheels', () => {
  // Gives one column per part: three years from 2019 to 2021, twelve months, and the 29 days of
  // February 2020, the current year and month passed in.
  const columns = getDateTimes({ start: 2019, end: 2021, curyear: 2020, curmonth: '02', fields: 'day' })
  expect(columns.map((column) => column.length)).toEqual([3, 12, 29])
  const compare = (value: string) => getCompare(value, '2019/03/01', '2021/06/30', columns)
  // Results are positions in the columns. 2018/01/01 lies before the start and becomes 2019/03/01,
  // so 0, 2, 0. 2020/02/29 is within the limits and gives 1, 1, 28. 2022/01/01 becomes the end,
  // 2021/06/30: year 2 and month 5, but the day column has 29 entries and no 30, so its position
  // is undefined.
  expect([compare('2018/01/01'), compare('2020/02/29'), compare('2022/01/01')]).toEqual([
    [0, 2, 0],
    [1, 1, 28],
    [2, 5, undefined],
  ])
  // A value that isn't in its column gives undefined, and so does a column without a value; the
  // result has one entry per column.
  expect(getTimeIndex(columns, ['2018', '01'])).toEqual([undefined, 0, undefined])
})

test.each([
  ['2024/03/31 09:07', '2024/02/29 09:07'],
  ['2023/03/31 09:07', '2023/02/28 09:07'],
])('from %s the wheel of months leads to %s', async (value, expected) => {
  const { given, heard, screen, tap, turn, pick } = await place(DatePicker, ['change'], {
    value,
    fields: 'minute',
    start: '2020/01/01 00:00',
    end: '2030/12/30 23:59',
  })
  await tap(value)
  // Wheel 1 holds the months. February has no 31st, so the day falls back to its last one, 29 in
  // 2024 and 28 in 2023, while 09:07 stays.
  await turn(1, '02')
  await pick()
  await vi.waitFor(() => expect(heard).toEqual([['change', expected]]))
  // The row shows the picked value although given.value still holds the old one; the picker keeps
  // its pick until the page sends another value.
  await expect.element(screen.getByRole('button', { name: expected })).toBeVisible()
  given.value = '2025/01/01 08:00'
  await expect.element(screen.getByRole('button', { name: '2025/01/01 08:00' })).toBeVisible()
})

test('a date picker without a value shows the time, tells nobody, and keeps its wheels when it is dismissed', async () => {
  // Fakes just the clock, so timers for rendering and animation run on. Months count from 0 in
  // Date, so 2 is March and the row reads 2024/03.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 5, 9, 7) })
  const { heard, screen, tap, turn, pick } = await place(DatePicker, ['change'], {
    fields: 'month',
    start: '2019/08',
    end: '2050/12',
  })
  await tap('2024/03')
  // Turned to 2020 and then dismissed: nothing is reported and the row keeps 2024/03, yet the
  // wheel stays at 2020. Opening again and confirming at once therefore gives 2020/03.
  await turn(0, '2020')
  await tap('关闭')
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  expect(heard).toEqual([])
  await tap('2024/03')
  await pick()
  await vi.waitFor(() => expect(heard).toEqual([['change', '2020/03']]))
})

test('a value of another form shows, and the wheels stay as they were', async () => {
  // Keeps the expected message out of the output and lets its text be checked.
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const { screen } = await place(DatePicker, [], {
    value: '2024/03/05 09:07',
    fields: 'day',
    start: '2020/01/01',
    end: '2030/01/01',
  })
  await expect.element(screen.getByRole('button', { name: '2024/03/05 09:07' })).toBeVisible()
  // The value has a time while fields asks for days. That mismatch is logged exactly once, and the
  // text is shown as given.
  expect(error.mock.calls).toEqual([['时间粒度和时间格式不一致']])
  error.mockRestore()
})

test('an input row reports each change and its button, and takes no more than its length', async () => {
  const { given, heard, screen, tap } = await place(InputList, ['inputAction', 'btnAction', 'itemAction'], {
    title: '昵称',
    name: 'nickname',
    value: '',
    maxlength: 3,
    showBtn: 0,
  })
  // showBtn doubles as switch and label: 0 gives no button, a string gives one with that text.
  expect(document.querySelector('.kit button')).toBeNull()
  await screen.getByLabelText('昵称').fill('王建')
  // Looks for one matching entry, since the number of reports that filling causes isn't part of
  // the promise.
  expect(heard).toContainEqual(['inputAction', { value: '王建', key: 'nickname' }])
  await expect.element(screen.getByLabelText('昵称')).toHaveAttribute('maxlength', '3')
  given.showBtn = '验证'
  // Empties the array in place; the listeners hold this same array, so a new one would stay empty.
  heard.splice(0)
  await tap('验证')
  // The tap on the button goes on to the row, so the page hears both events, the button's first.
  expect(heard).toEqual([['btnAction'], ['itemAction']])
  // A type the component doesn't know renders no text at all.
  given.type = 'other'
  await vi.waitFor(() => expect(document.querySelector('.kit')!.textContent).toBe(''))
})

test('a tap on an input that is locked reaches its row', async () => {
  const { heard } = await place(InputList, ['itemAction'], { title: '邮箱', value: 'wang@example.com', disabled: true })
  const { left, top, width, height } = document.querySelector('.kit input')!.getBoundingClientRect()
  // A disabled input doesn't pass clicks on, so something above it has to take the tap. Asking for
  // the topmost element at the input's centre finds what a finger would hit.
  const below = document.elementFromPoint(left + width / 2, top + height / 2) as HTMLElement
  below.click()
  expect(heard).toEqual([['itemAction']])
})

test('a radio row keeps one choice and reports every tap', async () => {
  const radioArr = [
    { name: '男', code: 1, checked: true },
    { name: '女', code: 2, checked: false },
  ]
  const { choose, given, heard, screen } = await place(InputList, ['radioChange', 'itemAction'], {
    type: 'radio',
    title: '性别',
    name: 'sex',
    radioArr,
  })
  await expect.element(screen.getByRole('radio', { name: '男' })).toBeChecked()
  await choose('女')
  await choose('女')
  await expect.element(screen.getByRole('radio', { name: '男' })).not.toBeChecked()
  const change = ['radioChange', { item: { name: '女', code: 2, checked: true }, key: 'sex' }]
  // The second tap on 女 changes nothing but is reported like the first, and each report is
  // followed by the row's own event.
  expect(heard).toEqual([change, ['itemAction'], change, ['itemAction']])
  // The page's own records tell of the choice, and may change it.
  expect(radioArr.map(({ checked }) => checked)).toEqual([false, true])
  // Writes through the reactive copy, which makes the row render again. Both flags are set, as the
  // component reads the choice from the records themselves.
  const options = given.radioArr as typeof radioArr
  options[0]!.checked = true
  options[1]!.checked = false
  await expect.element(screen.getByRole('radio', { name: '男' })).toBeChecked()
})

test('a date row offers no day after the last one', async () => {
  const { heard, screen, tap, turn, pick } = await place(InputList, ['dateChange', 'itemAction'], {
    type: 'date',
    title: '生日',
    name: 'birthday',
    date: '2023-12-31',
    endTime: '2024-02-10',
  })
  await tap('生日 2023-12-31')
  // Keeping month and day would give 2024-12-31, past the last day of 2024-02-10, so the wheels
  // have to come back within the limit.
  await turn(0, '2024')
  await pick()
  await vi.waitFor(() => expect(heard).toHaveLength(2))
  // Taps in the sheet are none on the row, and the row waits for its page.
  const [row, [name, change]] = heard as [unknown[], [string, { value: string; key: string }]]
  expect([row, name, change.key]).toEqual([['itemAction'], 'dateChange', 'birthday'])
  expect(change.value).toMatch(/^2024-0[12]-\d\d$/)
  // Comparing strings works here because year, month and day have fixed widths, so alphabetical
  // order is date order.
  expect(change.value <= '2024-02-10').toBe(true)
  await expect.element(screen.getByRole('button', { name: '生日 2023-12-31' })).toBeVisible()
})

test('a picker row shows what its page holds', async () => {
  const pickerRange = ['1个月', '3个月', '半年'].map((title) => ({ title }))
  const { given, heard, screen, tap, turn, pick } = await place(ItemList, ['pickerChange'], {
    isPicker: true,
    title: '月数',
    pickerRange,
    pickerKey: 'title',
    pickerIndex: -1,
  })
  // Index -1 stands for nothing chosen and shows 请选择.
  await tap('月数 请选择')
  await turn(0, '半年')
  await pick()
  // Reports the position, 2 for 半年, and not the text. The row goes on showing 请选择 until the page
  // writes pickerIndex.
  await vi.waitFor(() => expect(heard).toEqual([['pickerChange', 2]]))
  await expect.element(screen.getByRole('button', { name: '月数 请选择' })).toBeVisible()
  given.pickerIndex = 1
  // What was picked before isn't there when the page chose otherwise.
  await tap('月数 3个月')
  await pick()
  await vi.waitFor(() => expect(heard[1]).toEqual(['pickerChange', 1]))
  given.pickerDisable = true
  await expect.element(screen.getByRole('button', { name: '3个月' })).toBeDisabled()
})

test('a checkbox row starts unchecked and turns with each tap', async () => {
  // checked is left out, so the row begins unchecked and turns by itself; the second text falls
  // back to 副标题.
  const { given, heard, screen } = await place(ItemList, ['checkboxChange'], { title: '余额抵扣', showCheckbox: true })
  await expect.element(screen.getByText('副标题')).toBeVisible()
  const box = screen.getByRole('checkbox', { name: '余额抵扣' })
  await box.click()
  await expect.element(box).toBeChecked()
  await box.click()
  expect(heard).toEqual([
    ['checkboxChange', true],
    ['checkboxChange', false],
  ])
  given.checked = true
  await expect.element(box).toBeChecked()
  // With checked held at true by the page, a tap reports the opposite, false, but the box keeps
  // showing what the page says.
  await box.click()
  expect(heard[2]).toEqual(['checkboxChange', false])
  // The page hasn't followed.
  await expect.element(box).toBeChecked()
})

/**
 * Builds a new object on each call, so equal addresses in two lists are different objects. Type 3
 * is shown as 住宅 and type 1 as 商铺.
 */
const unit = (id: number, type = 3) => ({ id, hid: 2, type, full: `${id}号楼`, area: { type }, name: '家' })
/**
 * The announcement expected for such a unit: four of its fields, without area and name.
 */
const address = (id: number, type = 3) => ['changeAddress', { type, id, hid: 2, full: `${id}号楼` }]
const addressEvents = ['getAdr', 'closeAction2']

test('the address chooser announces the row it starts with, then every tap', async () => {
  const houseList = [unit(1), unit(2, 1), unit(3)]
  const { choose, given, heard, screen, tap } = await place(AdrModal, addressEvents, { houseList, checkedToIndex: 2, way: '配送' })
  // The row at position 2, id 3, is announced on mounting, while the dialog is still closed.
  expect(heard).toEqual([address(3)])
  // Changing the start position afterwards must not move a choice already made, so 3号楼 is still
  // marked when the dialog opens.
  given.checkedToIndex = 0
  given.showPop2 = true
  await expect.element(screen.getByRole('dialog', { name: '选择配送地址' })).toBeVisible()
  await expect.element(screen.getByRole('radio', { name: '3号楼' })).toBeChecked()
  await choose('商铺 2号楼')
  await tap('确定')
  // The tap announces the address at once; confirming then hands over the complete row and closes,
  // in this order.
  expect(heard.slice(1)).toEqual([address(2, 1), ['getAdr', houseList[1]], ['closeAction2']])
})

test('a list of addresses that arrives late announces its first row', async () => {
  // With an empty list there is nothing to announce. Once rows arrive the first is taken, id 1,
  // although checkedToIndex points at the second.
  const { given, heard } = await place(AdrModal, addressEvents, { houseList: [], checkedToIndex: 1 })
  expect(heard).toEqual([])
  given.houseList = [unit(1), unit(2)]
  await vi.waitFor(() => expect(heard).toEqual([address(1)]))
})

test('the mark stays with its address when the list comes anew', async () => {
  const { choose, given, heard, screen } = await place(AdrModal, ['getAdr'], { houseList: [unit(1), unit(2)], showPop2: true })
  await choose('2号楼')
  // Drops the announcements made by mounting and choosing, so that what follows shows just the
  // effect of new lists.
  heard.splice(0)
  // 2号楼 moves from position 1 to 2 and is a new object, yet keeps the mark. The match must
  // therefore rest on the address's own data, and as the choice is unchanged nothing is announced.
  given.houseList = [unit(3), unit(1), unit(2)]
  await expect.element(screen.getByRole('radio', { name: '3号楼' })).not.toBeChecked()
  await expect.element(screen.getByRole('radio', { name: '2号楼' })).toBeChecked()
  expect(heard).toEqual([])
  // The marked address is gone, so the first row takes its place and is announced as a new choice.
  given.houseList = [unit(3)]
  await expect.element(screen.getByRole('radio', { name: '3号楼' })).toBeChecked()
  expect(heard).toEqual([address(3)])
  given.houseList = []
  await expect.element(screen.getByText('还没有绑定住宅或商铺地址')).toBeVisible()
})

test.each([
  ['a position past the end', { houseList: [unit(1)], checkedToIndex: 4 }],
  ['a unit without its place', { houseList: [{ ...unit(1), area: null }] }],
])('%s chooses no address', async (_, props) => {
  const { choose, heard, screen } = await place(AdrModal, addressEvents, { ...props, showPop2: true })
  await expect.element(screen.getByRole('radio', { name: '住宅 1号楼' })).not.toBeChecked()
  expect(heard).toEqual([])
  await choose('1号楼')
  // A tap still works in both cases. With area null the announced type is 3 all the same, which in
  // that row stands only in the unit's own type.
  expect(heard[0]).toEqual(address(1))
})

test('the pay dialog keeps its choice and pays once at a time', async () => {
  // Holds the resolve functions of the payments under way, so the test decides when one ends.
  const ends: (() => void)[] = []
  const pay = vi.fn((_method: string) => new Promise<void>((resolve) => ends.push(resolve)))
  // onConfirmAction goes in as a prop because the dialog needs the promise it returns; a recorded
  // event would return nothing.
  const { choose, given, heard, screen, tap } = await place(Pay, ['closeAction'], { showPop: true, onConfirmAction: pay })
  await tap('确认')
  await choose('支付宝')
  // The first payment hasn't ended, so this tap must not start another, even though the method has
  // changed.
  await tap('确认')
  expect(pay.mock.calls).toEqual([['wxpay']])

  // The payment was refused and the dialog stayed open.
  ends[0]!()
  await tap('关闭')
  expect(heard).toEqual([['closeAction']])
  given.showPop = false
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  given.showPop = true
  await tap('确认')
  // Closing and opening again kept 支付宝, and with the first promise settled the dialog pays again.
  expect(pay.mock.calls).toEqual([['wxpay'], ['alipay']])
})

test('the list of ways to pay reports every tap', async () => {
  const { choose, heard, screen } = await place(Payment, ['payTypeAction'])
  await expect.element(screen.getByRole('radio', { name: '微信支付' })).toBeChecked()
  // The preselected method isn't reported; a page has to know the start value without an event.
  expect(heard).toEqual([])
  await choose('支付宝支付')
  await choose('微信支付')
  await choose('微信支付')
  // This list calls the method 'wxchat' where the pay dialog says 'wxpay', so the two values can't
  // be exchanged. Tapping the chosen one again is reported too.
  expect(heard.map(([, method]) => method)).toEqual(['alipay', 'wxchat', 'wxchat'])
  expect(screen.getByRole('radio', { checked: true }).elements()).toHaveLength(1)
})

test('the input dialog wants a text and keeps it for its own question', async () => {
  const reason = { title: '取消预约', placeholder: '请输入取消原因', labels: '', inputType: 'string' }
  const price = { title: '输入金额', placeholder: '请输入金额', labels: '', inputType: 'number' }
  const { given, heard, screen, tap } = await place(InputDialog, ['closeAction', 'confirmAction'], {
    showPop: true,
    popObj: reason,
  })
  // An empty text is refused: the placeholder's wording appears as a message, and neither closing
  // nor confirming is reported.
  await tap('确认')
  await expect.element(screen.getByText('请输入取消原因')).toBeVisible()
  expect(heard).toEqual([])
  await screen.getByRole('textbox').fill('配件缺货')
  await tap('确认')
  // closeAction comes before confirmAction, so a page must not drop what it needs for the answer
  // when it closes the dialog.
  expect(heard).toEqual([['closeAction'], ['confirmAction', '配件缺货']])

  given.popObj = price
  await expect.element(screen.getByRole('textbox', { name: '输入金额' })).toHaveValue('')
  await screen.getByRole('textbox').fill('12.5')
  await tap('确认')
  // Index 2 is the second closeAction. The amount arrives as the string '12.5' even with inputType
  // 'number'.
  expect(heard[3]).toEqual(['confirmAction', '12.5'])
  // Returning to the first question brings back its own text, so texts are kept per question and
  // not in one shared field.
  given.popObj = reason
  await expect.element(screen.getByRole('textbox', { name: '取消预约' })).toHaveValue('配件缺货')
})

test('a sheet holds the focus while it is open and gives it back', async () => {
  const open = ref(false)
  // The sheet stands between two buttons: the first has to get the focus back, the last must stay
  // out of reach while the sheet is open.
  const page = () => () => [
    h('button', { onClick: () => (open.value = true) }, 'opens'),
    h(Sheet, { open: open.value, title: '选择', onClose: () => (open.value = false) }, () => h('button', 'last')),
    h('button', 'behind'),
  ]
  const screen = await launchWith({ [`form${++pages}`]: page })
  const opener = screen.getByRole('button', { name: 'opens' })
  const sheet = screen.getByRole('dialog', { name: '选择' })
  // The second tap doesn't close what the first one has opened.
  await opener.dblClick()
  await expect.element(sheet).toBeVisible()
  await screen.getByRole('button', { name: '关闭' }).click()
  await expect.element(sheet).not.toBeInTheDocument()

  await opener.click()
  // The focus goes to the dialog element itself, not to its first button; the Tab order below
  // starts from there.
  await expect.element(sheet).toHaveFocus()
  for (const name of ['关闭', 'last']) {
    await userEvent.keyboard('{Tab}')
    await expect.element(screen.getByRole('button', { name })).toHaveFocus()
  }
  // After the last button the focus returns to the sheet. Without that loop, this Tab could move
  // on to 'behind'.
  await userEvent.keyboard('{Tab}')
  await expect.element(sheet).toHaveFocus()
  // Escape closes through the page's onClose, as the button does, and the focus goes back to the
  // button that opened the sheet.
  await userEvent.keyboard('{Escape}')
  await expect.element(opener).toHaveFocus()
  await expect.element(sheet).not.toBeInTheDocument()
})
