/** Saves a picture where the phone keeps its pictures; answers whether that worked. */
export async function saveToAlbum(address: string): Promise<boolean> {
  try {
    const response = await fetch(address)
    if (!response.ok) return false
    const url = URL.createObjectURL(await response.blob())
    const link = document.createElement('a')
    link.href = url
    link.download = address.split('/').pop()!
    link.click()
    setTimeout(() => URL.revokeObjectURL(url), 60_000)
    return true
  } catch {
    return false
  }
}
