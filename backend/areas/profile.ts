/*
 * Lets users prove their name, hand in a photo for the doors, bind an e-mail address and keep
 * emergency contacts. Name and photo go into `extend` on the account, and the photo is refused
 * until the name has been accepted. Binding an address takes two calls that share `mailCodes`: the
 * first stores a code, the second uses it up. Contacts are looked up by id and owner together.
 */
import { Answer, type Core } from '../core'
import { Refusal } from '../refusal'

/** Somebody whom the property calls when it can't reach the user. */
interface Contact {
  id: number
  uid: number
  username: string
  phone: string
}

/** What users tell of themselves beyond their account: who they are, where mail reaches them and whom to call. */
export function profileArea(core: Core) {
  core.post('/api/member/user/audit', ({ user, params }) => {
    if (user.is_audited === 1) throw new Refusal('您已通过实名认证')
    const [real_name, id_card] = [params.text('real_name').trim(), params.text('id_card')]
    // Takes 15 digits, or 17 digits followed by a digit or a capital X, and no leading zero. It
    // checks the form, not the check digit.
    if (!real_name || !/^[1-9]\d{14}(\d\d[\dX])?$/.test(id_card)) throw new Refusal('姓名或身份证号不正确')
    user.is_audited = 1
    // The spread keeps whatever else `extend` already holds.
    user.extend = { ...user.extend, real_name, id_card }
    return new Answer('认证成功')
  })

  /** The photo by which the estate's doors are to know a resident. */
  core.post('/api/system/access_control/audit', ({ user, params }) => {
    if (user.is_audited !== 1) throw new Refusal('请先完成实名认证')
    if (!params.has('photo')) throw new Refusal('请先上传人脸照片')
    user.extend = { ...user.extend, photo: params.text('photo') }
    return new Answer('提交成功，审核后即可刷脸通行')
  })

  // ---- e-mail: a code proves one address of one user

  const mailCodes = new Map<string, { code: string; until: number }>()

  core.post('/api/member/user/send_email_code', ({ user, params }) => {
    const email = params.text('email')
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new Refusal('邮箱地址不正确')
    // Padding keeps six characters: 42 becomes 000042.
    const code = String(crypto.getRandomValues(new Uint32Array(1))[0]! % 1_000_000).padStart(6, '0')
    // The key joins user and address, so a code can't bind another address or serve another user.
    // Asking again replaces the earlier code.
    mailCodes.set(`${user.uid} ${email}`, { code, until: core.now() + 600_000 })
    core.log(`Mail to ${email}: ${code}`)
    return new Answer('验证码已发送至您的邮箱')
  })

  core.post('/api/member/user/bind_email', ({ user, params }) => {
    const email = params.text('email')
    const key = `${user.uid} ${email}`
    const sent = mailCodes.get(key)
    // If nothing was sent, `sent?.code` is undefined and differs from any text, so the refusal
    // comes before `sent.until` is read.
    if (sent?.code !== params.text('code') || sent.until < core.now()) throw new Refusal('验证码不正确或已过期')
    // A code works once.
    mailCodes.delete(key)
    user.email = email
    return new Answer('绑定成功')
  })

  // ---- emergency contacts

  const contacts: Contact[] = [
    { id: 1, uid: 101, username: '林建平', phone: '13900001188' },
    { id: 2, uid: 101, username: '周敏（楼下邻居）', phone: '13700002266' },
  ]
  // Counts on separately because contacts can be deleted: after removing contact 1 of 2, the
  // length plus one would give 2 a second time.
  let lastId = contacts.length

  function ownContact(uid: number, id: number) {
    const contact = contacts.find((each) => each.id === id && each.uid === uid)
    if (!contact) throw new Refusal('没有找到该联系人')
    return contact
  }

  core.get('/api/member/user/emergency_list', ({ user }) => contacts.filter(({ uid }) => uid === user.uid))

  /** Without an id it adds a contact. */
  core.post('/api/member/user/emergency_change', ({ user, params }) => {
    const values = { username: params.text('username'), phone: params.text('phone') }
    if (!/^1\d{10}$/.test(values.phone)) throw new Refusal('手机号码不正确')
    if (params.has('id')) {
      // Only name and phone are replaced; id and owner stay.
      Object.assign(ownContact(user.uid, params.number('id')), values)
      return new Answer('修改成功')
    }
    contacts.push({ id: ++lastId, uid: user.uid, ...values })
    return new Answer('添加成功')
  })

  core.post('/api/member/user/emergency_del', ({ user, params }) => {
    // `ownContact` throws when nothing matches, so `indexOf` can't yield -1 here, which would make
    // `splice` remove the last contact.
    contacts.splice(contacts.indexOf(ownContact(user.uid, params.number('id'))), 1)
    return new Answer('删除成功')
  })

  return { contacts, mailCodes }
}
