import { createHash } from 'node:crypto'
import { cp, mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { build } from 'esbuild'
import { inlinePreviewScript } from '../app/src/stream/overlay-widgets/window/preview/preview-script.ts'
import { appBundles, buildWindowStyles, bundleAsScript, out, root, standInBundles } from './bundles.ts'
import { licencesOfOthers } from './licences.ts'

const previewStage = join(root, 'app/src/stream/overlay-widgets/window/preview/preview-stage.ts')

/** The window's page, whose content policy lets one inline script run and no other, and its styles. */
export async function buildPage(folder: string): Promise<void> {
  await buildWindowStyles(folder)
  const page = await readFile(join(root, 'app/src/index.html'), 'utf8')
  const script = inlinePreviewScript(await bundleAsScript(previewStage))
  const hash = createHash('sha256').update(script).digest('base64')
  await writeFile(join(folder, 'index.html'), page.replace('sha256-preview', `sha256-${hash}`))
}

export async function buildAll(): Promise<void> {
  await rm(out, { recursive: true, force: true })
  await mkdir(out, { recursive: true })
  const bundles = [...(await appBundles()), ...(await standInBundles())]
  await Promise.all([
    ...bundles.map((options) => build(options)),
    buildPage(out),
    cp(join(root, 'app/assets'), join(out, 'assets'), { recursive: true }),
    cp(join(root, 'LICENSE'), join(out, 'LICENSE.txt')),
  ])
}

// An installer takes what "npm run build" leaves. The other scripts build for themselves, again and again.
if (process.argv[1] === import.meta.filename) {
  await buildAll()
  await writeFile(join(out, 'LICENSES-OF-OTHERS.txt'), await licencesOfOthers())
}
