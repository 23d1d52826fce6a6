/*
 * Mounts the map as the only page of a small app and checks that it reports a new middle after the
 * user's move but not after a change of its centre from outside, and that the phone's position
 * arrives in the map's coordinates.
 */
import { expect, test, vi } from 'vitest'
import { h, shallowRef } from 'vue'
import MapView from '../src/components/map/MapView.vue'
import { locateOnMap, type Position } from '../src/platform/location'
import { launchWith } from './launch'

test('the map tells of its middle only when the user has moved it', async () => {
  const centre = shallowRef<Position>({ lng: 121.47, lat: 31.23 })
  const moved = vi.fn()
  await launchWith({ 'pages/map': () => () => h(MapView, { centre: centre.value, pin: true, onMoved: moved }) })
  const map = await vi.waitFor(() => document.querySelector<HTMLElement>('.leaflet-container') ?? Promise.reject(new Error('no map')))
  centre.value = { lng: 121.48, lat: 31.2 }
  await vi.waitFor(() => expect(map.querySelector('img')?.src).toMatch(/\/tiles\/18\//))
  // The tiles have loaded for the new centre by now, so an event caused by the change would have
  // come.
  expect(moved).not.toHaveBeenCalled()

  map.focus()
  // The arrow key pans the map to the right: the longitude grows past 121.48 while the latitude
  // stays the same to about four decimals.
  map.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', keyCode: 39, bubbles: true } as KeyboardEventInit))
  await vi.waitFor(() => expect(moved).toHaveBeenCalled())
  const [place] = moved.mock.lastCall as [Position]
  expect(place.lng).toBeGreaterThan(121.48)
  expect(place.lat).toBeCloseTo(31.2, 4)
})

test("the phone's position comes as the map has it", async () => {
  const { lng, lat } = await locateOnMap()
  expect([lng, lat].map((degrees) => degrees.toFixed(3))).toEqual(['121.475', '31.228'])
})
