import { askDialog } from './overlays'

/** The sign-in with the phone's WeChat, in two steps that the user can refuse one by one: who it is, and the name and face. */
interface Wechat {
  /** Answers the open id; rejects when there is none. */
  signIn: () => Promise<string>
  readProfile: () => Promise<{ nickName: string; avatarUrl: string }>
}

const notConnected = () => Promise.reject(new Error('WeChat is not connected'))

/** WeChat opens only for a registered app: its shell puts its service here. The stand-in asks in WeChat's place. */
export const wechat: Wechat = import.meta.env.VITE_STAND_INS
  ? {
      async signIn() {
        await allow('Halvora 申请使用您的微信账号')
        return 'oHv5t0kq3VnX8sLrW2yBdE7mPzJc'
      },
      async readProfile() {
        await allow('Halvora 申请获取您的微信昵称和头像')
        return { nickName: '微信用户', avatarUrl: `${location.origin}/static/seed/avatar/9.jpg` }
      },
    }
  : { signIn: notConnected, readProfile: notConnected }

async function allow(content: string) {
  if ((await askDialog({ title: '微信', content, left: '取消', right: '允许' })) !== 'right') throw new Error('refused by the user')
}
