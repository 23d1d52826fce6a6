/*
 * The payment lottery. The server decides the prize and counts the chances; where the ring stops says nothing about
 * the prize. The app that shows this page gives it the user's token and the server's address.
 */
const viewData = {
  title: '缴费有礼抽出惊喜',
  count: 0,
  /** whether the last prize has gone to the user's account */
  shiwu: false,
  popDes2: '工作人员将在3天内送货上门',
  popDes3: '已返回您的账户',
}

const $ = (selector) => document.querySelector(selector)
const cells = document.querySelectorAll('.cell')
/** The ring goes clockwise; these are its places in the order of the page. */
const ring = [0, 1, 2, 4, 7, 6, 5, 3]

// ---- what the app has handed over

/** The app writes the values as they are, so a "+" is a plus. */
function query(name) {
  const [, value = ''] = location.search.match(new RegExp(`[?&]${name}=([^&]*)`)) ?? []
  try {
    return decodeURIComponent(value)
  } catch {
    return value
  }
}

const token = query('token')

/** The token goes to the server that this page is from, and to no other. */
function ownServer(address) {
  try {
    return new URL(address).origin === location.origin ? address.replace(/\/$/, '') : location.origin
  } catch {
    return location.origin
  }
}
const base = ownServer(query('baseUrl'))

/** Answers the data that the server has sent, or the words of its refusal; neither when the answer got lost. */
async function ask(path) {
  try {
    const headers = { 'content-type': 'application/json;charset=UTF-8', 'api-token': token }
    const { status, message, data } = await (await fetch(base + path, { headers, signal: AbortSignal.timeout(30_000) })).json()
    // A refusal may carry an empty list.
    return data && !Array.isArray(data) ? { data } : { refusal: Number(status) === 200 ? undefined : message }
  } catch {
    return {}
  }
}
const readChances = async () => (await ask('/api/system/lottery/get_goods')).data

function showChances(count) {
  viewData.count = count
  $('.chances b').textContent = count
}

// ---- the ring

let position = 0
let spinning = false
let idle

function step() {
  for (const lamp of document.querySelectorAll('.blin')) lamp.classList.toggle('lit')
  cells[ring[position]].classList.remove('select')
  position = (position + 1) % 8
  cells[ring[position]].classList.add('select')
}

function startIdle() {
  clearInterval(idle)
  idle = setInterval(step, 1000)
}

/** Turns the ring, ever slower, to one of its open places; resolves when it stands. */
function spin() {
  clearInterval(idle)
  let steps = 1 + Math.floor(Math.random() * 8)
  steps += { 1: -1, 3: 2, 4: 1, 6: 1 }[(position + steps) % 8] ?? 0
  steps += 32
  for (let i = 1; i <= steps; i++) setTimeout(step, 2 * i * i)
  return new Promise((resolve) => setTimeout(resolve, 2 * steps * steps))
}

// ---- the draw

const wait = (time) => new Promise((resolve) => setTimeout(resolve, time))

function showPrize({ title, img, level }) {
  tell('')
  viewData.shiwu = Number(level) === 4
  $('.title').textContent = `获得${title}`
  $('.prize').src = base + img
  $('.tip').textContent = viewData.shiwu ? viewData.popDes3 : viewData.popDes2
  clearInterval(idle)
  $('.pop').hidden = false
  $('.close').focus()
}

const tell = (words) => void ($('.told').textContent = words)

/** The chances before a draw whose answer got lost, until the server tells how many there are now. */
let doubted = 0
/** Tells of that draw what can be known: whether a chance is gone. */
function tellDoubted(chances) {
  if (!doubted) return
  if (!chances) return tell('网络异常，暂未收到抽奖结果')
  tell(
    Number(chances.is_lottery) < doubted
      ? '抽奖机会已使用，但未收到抽奖结果。奖品会返回您的账户，或由工作人员送货上门'
      : '未收到上次抽奖的结果，您的抽奖机会没有减少',
  )
  doubted = 0
}

let asking = false
async function start() {
  if (asking || spinning) return
  asking = true
  const chances = await readChances()
  asking = false
  tellDoubted(chances)
  if (!(Number(chances?.is_lottery) >= 1)) return
  spinning = true
  showChances(Number(chances.is_lottery) - 1)

  const draw = ask('/api/system/lottery/get_reward')
  await spin()
  await wait(1000)
  // A late answer shows its prize when it comes.
  const waiting = setTimeout(startIdle)
  const { data: prize, refusal } = await draw
  clearTimeout(waiting)
  spinning = false
  if (prize) return showPrize(prize)
  startIdle()
  if (refusal === undefined) doubted = Number(chances.is_lottery)
  const left = await readChances()
  if (spinning) return
  if (left) showChances(left.is_lottery)
  tellDoubted(left)
  if (refusal) tell(refusal)
}

// ---- the page

function fitWidth() {
  document.documentElement.style.fontSize = `${document.documentElement.clientWidth / 10}px`
}

function hangLamps() {
  const places = [...Array(9)].flatMap((_, i) => [[i / 8, 0], [i / 8, 1]]).concat([...Array(7)].flatMap((_, i) => [[0, (i + 1) / 8], [1, (i + 1) / 8]]))
  for (const [x, y] of places) {
    const lamp = document.createElement('i')
    lamp.className = `blin${Math.round((x + y) * 8) % 2 ? ' lit' : ''}`
    lamp.style.cssText = `left: ${4 + x * 92}%; top: ${y * 100}%`
    $('.lamps').append(lamp)
  }
}

document.title = viewData.title
fitWidth()
addEventListener('resize', fitWidth)
hangLamps()
startIdle()
$('.go').addEventListener('click', start)
$('.close').addEventListener('click', () => {
  $('.pop').hidden = true
  startIdle()
})
const chances = await readChances()
if (chances && !spinning) showChances(chances.is_lottery)
