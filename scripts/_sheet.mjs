/*
 * Shows the PNG files named after the first argument side by side in one browser page, and writes
 * a screenshot of that page to the path in the first argument.
 */
import { readFileSync } from 'node:fs'
import { openPhone } from './browser.mjs'
const [out, ...files] = process.argv.slice(2)
const { browser } = await openPhone()
/**
 * Each file gets a column of 400 px, which is 390 for the picture and 10 for the gap: three files
 * make 1200.
 */
const context = await browser.newContext({ viewport: { width: files.length * 400, height: 850 }, deviceScaleFactor: 1 })
const page = await context.newPage()
await page.setContent(`<body style="margin:0;display:flex;gap:10px;background:#888">${files.map((f) => `<img style="width:390px" src="data:image/png;base64,${readFileSync(f).toString('base64')}">`).join('')}`)
await page.screenshot({ path: out })
await browser.close()
process.exit(0)
