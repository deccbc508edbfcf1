import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from '../build.ts'
import { root } from '../bundles.ts'
import { type RunningApp, startRunningApp } from '../running-app.ts'

/** The two sizes in which the window is judged. A visit goes on in the smaller one. */
const SIZES = [
  { width: 1920, height: 1080 },
  { width: 1280, height: 800 },
]

export interface AppPictures {
  app: RunningApp
  /** Takes the window in both sizes, once it had a moment to settle in each. */
  take(picture: string, settles?: number): Promise<void>
  /** The file of a picture with this name, for what is taken in another way. */
  fileOf(picture: string): string
}

/**
 * Builds and starts the whole app for a visit that takes pictures of it. They land in `.run/NAME`, and beside them the last
 * thing that was seen, also when the visit found no way on.
 */
export async function photographApp(
  name: string,
  visit: (pictures: AppPictures) => Promise<void>,
  environment: Record<string, string> = {},
): Promise<void> {
  const folder = join(root, '.run', name)
  const fileOf = (picture: string) => join(folder, `${picture}.png`)
  await mkdir(folder, { recursive: true })
  await buildAll()
  const app = await startRunningApp({ environment })

  async function take(picture: string, settles = 600): Promise<void> {
    for (const size of SIZES) {
      await app.window.setViewportSize(size)
      await app.window.waitForTimeout(settles)
      await app.window.screenshot({ path: fileOf(`${picture}-${size.width}`) })
    }
  }

  try {
    await visit({ app, take, fileOf })
  } finally {
    await app.window.screenshot({ path: fileOf('last') }).catch(() => {})
    await app.close()
    console.log(`The pictures are in ${folder}.`)
  }
}
