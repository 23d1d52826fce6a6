/** An amount as people read it: "12.50". Anything that is no number counts as nothing. */
export const yuan = (amount: unknown) => (Number(amount) || 0).toFixed(2)

/** Whether a value is an amount at all; an empty text and a missing one are none. */
export const isAmount = (value: unknown) => value !== '' && value != null && !Array.isArray(value) && Number.isFinite(Number(value))

/** An amount that nobody can pay: 1.115 shows as 1.11 and would cost 1.12. */
export const splitsCents = (value: unknown) => isAmount(value) && Number(yuan(value)) !== Number(value)

/** Rounds a value with more decimals than wanted; any other comes back as it is, a text that is no number as null. */
export function roundNum<T extends number | string>(value: T, decimals = 2): T | number | null {
  const fraction = String(value).split('.')[1]
  if (fraction === undefined || fraction.length <= decimals) return value
  const number = Number(value)
  if (Number.isNaN(number)) return null
  const scale = 10 ** decimals
  return Math.round(number * scale) / scale
}
