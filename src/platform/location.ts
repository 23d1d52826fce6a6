/** Where the phone is, in WGS-84; rejects without permission or without a position. */
export async function locate(): Promise<{ lng: number; lat: number }> {
  const { coords } = await new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, reject, { timeout: 10_000, maximumAge: 60_000 }),
  )
  return { lng: coords.longitude, lat: coords.latitude }
}

/** Whether the app may know the position; asks the user when that is still open. */
export const mayLocate = (): Promise<boolean> =>
  locate().then(
    () => true,
    (error: GeolocationPositionError) => error.code !== error.PERMISSION_DENIED,
  )
