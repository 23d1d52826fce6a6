import type { Component } from 'vue'
import type { HeaderOption } from '../header/header-nav.vue'

/** One tab of a role's shell, under the code that the role's menu (`store/menus`) gives it. */
export interface ShellTab {
  /** A tab loads its code when it first opens or the phone is idle; `page` comes with the shell, so that both are drawn at once. */
  load?: () => Promise<{ default: Component }>
  page?: Component
  /** The title bar. It follows what the function reads, and is made anew whenever the tab opens. Without it the tab draws its own top. */
  header?: () => HeaderOption
  /** The title bar lies clear over the tab's dark picture, and takes this colour over what scrolls up under it. */
  over?: string
  /** What the two areas of the title bar do, and its search field. */
  left?: () => unknown
  right?: () => unknown
  search?: () => unknown
}

export type ShellTabs = Record<string, ShellTab>
