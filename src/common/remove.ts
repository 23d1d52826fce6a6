import { $ajax, type Reply } from './request'
import { modal } from './ask'
import { certain, holds } from './certain'
import { once } from './once'

interface Options {
  /** the question */
  content?: string
  showLoading?: boolean
}

/**
 * Deleting a record: asks the user, has the server delete it and goes on with `then`, which loads the list anew. When
 * the answer gets lost, what is `left` tells whether the record has gone.
 *
 *   const remove = removal($api.carDel, askCars, load)
 *   remove({ id })
 */
export function removal(
  url: string,
  left: () => Promise<readonly { id: number | string }[]>,
  then: (reply: Reply) => unknown,
  { content = '确认删除?', showLoading }: Options = {},
) {
  const send = certain(
    (data: { id: unknown }) => $ajax({ url, method: 'POST', data }, showLoading),
    async ({ id }) => {
      const rows = await left()
      return [id].flat().every((each) => !holds(rows, each))
    },
    '操作成功!',
  )
  return once(async (data: { id: unknown }) => {
    if ((await modal({ content })) === 'confirm') await then(await send(data))
  })
}
