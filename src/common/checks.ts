import { $alert } from '.'

/** What fails, what the toast says of it, and what the line above the form says where that differs. */
export type Check = [failed: boolean, toast: string, line?: string]

/** Goes through a form's checks in order, tells the first that fails and leaves the others. */
export function passes(checks: Check[], tell: (toast: string, line?: string) => void = $alert): boolean {
  const failure = checks.find(([failed]) => failed)
  if (failure) tell(failure[1], failure[2])
  return !failure
}
