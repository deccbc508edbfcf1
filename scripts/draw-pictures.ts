import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { root } from './bundles.ts'
import { openBrowser } from './open-browser.ts'

/** Draws the PNG beside each of our own vector pictures. Run it after changing one: `node scripts/draw-pictures.ts`. */

const SIZE = 256
const pictures = ['qiv-logo', 'qiv-mascot-transparent']

const browser = await openBrowser()
const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } })
for (const name of pictures) {
  const drawing = await readFile(join(root, 'app/assets', `${name}.svg`), 'utf8')
  await page.setContent(`<style>body { margin: 0 } svg { display: block; height: ${SIZE}px }</style>${drawing}`)
  await page.screenshot({ path: join(root, 'app/assets', `${name}.png`), omitBackground: true })
}
await browser.close()
