import { Quiet } from './quiet'

/** An action that can't run twice at the same time: a second tap while the first one runs does nothing. */
export function once<A extends unknown[]>(action: (...args: A) => Promise<unknown>) {
  let running = false
  return async (...args: A): Promise<void> => {
    if (running) return
    running = true
    try {
      await action(...args)
    } finally {
      running = false
    }
  }
}

/**
 * A question of which only the newest answer counts, such as the rows of the tab that is shown: the code behind
 * `await` doesn't run for an older one.
 */
export function latest<A extends unknown[], T>(ask: (...args: A) => Promise<T>) {
  let newest = 0
  return async (...args: A): Promise<T> => {
    const mine = ++newest
    const check = () => {
      if (mine !== newest) throw new Quiet('a newer question was asked')
    }
    const answer = await ask(...args).catch((failure: unknown) => {
      check()
      throw failure
    })
    check()
    return answer
  }
}
