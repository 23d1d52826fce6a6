import { $ajax, type Reply } from './request'
import { modal } from './ask'
import { once } from './once'

interface Options {
  /** the question */
  content?: string
  showLoading?: boolean
}

/**
 * Deleting a record: asks the user, has the server delete it and goes on with `then`, which loads the list anew.
 *
 *   const remove = removal($api.carDel, load)
 *   remove({ id })
 */
export const removal = (url: string, then: (reply: Reply) => unknown, { content = '确认删除?', showLoading }: Options = {}) =>
  once(async (data: Record<string, unknown>) => {
    if ((await modal({ content })) === 'confirm') await then(await $ajax({ url, method: 'POST', data }, showLoading))
  })
