/**
 * Builds the bottom menu for each of three shells from short rows of label, tab code and picture
 * name. The row with 'shangpin' in 'business/tab' becomes an item with
 * /static/business/tab/shangpin_nor.png and /static/business/tab/shangpin_sel.png. The table holds
 * functions, not lists, so each call makes new items and a change to one menu doesn't reach the
 * next.
 */
export interface MenuItem {
  name: string
  /** the tab of the shell that this item opens */
  name_code: string
  icon: string
  select_icon: string
  size: string
}

export type ShellType = 'user' | 'business' | 'staff'

const menu = (folder: string, rows: [name: string, code: string, picture: string][]): MenuItem[] =>
  rows.map(([name, name_code, picture]) => ({
    name,
    name_code,
    icon: `/static/${folder}/${picture}_nor.png`,
    select_icon: `/static/${folder}/${picture}_sel.png`,
    size: 'small',
  }))

/** The bottom menu of each role's shell. */
export const menus: Record<ShellType, () => MenuItem[]> = {
  business: () =>
    menu('business/tab', [
      ['订单管理', 'home', 'home'],
      ['商品管理', 'management', 'shangpin'],
      ['店铺运营', 'order', 'lstore'],
      ['商家中心', 'my', 'user'],
    ]),
  user: () =>
    menu('footer_icon', [
      ['首页', 'home', 'home'],
      ['邻里', 'friend', 'lingl'],
      ['消息', 'publish', 'message'],
      ['生活', 'order', 'life'],
      ['我的', 'my', 'user'],
    ]),
  staff: () =>
    menu('staff/tab', [
      ['工作', 'work', 'work'],
      ['任务', 'task', 'renwu'],
      ['消息', 'publish', 'message'],
      ['我的', 'my', 'user'],
    ]),
}
