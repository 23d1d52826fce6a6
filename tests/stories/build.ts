import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  interface ProvidedContext {
    /** the folder with the built app */
    app: string
  }
}

/** Builds the app once for all stories, as it is built for people's phones. */
export default function buildApp({ provide }: TestProject) {
  const folder = mkdtempSync(join(tmpdir(), 'halvora-'))
  const { VITEST: _, ...env } = process.env
  const build = ['node_modules/vite/bin/vite.js', 'build', '--mode', 'development', '--logLevel', 'error', '--outDir', folder, '--emptyOutDir']
  execFileSync(process.execPath, build, { env: { ...env, NODE_ENV: 'production' }, stdio: 'inherit' })
  provide('app', folder)
  return () => rmSync(folder, { recursive: true, force: true })
}
