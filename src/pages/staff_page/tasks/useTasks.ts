import { computed, ref, watch } from 'vue'
import { $ajax, $alert, $store } from '../../../common'
import { certain } from '../../../common/certain'
import { sameId } from '../../../common/ids'
import { findRow, listOf, rowsOf } from '../../../common/lists'
import { latest } from '../../../common/once'
import { RequestFailed, type Reply } from '../../../common/request'
import { useMoved } from '../../../composables/useMoved'
import { usePagedList } from '../../../composables/usePagedList'
import { levels } from '../../../estate/codes'
import { onEvent } from '../../../platform/events'
import { usePage } from '../../../platform/pages'
import type { Paged } from '../../../types/lists'
import type { TaskWorker } from '../../../types/tasks'
import { postOf } from '../functions'
import type { TaskKind, TaskRow, TaskSource } from './kinds'

export interface TaskListProps {
  kind: TaskKind
  /** the member's own tasks; else those that wait for somebody */
  mine: boolean
  /** Raised whenever the list is to be loaded anew. */
  visits: number
  /** by which of `kind.states` the own tasks are filtered */
  state: number
}

/** One list of tasks, and what can be done with them: taken, given to a worker, finished. */
export function useTasks(props: TaskListProps) {
  // Each kind has lists of its own, so a change of the kind changes neither.
  const { kind, mine } = props
  const { after } = usePage()
  const keyOf = (row: TaskRow) => row[kind.key]!

  // ---- the list

  /** Only the first load of open tasks keeps the user waiting. */
  let showLoading = !mine

  async function ask({ url, data, whole, reversed }: TaskSource, choice: Record<string, unknown>): Promise<Reply<Paged<TaskRow>>> {
    const { rows, more } = await rowsOf($ajax<Paged<TaskRow>>({ url, data: whole ? undefined : { ...data, ...choice } }, showLoading))
    showLoading = false
    return { status: 200, message: '', data: { data: reversed ? rows.reverse() : rows, next_page_url: more && !whole ? 'next' : null } }
  }
  const askMine = (page: number, status?: number) => ask(kind.mine, { page, status })

  const list = usePagedList<TaskRow>((page) => (mine ? askMine(page, kind.states[props.state]?.[1]) : ask(kind.open, { page })), { id: kind.key })
  void list.reload()
  watch(
    () => props.visits,
    () => list.reload(),
  )
  watch(
    () => props.state,
    () => mine && list.reload({ clear: true }),
  )

  /** Others take tasks and new ones come; whoever has scrolled on stays there. */
  onEvent('refreshTasks', () => list.reload())

  const { moved, follow } = useMoved()
  follow(list)
  watch(list.rows, (rows) => {
    // Somebody else has taken what the head was about to give away.
    if (assigning.value && !rows.some((row) => keyOf(row) === keyOf(assigning.value!.row))) assigning.value = null
  })

  // ---- what can be done

  const post = (url: string, data: Record<string, unknown>) => $ajax({ url, method: 'POST', data }, false)

  /** The tasks that go on at this moment, or have done so and stay in the list until that has come anew. */
  const busy = ref<unknown[]>([])
  const isBusy = (row: TaskRow) => busy.value.includes(keyOf(row))

  /** Does something to a task, once at a time. After a refusal it has gone on meanwhile, and without an answer nobody knows. */
  async function act(row: TaskRow, request: () => Promise<Reply>, done: () => unknown) {
    if (isBusy(row)) return
    busy.value.push(keyOf(row))
    try {
      $alert((await request()).message)
    } catch (failure) {
      busy.value = busy.value.filter((key) => key !== keyOf(row))
      if (failure instanceof RequestFailed) void list.reload()
      throw failure
    }
    await done()
  }

  const take = certain(
    (row: TaskRow) => post(kind.grab, { [kind.key]: keyOf(row) }),
    (row) =>
      findRow(
        (page) => askMine(page),
        (own) => sameId(keyOf(own), keyOf(row)),
      ),
    '抢单成功',
  )
  const addRepair = (row: TaskRow) =>
    act(
      row,
      () => take(row),
      () => after(800, list.restart),
    )

  /** The task that a head is about to give to somebody, and who can do it. */
  const assigning = ref<{ row: TaskRow; workers: TaskWorker[] } | null>(null)
  const canAssign = computed(() => kind.assign && postOf($store.user_store.userInfo).job === levels.head)
  const workersFor = latest(({ hcid }: TaskRow) =>
    listOf($ajax<TaskWorker[] | null>({ url: kind.assign!.workers, data: hcid ? { job: hcid } : undefined }, false)),
  )
  async function choiceRepair(row: TaskRow) {
    const workers = await workersFor(row)
    if (workers.length) assigning.value = { row, workers }
    else $alert('暂无员工!')
  }
  function choiceRepairConfirm(uid: number) {
    const mine = assigning.value!
    const send = () => post(kind.assign!.url, { id: keyOf(mine.row), [kind.assign!.as]: uid })
    return act(mine.row, send, () => {
      // The head may have gone on to the next task.
      if (assigning.value === mine) assigning.value = null
      after(500, () => list.reload())
    })
  }

  const canFinish = (row: TaskRow) => Number(row.status ?? row.tag) === kind.finish?.at
  const repairFished = (row: TaskRow) =>
    act(
      row,
      () => post(kind.finish!.url, { id: keyOf(row) }),
      () => list.reload(),
    )

  return { list, moved, isBusy, addRepair, assigning, canAssign, choiceRepair, choiceRepairConfirm, canFinish, repairFished }
}
