import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fireIceEdge, fireIceSize } from '@qiv/events/stream-looks/fire-ice'
import { picture } from '@qiv/events/stream-looks/paint'
import { designCollection } from '../app/src/stream/stream-design/design-collections.ts'
import { root } from './bundles.ts'
import { openBrowser } from './open-browser.ts'

/**
 * Draws the PNG beside each of our own vector pictures, and the material of Fire & Ice. Run it after changing one:
 * `npm run script draw-pictures.ts`.
 */

const SIZE = 256
const pictures = ['qiv-logo', 'qiv-mascot-transparent']

const browser = await openBrowser()
const page = await browser.newPage({ viewport: { width: SIZE, height: SIZE } })
for (const name of pictures) {
  const drawing = await readFile(join(root, 'app/assets', `${name}.svg`), 'utf8')
  await page.setContent(`<style>body { margin: 0 } svg { display: block; height: ${SIZE}px }</style>${drawing}`)
  await page.screenshot({ path: join(root, 'app/assets', `${name}.png`), omitBackground: true })
}

const [{ primary, secondary }] = designCollection('fire-ice')!.palettes
const large = await browser.newPage({ viewport: fireIceSize, deviceScaleFactor: 2 })
const { width, height } = fireIceSize
const drawing = picture(width, height, fireIceEdge(primary, secondary, 0.5)).slice('url("'.length, -'")'.length)
// The light of embers and ice, which would be too much work while a stream runs.
await large.setContent(`<style>
  body { margin: 0 }
  img { position: absolute }
  img + img { filter: blur(5px) contrast(1.5); mix-blend-mode: screen; opacity: 0.55 }
</style><img src="${drawing}"><img src="${drawing}">`)
await large.screenshot({ path: join(root, 'app/assets/stream-fire-ice.png'), omitBackground: true })
await browser.close()
