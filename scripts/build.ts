import { cp, mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import { appBundles, out, root, standInBundles } from './bundles.ts'

export async function buildAll(): Promise<void> {
  await rm(out, { recursive: true, force: true })
  await mkdir(out, { recursive: true })
  const bundles = [...(await appBundles()), ...(await standInBundles())]
  await Promise.all([
    ...bundles.map((options) => build(options)),
    cp(join(root, 'app/src/index.html'), join(out, 'index.html')),
    cp(join(root, 'app/assets'), join(out, 'assets'), { recursive: true }),
    cp(join(root, 'LICENSE'), join(out, 'LICENSE.txt')),
  ])
}

if (process.argv[1] === import.meta.filename) await buildAll()
