import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { root } from './bundles.ts'
import { run } from './check.ts'

/** Only a release needs it, so it is fetched then, in this version. */
const PACKER = 'electron-builder@26.18.1'

/** Runs the packer with the settings of `app/electron-builder.mjs` and some more words. */
export async function packApp(...words: string[]): Promise<boolean> {
  const { devDependencies } = JSON.parse(await readFile(join(root, 'package.json'), 'utf8'))
  const settings = ['--projectDir', 'app', '--config', 'electron-builder.mjs']
  const packer = ['exec', '--yes', `--package=${PACKER}`, '--', 'electron-builder', ...settings]
  // Windows starts "npm" only through a shell, but npm says where its own script lies.
  const npm = process.env.npm_execpath
  const [program, ...first] = npm ? [process.execPath, npm] : ['npm']
  return run(program!, ...first, ...packer, `-c.electronVersion=${devDependencies.electron}`, ...words)
}
