import { execFile } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    /** the folder with the built app */
    app: string
  }
}

/** Builds the app as it is built for people's phones, with the settings of a mode and these. Rejects with what the build says. */
export async function build(mode: string, settings: Record<string, string> = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'halvora-'))
  const remove = () => rmSync(folder, { recursive: true, force: true })
  // The tests' own settings are no matter of the build.
  const env = Object.fromEntries(Object.entries(process.env).filter(([name]) => !name.startsWith('VITE')))
  const command = ['node_modules/vite/bin/vite.js', 'build', '--mode', mode, '--logLevel', 'error', '--outDir', folder, '--emptyOutDir']
  try {
    await promisify(execFile)(process.execPath, command, { env: { ...env, ...settings, NODE_ENV: 'production' } })
  } catch (error) {
    remove()
    throw error
  }
  return { folder, remove }
}

/** Builds the app once for all stories, with the stand-ins that they play with. */
export default async function buildApp({ provide }: TestProject) {
  const { folder, remove } = await build('development')
  provide('app', folder)
  return remove
}
