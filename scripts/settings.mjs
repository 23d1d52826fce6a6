/** What each setting has to look like. An https page may not open http and ws; "/…" is an address on the app's own server. */
const address = [/^(https:\/\/[\w{]|\/(?!\/))\S*$/, 'has to begin with https://']
const secret = [/^[!-~]{16}$/, 'needs 16 ASCII characters']
const forms = {
  VITE_API_URL: address,
  VITE_FILE_URL: address,
  VITE_SOCKET_URL: [/^(wss:\/\/\w|\/(?!\/))\S*$/, 'has to begin with wss://'],
  VITE_SIGN_KEY: secret,
  VITE_SIGN_IV: secret,
  VITE_MAP_TILES: address,
}

/**
 * What is wrong with the settings of a build, which would otherwise only fail on people's phones.
 * @param {Record<string, string | undefined>} env
 */
export function wrongSettings(env) {
  const wrong = Object.entries(forms).flatMap(([name, [form, words]]) => (form.test(env[name] ?? '') ? [] : `${name} ${words}`))
  // Money and accounts that are made up must never reach a real server.
  if (env.VITE_STAND_INS && (env.MODE !== 'development' || env.VITE_API_URL !== '/'))
    wrong.push('VITE_STAND_INS is only for development with the stand-in back end')
  return wrong
}
