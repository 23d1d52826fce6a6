import { startApp } from '../app'
import type { WindowOptions } from '../platform/pages'
import './kit.css'

/**
 * Every component file in this folder is a page of the kit: bars.vue opens at /kit.html#/kit/bars.
 * It shows its components in all their states, one `<section class="state">` with an `<h2>` for each.
 * A box of the class `screen` holds fixed elements, as a page does.
 */
const sections = import.meta.glob<{ default: object }>('./*.vue')
const loaders = Object.fromEntries(Object.entries(sections).map(([file, load]) => [file === './Kit.vue' ? 'kit' : `kit/${file.slice(2, -4)}`, load]))
const table: Record<string, WindowOptions> = Object.fromEntries(Object.keys(loaders).map((path) => [path, { title: path }]))

startApp(document.getElementById('app')!, { table, loaders, entry: 'kit' })
