/** Format, types, lint, and all tests in Chromium, some of them with the production build. Arguments go to vitest alone. */
import { spawnSync } from 'node:child_process'

const some = process.argv.slice(2)
const steps = some.length
  ? [['vitest', 'run', ...some]]
  : [
      ['biome', 'format', '.'],
      ['vue-tsc', '--noEmit'],
      ['eslint', '.', '--max-warnings=0'],
      ['vitest', 'run'],
    ]

for (const [command, ...args] of steps) {
  console.log(`\n> ${command} ${args.join(' ')}`)
  const { status } = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}
