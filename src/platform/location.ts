/** In degrees. */
export interface Position {
  lng: number
  lat: number
}

/** Where the phone is, in WGS-84; rejects without permission or without a position. */
export async function locate(): Promise<Position> {
  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, { timeout: 10_000, maximumAge: 60_000 }),
  )
  return { lng: coords.longitude, lat: coords.latitude }
}

/** The same in GCJ-02, as maps in China and the rules for punching in have it. */
export async function locateOnMap(): Promise<Position> {
  const [{ default: gcoord }, { lng, lat }] = await Promise.all([import('gcoord'), locate()])
  const [mapLng, mapLat] = gcoord.transform([lng, lat], gcoord.WGS84, gcoord.GCJ02)
  return { lng: mapLng, lat: mapLat }
}

/** Whether the app may know the position; asks the user when that is still open. */
export const mayLocate = (): Promise<boolean> =>
  locate().then(
    () => true,
    (error: GeolocationPositionError) => error.code !== error.PERMISSION_DENIED,
  )
