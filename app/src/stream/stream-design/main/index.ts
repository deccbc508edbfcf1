import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Core, notFound } from '../../../base/core/main/index.ts'
import { FIRE_ICE_PICTURE } from '../apply-stream-design.ts'

/** Serves the picture from which the frames of one design are cut. */
export function serveDesignMaterial({ server, host }: Pick<Core, 'server' | 'host'>): void {
  const file = join(host.folders.app, 'assets', 'stream-fire-ice.png')
  server.get(FIRE_ICE_PICTURE, async () => {
    const body = await readFile(file).catch(() => undefined)
    return body ? { type: 'image/png', body } : notFound
  })
}
