/** The estates that the app knows rules for. */
export const estates = [
  { hid: 1, name: '海棠湾' },
  { hid: 2, name: '云栖里' },
  { hid: 3, name: '青禾苑' },
  { hid: 4, name: '松间府' },
]

export const estateName = (hid: number) => estates.find((estate) => estate.hid === hid)?.name ?? ''
