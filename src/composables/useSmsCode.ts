/*
 * Checks the phone number and the caller's further conditions, requests a code, then starts the
 * countdown; complaints go through the form's own tips.
 */
import { $ajax, $alert, $api } from '../common'
import { passes, type Check } from '../common/checks'
import { once } from '../common/once'
import { regMobile } from '../common/checks'
import { useCountDown } from './useCountDown'
import type { Tips } from './useTips'

/** Sends SMS codes, one a minute; the button's text counts down. */
export function useSmsCode(type: 'pwd' | 'reg', { tips, tell, showRefusal }: Tips) {
  const { ready: canSend, title: totalTime, start } = useCountDown()

  const getSmsCode = once(async (phone: string, further: Check[] = []) => {
    const wrongPhone: Check = [!regMobile(phone), '对不起，您输入的手机号码不正确，请重新输入。', '手机号码不正确，请重新输入。']
    if (!canSend.value || !passes([wrongPhone, ...further], tell)) return
    // A failed request throws here, so the steps below are skipped: the tips line keeps its
    // message and no countdown delays another try.
    await showRefusal($ajax({ url: $api.sendCode, method: 'POST', data: { phone, type } }))
    tips.value = ''
    $alert('短信发送成功，请不要告诉别人哦！')
    start(60)
  })

  return { canSend, totalTime, getSmsCode }
}
