/*
 * Builds one module-wide array of seven estates through a small factory and looks them up by
 * `hid`; a lookup hands out the shared object itself, so a change to it is seen everywhere.
 */
import type { Estate } from '../src/types/units'

const estate = (hid: number, name: string, [dong, unit, floor, room]: [number, number, number, number], is_business = 0): Estate => ({
  hid,
  name,
  dong,
  unit,
  floor,
  room,
  is_business,
})

/** The app has rules of its own for the first four. */
export const estates: Estate[] = [
  estate(1, '海棠湾', [12, 3, 18, 4]),
  estate(2, '云栖里', [8, 2, 11, 2]),
  estate(3, '青禾苑', [16, 4, 6, 2]),
  estate(4, '松间府', [6, 2, 26, 4]),
  estate(5, '海棠商业街', [2, 1, 3, 12], 1),
  estate(6, '望江新城', [20, 2, 33, 4]),
  estate(7, '梧桐里', [9, 3, 7, 2]),
]

export const findEstate = (hid: number) => estates.find((estate) => estate.hid === hid)
/**
 * An unknown `hid` gives an empty string here, where `findEstate` gives undefined.
 */
export const estateName = (hid: number) => findEstate(hid)?.name ?? ''
