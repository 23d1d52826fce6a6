import { computed, inject, markRaw, nextTick, onScopeDispose, reactive, ref, shallowReactive, type Component, type InjectionKey } from 'vue'

/** The stack of live pages. The last one is on screen; those under it keep their state. */

/** The page table adds its paths here, so that a link to a page that doesn't exist is a type error. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface PageTable {}
export type Route = `/${keyof PageTable & string}`

export interface WindowOptions {
  title?: string
  /** The system title bar: white unless said otherwise. */
  bar?: 'hidden' | 'lightGrey' | 'grey' | 'green' | 'orange' | 'transparent'
  button?: { text?: string; icon?: 'share'; color?: string }
  pullDown?: true
  /** How near the end of the page counts as reached, in px; 100 when absent. */
  bottom?: number
  banner?: 'push-two' | 'none'
  bounce?: false
  scrollBar?: false
  opens?: 'pop'
  /** These two are for the phone's web view, which owns the soft keyboard. */
  keyboard?: 'resize'
  keyboardBar?: false
}

type Handler = () => unknown
type HandlerKind = 'show' | 'hide' | 'back' | 'pullDown' | 'reachBottom' | 'barButton' | 'scroll'

export interface Page {
  id: number
  path: string
  options: Record<string, string>
  window: WindowOptions
  title: string
  buttonText: string
  /** The signs in the phone's status bar: dark ones, or light ones where a dark picture reaches up under it. */
  statusBar: 'dark' | 'light'
  /** what the light ones stand on */
  statusGround: string
  /** Opened by an address and not by a page, so it has nothing under it to go back to. */
  byAddress: boolean
  component: Component | null
  failure: 'unknown' | 'unloaded' | null
  scroller: HTMLElement | null
  handlers: Record<HandlerKind, Set<Handler>>
}

export type Query = Record<string, string | number | boolean | null | undefined>
type Loader = () => Promise<{ default: Component }>

export interface PageSetup {
  table: Record<string, WindowOptions>
  loaders: Record<string, Loader>
  /** Fetches the loaders of the pages that aren't needed at the start. */
  moreLoaders?: () => Promise<Record<string, Loader>>
  entry: string
}

let setup: PageSetup = { table: {}, loaders: {}, entry: '' }
let lastId = 0
const loaded = new Map<string, Component>()

export const stack = shallowReactive<Page[]>([])
/** How the last change of the stack moves on screen. */
export const motion = ref<'slide' | 'none'>('none')
export const topPage = () => stack[stack.length - 1]

// ---- opening and closing

export function openPage(route: Route, query?: Query) {
  changeStack('slide', () => stack.push(makePage(route.slice(1), decodeQuery(query))))
}

/** Opens a page by its address, as the server writes it: "/pages/life/order_info?id=3". */
export function openAddress(address: string) {
  const { path, options } = readAddress(address)
  if (path) openPage(`/${path}` as Route, options)
}

/** Opens a page in the place of the top one, with the same way back. */
export function replacePage(route: Route, query?: Query) {
  const page = makePage(route.slice(1), decodeQuery(query))
  page.byAddress = Boolean(topPage()?.byAddress)
  changeStack('none', () => stack.splice(-1, 1, page))
}

/** Closes all pages and opens this one. */
export function relaunch(route: Route, query?: Query) {
  changeStack('none', () => stack.splice(0, Infinity, makePage(route.slice(1), decodeQuery(query))))
}

/** Closes the top page, or several; the lowest page stays, unless only an address had opened it. */
export function back(count = 1) {
  if (stack.length > 1) changeStack('slide', () => stack.splice(Math.max(1, stack.length - count)))
  else if (topPage()?.byAddress) relaunch(`/${setup.entry}` as Route)
}

/** The user's way back, by the back key or the title bar's arrow. A page may have one of its own. */
export function leavePage() {
  const page = topPage()
  if (page?.handlers.back.size) void run(page, 'back')
  else back()
}

export const canGoBack = () => stack.length > 1 || Boolean(topPage()?.byAddress)

function changeStack(move: 'slide' | 'none', change: () => void) {
  motion.value = move
  change()
  syncHistory()
}

function makePage(path: string, options: Record<string, string>): Page {
  const window = setup.table[path]
  const page: Page = reactive({
    id: ++lastId,
    path,
    options,
    window: window ?? {},
    title: window?.title ?? (window ? '首页' : ''),
    buttonText: window?.button?.text ?? '',
    statusBar: 'dark',
    statusGround: '#00855e',
    byAddress: false,
    component: null,
    failure: window ? null : 'unknown',
    scroller: null,
    handlers: {
      show: new Set(),
      hide: new Set(),
      back: new Set(),
      pullDown: new Set(),
      reachBottom: new Set(),
      barButton: new Set(),
      scroll: new Set(),
    },
  }) as Page
  if (window) void loadPage(page)
  return page
}

