/*
 * Turns the clips of one folder into a TypeScript source that gives the length and SHA-256 digest
 * of each. The files are read side by side, and the finished text replaces the old list in one
 * write.
 */
import { createHash } from 'node:crypto'
import { readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { root } from '../bundles.ts'

export const clipFolder = join(root, 'app/assets/extra-life-media')
const list = join(root, 'app/src/support/extra-life/clip-files.ts')

/** Writes down how long each clip's file is and its digest, which the app checks before it copies one. */
export async function listClips(): Promise<void> {
  // Sorted, so that the same clips give the same text. `Promise.all` keeps this order, whichever
  // file is read first.
  const names = (await readdir(clipFolder)).filter((name) => /\.(?:webm|mp4|png)$/.test(name)).sort()
  const lines = await Promise.all(
    names.map(async (name) => {
      const content = await readFile(join(clipFolder, name))
      const sha256 = createHash('sha256').update(content).digest('hex')
      return `  '${name}': {\n    bytes: ${content.length},\n    sha256: '${sha256}',\n  },\n`
    }),
  )
  const head = '/** The files as they ship. Written by `npm run script list-extra-life-media.ts`. */\n'
  await writeFile(list, `${head}export const clipFiles = {\n${lines.join('')}} as const\n`)
}
