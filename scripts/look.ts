import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { startRunningApp } from './running-app.ts'

const SIZES = [
  { width: 1280, height: 800 },
  { width: 1920, height: 1080 },
]

/** `npm run look -- command connections`: pictures of these routes, from a computer that was just paired. */
const routes = process.argv.slice(2)
if (routes.length === 0) {
  console.error('Name the routes to look at, for example: npm run look -- command connections')
  process.exit(1)
}

const folder = join(root, '.run', 'look')
await mkdir(folder, { recursive: true })
await buildAll()
const app = await startRunningApp()
try {
  await app.pair()
  for (const route of routes) {
    await app.openPage(route)
    for (const size of SIZES) {
      await app.window.setViewportSize(size)
      await app.window.waitForTimeout(400)
      const path = join(folder, `${route}-${size.width}x${size.height}.png`)
      await app.window.screenshot({ path })
      console.log(path)
    }
  }
} finally {
  await app.close()
}