/** Fetches a page's code; what was fetched before is there at once. */
export async function loadPage(page: Page) {
  page.failure = null
  const ready = loaded.get(page.path)
  if (ready) {
    page.component = ready
    return
  }
  try {
    page.component = await fetchPage(page.path)
    if (!page.component) page.failure = 'unknown'
  } catch {
    page.failure = 'unloaded'
  }
}

async function fetchPage(path: string) {
  const load = setup.loaders[path] ?? (await setup.moreLoaders?.())?.[path]
  if (!load) return null
  const raw = markRaw((await load()).default)
  loaded.set(path, raw)
  return raw
}

/** Fetches the code of pages that are likely to open next, while the phone has nothing else to do. */
export function preloadPages(paths: readonly string[]) {
  loadWhenIdle(paths.filter((path) => !loaded.has(path)).map((path) => () => fetchPage(path)))
}

/** The same for other code, one piece after the other. */
export function loadWhenIdle(loads: readonly (() => Promise<unknown>)[]) {
  const waiting = [...loads]
  const next = () => {
    const load = waiting.shift()
    if (load) void load().then(whenIdle, () => undefined)
  }
  const whenIdle = () => ('requestIdleCallback' in window ? requestIdleCallback(next) : setTimeout(next, 200))
  whenIdle()
}

/** Runs the handlers that a page has for one of its moments, and waits for them. */
export function run(page: Page, kind: HandlerKind) {
  return Promise.allSettled([...page.handlers[kind]].map(async (handler) => handler())).then((ends) => {
    for (const end of ends) if (end.status === 'rejected') void Promise.reject(end.reason)
  })
}

/** The frame tells where its page scrolls. */
export function setScroller(page: Page, element: HTMLElement | null) {
  page.scroller = element
}

/** Whether the view has come as near to the end of the page as its window options ask. */
export function isAtEnd({ scroller, window }: Page) {
  return Boolean(scroller) && scroller!.scrollHeight - scroller!.scrollTop - scroller!.clientHeight <= (window.bottom ?? 100)
}

// ---- addresses

function decodeQuery(query: Query = {}): Record<string, string> {
  return Object.fromEntries(Object.entries(query).flatMap(([name, value]) => (value == null ? [] : [[name, String(value)]])))
}

const addressOf = (page: Page) => {
  const query = new URLSearchParams(page.options).toString()
  return `#/${page.path}${query && `?${query}`}`
}

