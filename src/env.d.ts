/// <reference types="vite/client" />

interface ImportMetaEnv {
  readonly VITE_API_URL: string
  readonly VITE_FILE_URL: string
  readonly VITE_SOCKET_URL: string
  readonly VITE_SIGN_KEY: string
  readonly VITE_SIGN_IV: string
  readonly VITE_MAP_TILES: string
  /**
   * Set while stand-ins answer for what only a registered app has of its phone: payment channels, WeChat, the push
   * service, and codes typed into the scanner that nobody could read off. Each asks for this setting right where it
   * begins, so that a release leaves its code out; what isn't connected fails there.
   */
  readonly VITE_STAND_INS?: string
  readonly VITE_COMMERCIAL_STREET?: string
  readonly VITE_STORAGE_ESTATE?: string
  readonly VITE_OPERATOR_NAME?: string
  readonly VITE_OPERATOR_LICENCE?: string
  readonly VITE_SERVICE_PHONE?: string
  readonly VITE_SERVICE_EMAIL?: string
}

/** The app's version name, from package.json. */
declare const __VERSION__: string
