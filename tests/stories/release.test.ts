import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { globSync } from 'tinyglobby'
import { expect, inject, onTestFinished, test } from 'vitest'
import { wrongSettings } from '../../scripts/settings.mjs'
import { build } from './build'

const settings = {
  VITE_API_URL: 'https://api.example.com',
  VITE_FILE_URL: 'https://files.example.com',
  VITE_SOCKET_URL: 'wss://api.example.com/socket/',
  VITE_SIGN_KEY: 'qW7zRt2mKp9xLv4s',
  VITE_SIGN_IV: 'Hn5bYc8dJf3gTk6a',
  VITE_MAP_TILES: 'https://tiles.example.com/{z}/{x}/{y}.png',
}

test('the map may come from several servers', () => {
  expect(wrongSettings({ ...settings, VITE_MAP_TILES: 'https://{s}.tiles.example.com/{z}/{x}/{y}.png' })).toEqual([])
})

test.each([
  ['VITE_API_URL', 'api.example.com'],
  ['VITE_API_URL', 'https://'],
  ['VITE_FILE_URL', 'http://files.example.com'],
  ['VITE_SOCKET_URL', 'ws://api.example.com/socket/'],
  ['VITE_SIGN_KEY', 'qW7zRt2mKp9xLv4'],
  ['VITE_SIGN_IV', ''],
  ['VITE_STAND_INS', 'yes'],
])('%s can’t be “%s”', (name, value) => {
  // Exactly one message may come, and it must name the changed setting.
  expect(wrongSettings({ ...settings, [name]: value })).toEqual([expect.stringContaining(name)])
})

test('wrong settings end the build', async () => {
  await expect(build('production', { ...settings, VITE_SIGN_KEY: 'short' })).rejects.toThrow('VITE_SIGN_KEY needs 16')
})

/** Which parts of the stand-ins a build has. */
function standIns(folder: string) {
  // Looks for texts and paths, because these survive minifying while the names of functions don't.
  const code = globSync('assets/*.js', { cwd: folder, absolute: true })
    .map((file) => readFileSync(file, 'utf8'))
    .join()
  return { cashier: code.includes('/cashier/'), wechat: code.includes('微信用户'), pictures: existsSync(join(folder, 'static/seed')) }
}

test('a release has no stand-ins', async () => {
  const { folder, remove } = await build('production', settings)
  // Registered before the checks, so the folder goes even when one of them fails.
  onTestFinished(remove)
  expect(standIns(folder)).toEqual({ cashier: false, wechat: false, pictures: false })
  // The counterpart: without it, a search that finds nothing anywhere would pass as well.
  expect(standIns(inject('app'))).toEqual({ cashier: true, wechat: true, pictures: true })
})
