/** The app's questions to the user. */
import { mayLocate } from '../platform/location'
import { askDialog, toast } from '../platform/overlays'
import { Quiet } from './quiet'

interface ModalOptions {
  title?: string
  content?: string
  /** the left button, which confirms */
  cancelText?: string
  /** the right button, which cancels */
  confirmText?: string
}

/** Asks a question; the left button confirms. The back key gives no answer: the code behind `await` doesn't run. */
export async function modal(options: ModalOptions): Promise<'confirm' | 'cancel'> {
  const button = await askDialog({
    title: options.title || '提示',
    content: options.content ?? '',
    left: options.cancelText || '确认',
    right: options.confirmText || '取消',
  })
  if (!button) throw new Quiet('not answered')
  return button === 'left' ? 'confirm' : 'cancel'
}

/** A question as the phone itself asks it, with the confirming button on the right; dismissing it is a no. */
export const isSure = async (content: string) => (await askDialog({ title: '提示', content, left: '取消', right: '确定' })) === 'right'

/** An earlier try has done what the user is about to do, or may have: tells so, and answers whether to do it again. */
export async function askAgain(act: string, what: string, { isKnown = true, other = '取消' } = {}): Promise<boolean> {
  if (isKnown) toast(`上次${act}已成功`)
  const end = isKnown ? '已成功' : '的结果未能确认，可能已经成功'
  return (await modal({ content: `上次${act}${what}${end}。是否再次${act}？`, cancelText: `再次${act}`, confirmText: other })) === 'confirm'
}

export function tipsModal(content: string, showCancel = false) {
  void askDialog({ title: '提示', content, left: showCancel ? '取消' : undefined, right: '确定' })
}

/** Whether the app may use the phone's position. A refusal is told, not asked about: a web page can't open the settings. */
export async function getPermission(_kind: 'position', content = '未获得地址授权'): Promise<boolean> {
  const granted = await mayLocate()
  if (!granted) toast(content)
  return granted
}
