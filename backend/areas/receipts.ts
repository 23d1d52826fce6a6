/*
 * Turns payment records into receipts that the office can look up, view as a drawing and write
 * off. No receipt is stored: its number is worked out from the record each time, and a lookup
 * compares it with that of every record. `writtenOff` holds the ids of the payments already dealt
 * with, and `find` refuses those both for viewing and for writing off.
 */
import type { PaymentRecord } from '../../src/types/fees'
import { Answer, type Core } from '../core'
import { dateOf } from '../days'
import type { Params } from '../params'
import { Refusal } from '../refusal'
import { staffOnly } from '../rights'
import type { feesArea } from './fees'

/**
 * The day comes from `updated_at`, so a later change of that time to another day would also change
 * the receipt's number.
 */
const dayOf = ({ updated_at }: PaymentRecord) => dateOf(updated_at)
/** What the barcode says: the day and the payment. */
export const receiptNumber = (record: PaymentRecord) => `${dayOf(record).replaceAll('-', '')}${String(record.id).padStart(6, '0')}`

/**
 * Turns < into &#60; and so on. Quotes are left alone, which is enough for text between tags but
 * not inside an attribute.
 */
const escape = (text: string) => text.replace(/[<>&]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** The receipt as it was scanned in. */
function drawReceipt(record: PaymentRecord) {
  const rows = [
    ['票据编号', receiptNumber(record)],
    ['收款日期', dayOf(record)],
    ['收费期间', `${record.time_begin} 至 ${record.time_end}`],
    ['实收金额', `￥${record.money}`],
  ]
  // Draws two strokes for each digit, 32 apart from one digit to the next. The first gets thicker
  // with the digit, the second is fixed: a 7 in first place gives a stroke 11 wide at 150 and one
  // 4 wide at 168.
  const bars = [...receiptNumber(record)].map(
    (digit, at) =>
      `<path d="M${150 + at * 32} 500v70" stroke="#222" stroke-width="${4 + Number(digit)}"/><path d="M${168 + at * 32} 500v70" stroke="#222" stroke-width="4"/>`,
  )
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="620" font-family="sans-serif" font-size="26" fill="#333">
    <rect width="750" height="620" fill="#fffdf6"/><rect x="24" y="24" width="702" height="572" fill="none" stroke="#c9a66b" stroke-width="3"/>
    <text x="375" y="90" font-size="38" font-weight="700" text-anchor="middle">物业收费收据</text>
    <text x="375" y="150" text-anchor="middle">${escape(record.remark || record.msg)}</text>
    ${rows.map(([title, text], at) => `<text x="80" y="${230 + at * 62}" fill="#777">${title}</text><text x="670" y="${230 + at * 62}" text-anchor="end">${escape(text!)}</text><path d="M80 ${248 + at * 62}h590" stroke="#e6dcc6"/>`).join('')}
    ${bars.join('')}
  </svg>`
  // Encoding is needed because the # of the colours would otherwise end the data address.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`
}

/** Receipts of what residents have paid. The office writes each off once. */
export function receiptsArea(core: Core, { fees: { records } }: { fees: ReturnType<typeof feesArea> }) {
  const writtenOff = new Set<number>()

  function find(params: Params) {
    // A missing number becomes an empty text, which matches no receipt, as each number has at
    // least six digits.
    const receipt = records.find((record) => receiptNumber(record) === params.text('order_no', ''))
    if (!receipt) throw new Refusal('没有找到该票据', 400, [])
    if (writtenOff.has(receipt.id)) throw new Refusal('该票据已核销', 400, [])
    return receipt
  }

  core.get('/api/staff/receipt/index', ({ user, params }) => {
    staffOnly(user, { departments: [4] })
    return drawReceipt(find(params))
  })
  core.post('/api/staff/receipt/index', ({ user, params }) => {
    staffOnly(user, { departments: [4] })
    // `find` runs first and refuses a receipt that is already in the set, so a second write-off
    // fails.
    writtenOff.add(find(params).id)
    return new Answer('核销成功')
  })

  /** The newest receipts that wait: /dev/receipts */
  core.dev('receipts', () =>
    records
      .filter(({ id }) => !writtenOff.has(id))
      .sort((a, b) => b.updated_at - a.updated_at)
      .slice(0, 10)
      .map((record) => `${receiptNumber(record)}  ${record.remark}  ￥${record.money}`)
      .join('\n'),
  )

  return { writtenOff }
}