function readAddress(address: string) {
  const [path = '', query] = address.replace(/^#?\/*/, '').split(/\?(.*)/s)
  return { path, options: Object.fromEntries(new URLSearchParams(query)) }
}

function pageAt(hash: string): Page {
  const { path, options } = readAddress(hash)
  const page = makePage(path || setup.entry, options)
  page.byAddress = page.path !== setup.entry
  return page
}

// ---- the back key

/*
 * Each back key takes the browser's history one entry down and closes one thing. The lowest entry is for when nothing is
 * left to close, as the next key leaves the app.
 *
 * So the entries above it are only steps for the key; which one the history stands on says nothing about the page. Keys
 * use them up, and the history then returns to those that it has left. Only what opens and taps make new ones, because
 * browsers pass over entries that no tap has made.
 */
const closers = shallowReactive<{ page?: Page; close: () => void }[]>([])
/** What the key closes first: something on the top page, or above all pages. */
const topCloser = () => closers.findLast(({ page }) => !page || page === topPage())
const countClosable = () => stack.length - 1 + Number(stack[0]!.byAddress) + closers.length
/** How many entries to have above the lowest: two at least, since the first may have been made without a tap. */
const countWanted = () => Math.max(2, countClosable())
/** The entry on which the history stands, counted from the lowest; and the highest. */
let standing = 0
let highest = 0
/** The entry to which the history is on its way, or on which a key's work holds it; nothing else moves it meanwhile. */
let awaited: number | null = null

/**
 * The back key runs `close` before it closes the page that is now on top, or before it closes any page.
 * Returns how to take that back.
 */
export function closeOnBack(close: () => void, over: 'page' | 'all' = 'page'): () => void {
  const closer = { page: over === 'page' ? topPage() : undefined, close }
  closers.push(closer)
  syncHistory()
  return () => {
    const index = closers.indexOf(closer)
    if (index >= 0) closers.splice(index, 1)
    syncHistory()
  }
}

/** Follows whatever has opened or closed. */
function syncHistory() {
  const page = topPage()
  if (awaited !== null || !page) return
  const closable = countClosable() > 0
  if (closable && !standing) addEntry()
  else if (!closable && standing) goToEntry(0)
  else history.replaceState(standing, '', addressOf(page))
}

function addEntry() {
  highest = ++standing
  history.pushState(standing, '', addressOf(topPage()!))
}

function goToEntry(entry: number) {
  awaited = entry
  history.go(entry - standing)
}

/** Runs before what the tap does, since some keep it to themselves, and after what it has opened. */
function onTap() {
  if (awaited === null && standing && standing < countWanted()) addEntry()
}

async function onPopState() {
  // WebKit's events lose the state when keys follow closely.
  const { state } = history
  if (state === null) {
    // An address typed by hand has put an entry on top.
    awaited = null
    highest = ++standing
    changeStack('none', () => stack.splice(0, Infinity, pageAt(location.hash)))
    return
  }
  const byKey = state < (awaited ?? standing)
  awaited = standing = state
  if (byKey) {
    const closer = topCloser()
    if (closer) closer.close()
    else leavePage()
    // What closes goes off the list of closers with the next rendering.
    await nextTick()
  }
  awaited = null
  const wanted = Math.min(countWanted(), highest)
  if (countClosable() && standing < wanted) goToEntry(wanted)
  else syncHistory()
}

/** Opens the page that the address names, or the entry page. */
export function startPages(options: PageSetup): () => void {
  setup = options
  const page = pageAt(location.hash)
  // Loaded anew on the lowest entry, the page had nothing to go back to before either.
  if (history.state === 0) page.byAddress = false
  standing = highest = Number(history.state) || 0
  awaited = null
  history.replaceState(standing, '')
  addEventListener('popstate', onPopState)
  addEventListener('click', onTap, true)
  addEventListener('click', onTap)
  changeStack('none', () => stack.splice(0, Infinity, page))
  return () => {
    removeEventListener('popstate', onPopState)
    removeEventListener('click', onTap, true)
    removeEventListener('click', onTap)
    stack.splice(0)
    closers.splice(0)
    loaded.clear()
  }
}

// ---- what a page sees

export const pageKey: InjectionKey<Page> = Symbol('page')

/**
 * The page that a component stands on: its options, its moments and its ways on.
 * The ways on work only while the page is on top, so neither a second tap nor a late timer moves the user twice.
 */
export function usePage() {
  const page = inject(pageKey)!
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let closed = false
  onScopeDispose(() => {
    closed = true
    timers.forEach(clearTimeout)
  })

  const on = (kind: HandlerKind) => (handler: Handler) => {
    page.handlers[kind].add(handler)
    onScopeDispose(() => page.handlers[kind].delete(handler))
  }
  const onTop =
    <A extends unknown[]>(go: (...args: A) => void) =>
    (...args: A) => {
      if (topPage() === page) go(...args)
    }

  function after(delay: number, step: () => void) {
    if (closed) return () => {}
    const timer = setTimeout(() => {
      timers.delete(timer)
      step()
    }, delay)
    timers.add(timer)
    return () => {
      clearTimeout(timer)
      timers.delete(timer)
    }
  }

  return {
    options: page.options,
    isTop: computed(() => topPage() === page),
    /** Runs when the page opens and whenever it comes back to the top. */
    onShow: on('show'),
    onHide: on('hide'),
    /** Takes the place of going back when the user asks for that. */
    onBack: on('back'),
    /** The refresh indicator stays until the handler has finished. */
    onPullDown: on('pullDown'),
    onReachBottom: on('reachBottom'),
    onBarButton: on('barButton'),
    onScroll: on('scroll'),
    isAtEnd: () => isAtEnd(page),
    scrollTop: () => page.scroller?.scrollTop ?? 0,
    scrollTo: (top: number) => page.scroller?.scrollTo({ top }),
    setTitle: (text: string) => void (page.title = text),
    setStatusBar: (signs: Page['statusBar'], ground = '#00855e') => void Object.assign(page, { statusBar: signs, statusGround: ground }),
    setBarButton: (text: string) => void (page.buttonText = text),
    /** Runs once after the delay, unless the page has closed by then. */
    after,
    /** The same for the middle of an action: the code behind `await wait(1000)` doesn't run on a closed page. */
    wait: (delay: number) => new Promise<void>((resolve) => void after(delay, resolve)),
    openPage: onTop(openPage),
    openAddress: onTop(openAddress),
    replacePage: onTop(replacePage),
    relaunch: onTop(relaunch),
    back: onTop((count?: number) => back(typeof count === 'number' ? count : 1)),
  }
}
