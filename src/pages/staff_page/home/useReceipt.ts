import { ref, watch } from 'vue'
import { $ajax, $api, RequestFailed } from '../../../common'
import { certain } from '../../../common/certain'
import { latest } from '../../../common/once'
import { useFormSend } from '../../../composables/useFormSend'
import { usePage } from '../../../platform/pages'
import { scanCode } from '../../../platform/scanner'

/** A receipt by the number of its barcode: its picture, and the one time that it is written off. */
export function useReceipt() {
  const { after } = usePage()
  const order_no = ref('')
  /** The last receipt that was found. Only with its own number in the field can it be written off. */
  const receipt = ref({ number: '', picture: '' })

  const look = (number: string) => $ajax<string>({ url: $api.receiptCheck, data: { order_no: number } }, false)
  const newest = latest(look)

  async function getInfo() {
    const number = order_no.value
    if (!number) return
    try {
      const { data } = await newest(number)
      if (number === order_no.value) receipt.value = { number, picture: typeof data === 'string' ? data : '' }
    } catch (failure) {
      if (failure instanceof RequestFailed && failure.hasEmptyList && number === order_no.value) receipt.value = { number: '', picture: '' }
      throw failure
    }
  }

  /** Whoever types has finished after two seconds of rest. */
  let stopWaiting: (() => void) | undefined
  watch(
    order_no,
    () => {
      stopWaiting?.()
      stopWaiting = after(2000, getInfo)
    },
    { flush: 'sync' },
  )

  async function fnOpenCamera() {
    const code = await scanCode({ typed: 'CODE_128' })
    if (!code) return
    order_no.value = code.text
    stopWaiting?.()
    await getInfo()
  }

  const save = useFormSend({
    request: certain(
      (number: string) => $ajax({ url: $api.receiptCheck, method: 'POST', data: { order_no: number } }, false),
      // It was there before; one that has been written off isn't found any more.
      (number) =>
        look(number).then(
          ({ data }) => !data,
          (failure: unknown) => {
            if (failure instanceof RequestFailed && failure.hasEmptyList) return true
            throw failure
          },
        ),
    ),
    done: ({ message }) => message,
  })

  return { order_no, receipt, fnOpenCamera, save }
}
