import { ref } from 'vue'
import { $ajax, $alert, $api } from '../common'
import { passes, type Check } from '../common/checks'
import { once } from '../common/once'
import { regMobile } from '../common/checks'
import { usePage } from '../platform/pages'
import type { Tips } from './useTips'

/** Sends SMS codes, one a minute; the button's text counts down. */
export function useSmsCode(type: 'pwd' | 'reg', { tips, tell, showRefusal }: Tips) {
  const { after } = usePage()
  const canSend = ref(true)
  const totalTime = ref<string | number>('验证码')

  /** Follows the clock, since the page sleeps while the user reads the message. A clock set back doesn't add to it. */
  function countDown(end: number, shown = 60) {
    const left = Math.min(shown, Math.round((end - Date.now()) / 1000))
    end = Math.min(end, Date.now() + left * 1000)
    canSend.value = left < 1
    totalTime.value = left < 1 ? '重新获取' : left
    if (left > 0) after(1000, () => countDown(end, left))
  }

  const getSmsCode = once(async (phone: string, further: Check[] = []) => {
    const wrongPhone: Check = [
      !regMobile(phone),
      '对不起，您输入的手机号码不正确，请重新输入。',
      '手机号码不正确，请重新输入。',
    ]
    if (!canSend.value || !passes([wrongPhone, ...further], tell)) return
    await showRefusal($ajax({ url: $api.sendCode, method: 'POST', data: { phone, type } }))
    tips.value = ''
    $alert('短信发送成功，请不要告诉别人哦！')
    countDown(Date.now() + 60_000)
  })

  return { canSend, totalTime, getSmsCode }
}
