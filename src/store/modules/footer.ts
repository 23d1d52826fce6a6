/*
 * Sets the bottom menu, the page index and the new-message flag in the shared state; each menu
 * mutation replaces the former menu with a newly built one.
 */
import { menus } from '../menus'
import { state } from '../state'

export const footerMutations = {
  change_page(index: number) {
    state.footer_store.now_page_index = index
  },
  change_message_status(flag: boolean) {
    state.footer_store.new_message = flag
  },
  menu_4() {
    state.footer_store.footer_nav = menus.business()
  },
  menu_5() {
    state.footer_store.footer_nav = menus.user()
  },
  menu_6() {
    state.footer_store.footer_nav = menus.staff()
  },
}
