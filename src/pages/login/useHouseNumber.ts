import { computed, ref } from 'vue'
import type { Estate } from '../../types/units'

/** The number of a house: its building, unit, floor and room, each on a wheel as long as the estate has them. */
export function useHouseNumber(estate: () => Estate | undefined) {
  const labels = [(building: number) => `${building}栋`, (unit: number) => `${unit}单元`, (floor: number) => `${floor}楼`, (room: number) => `0${room}号`]
  const columns = computed(() => {
    const { dong = 0, unit = 0, floor = 0, room = 0 } = estate() ?? {}
    return [dong, unit, floor, room].map((length, column) => Array.from({ length }, (_, value) => ({ text: labels[column]!(value + 1), value })))
  })

  /** Where the wheels stand. */
  const positions = ref([0, 0, 0, 0])
  const isChosen = ref(false)

  function choose(picked: number[]) {
    positions.value = labels.map((_, column) => Math.max(0, picked[column] ?? 0))
    isChosen.value = true
  }
  const clear = () => (isChosen.value = false)

  const text = computed(() => (isChosen.value ? labels.map((label, column) => label(positions.value[column]! + 1)).join('') : ''))
  /** What the server takes. */
  const address = computed(() => {
    if (!isChosen.value) return { zone: '', floor: 0 }
    const [building, unit, floor, room] = positions.value.map((position) => position + 1) as [number, number, number, number]
    // The server's numbers have this zero by the unit, not by the room.
    return { zone: `${building}-${unit}-${floor}${unit <= 10 ? '0' : ''}${room}`, floor }
  })

  return { columns, positions, choose, clear, text, address }
}
