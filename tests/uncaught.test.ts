/*
 * Checks that errors nobody caught fail a test: each fault runs when a page mounts, and test.fails
 * turns the expected failure into a pass. Errors of type Quiet, rejected or thrown, must leave
 * their test passing.
 */
import { h, onMounted } from 'vue'
import { expect, test } from 'vitest'
import { Quiet } from '../src/common/quiet'
import { launchWith } from './launch'

const fail = (error?: Error) => () => {
  throw error
}
/**
 * void drops the promise, so no handler is attached to it, and the timer throws after the call
 * that set it has returned.
 */
const faults: Record<string, () => void> = {
  'a rejection': () => void Promise.reject(new Error('lost')),
  'an empty rejection': () => void Promise.reject(),
  'an error in a timer': () => void setTimeout(fail(new Error('late'))),
}

/** The app starts, and its page does this. */
async function inApp(act: () => void) {
  const screen = await launchWith({
    'pages/one': () => {
      onMounted(act)
      return () => h('p', 'one')
    },
  })
  await expect.element(screen.getByText('one')).toBeVisible()
}

test.fails.for(Object.entries(faults))('%s that nobody caught fails its test', ([, act]) => inApp(act))
test.fails('so does an error in a component', () => inApp(fail(new Error('broken'))))
test('deliberate ends pass', async () => {
  await inApp(() => void Promise.reject(new Quiet('rejected')))
  await inApp(fail(new Quiet('thrown')))
})
