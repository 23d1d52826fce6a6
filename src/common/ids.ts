/** Ids arrive as numbers or as their text; both name the same record. */
export const sameId = (one: unknown, other: unknown) => one != null && other != null && String(one) === String(other)

/** Amounts without what their decimals needn't say. A leading zero belongs to a phone number, and stays. */
const plain = (value: unknown) => String(value ?? '').replace(/^(\d+)(?:\.0*|(\.\d*[1-9])0+)$/, '$1$2') || '0'

/** Whether two values mean the same: 5, "5" and "5.00" do, and nothing is 0. */
export const sameValue = (one: unknown, other: unknown) => plain(one) === plain(other)
