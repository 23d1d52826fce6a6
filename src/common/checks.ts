import { $alert } from '.'

/** What fails, what the toast says of it, and what the line above the form says where that differs. */
export type Check = [failed: boolean, toast: string, line?: string]

/** Goes through a form's checks in order, tells the first that fails and leaves the others. */
export function passes(checks: Check[], tell: (toast: string, line?: string) => void = $alert): boolean {
  const failure = checks.find(([failed]) => failed)
  if (failure) tell(failure[1], failure[2])
  return !failure
}

export const regMobile = (text: string | number) => /^1[3-9][0-9]{9}$/.test(String(text))

const month = '(0[0-9]|10|11|12)'
const day = '([012][0-9]|30|31)'
const idCard = new RegExp(`^([1-9][0-9]{7}${month}${day}[0-9]{3}|[1-9][0-9]{5}[1-9][0-9]{3}${month}${day}[0-9]{3}[0-9X])$`)

export function validate(kind: string, value: string): boolean {
  if (kind === 'idCard') return idCard.test(value)
  if (kind === 'password') return value.trim().length >= 6
  return true
}
