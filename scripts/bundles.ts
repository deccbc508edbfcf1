import { glob, readFile, writeFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { type BuildOptions, build, type Plugin } from 'esbuild'
import { LOCAL_DESIGN_RELEASE_ENABLED } from '../app/src/stream/frame-designer/release-switch.ts'

/** Stays out of the app while this release doesn't have it: the entries import it only when it does. */
const unreleased = LOCAL_DESIGN_RELEASE_ENABLED ? [] : ['./stream/frame-designer/*/index.ts']

export const root = join(import.meta.dirname, '..')
export const out = join(root, 'app', 'dist')

const SCRIPT = /\?script$/

/** One self-contained script text from a module: evaluating it leaves the module's exports in `hosted`. */
export async function bundleAsScript(file: string): Promise<string> {
  const result = await build({
    entryPoints: [file],
    bundle: true,
    write: false,
    format: 'iife',
    globalName: 'hosted',
    target: 'chrome130',
    minifySyntax: true,
    legalComments: 'none',
  })
  return result.outputFiles[0]!.text
}

/** `import text from './module.ts?script'` gives the module as a script that runs inside another page. */
const scriptText: Plugin = {
  name: 'script-text',
  setup(current) {
    current.onResolve({ filter: SCRIPT }, (found) => ({
      path: join(found.resolveDir, found.path.replace(SCRIPT, '')),
      namespace: 'script-text',
    }))
    current.onLoad({ filter: /.*/, namespace: 'script-text' }, async (found) => ({
      contents: await bundleAsScript(found.path),
      loader: 'text',
      watchFiles: [found.path],
    }))
  },
}

const EVERY_WEIGHT = '?every-weight'

/**
 * `@import 'a-typeface.css?every-weight'` takes a typeface of one weight for bold letters as it is. The browser would smear
 * it, as it has to do with letters of other scripts that come from a font without bold ones.
 */
const oneWeight: Plugin = {
  name: 'one-weight',
  setup(current) {
    current.onResolve({ filter: /\.css\?every-weight$/ }, async ({ path, ...found }) => ({
      ...(await current.resolve(path.replace(EVERY_WEIGHT, ''), found)),
      suffix: EVERY_WEIGHT,
    }))
    current.onLoad({ filter: /\.css$/ }, async ({ path, suffix }) => {
      if (suffix !== EVERY_WEIGHT) return undefined
      const sheet = await readFile(path, 'utf8')
      return { contents: sheet.replaceAll('font-weight: 400', 'font-weight: 100 900'), loader: 'css' }
    })
  },
}

const shared: BuildOptions = {
  bundle: true,
  sourcemap: 'linked',
  legalComments: 'none',
  logLevel: 'warning',
  plugins: [scriptText, oneWeight],
  loader: { '.svg': 'dataurl', '.html': 'text', '.woff2': 'file', '.woff': 'empty' },
  assetNames: '[name]',
}

const onNode: BuildOptions = {
  ...shared,
  platform: 'node',
  format: 'esm',
  target: 'node24',
  packages: 'bundle',
  external: ['electron', ...unreleased],
  banner: { js: "import { createRequire as __cr } from 'node:module'; const require = __cr(import.meta.url);" },
}

const inPreload: BuildOptions = {
  ...shared,
  platform: 'browser',
  format: 'cjs',
  external: ['electron'],
  outExtension: { '.js': '.cjs' },
}

/** Streaming software brings a browser of its own, which may be years behind the app's. */
const OLDEST_SOURCE = 'chrome103'

const inPage: BuildOptions = {
  ...shared,
  platform: 'browser',
  format: 'iife',
  target: 'chrome130',
  external: unreleased,
  // A page reads its whole script before it shows anything.
  minify: true,
}

const renderer = join(root, 'app/src/renderer.ts')

/** One sheet for the whole window: whatever page comes later, the order of its rules is that of the features. */
export async function buildWindowStyles(folder: string): Promise<void> {
  const { outputFiles } = await build({ ...inPage, entryPoints: [renderer], outdir: folder, write: false })
  const styles = outputFiles.filter(({ path }) => !/\.js(?:\.map)?$/.test(path))
  await Promise.all(styles.map(({ path, contents }) => writeFile(path, contents)))
}

async function entries(pattern: string): Promise<string[]> {
  const found: string[] = []
  for await (const file of glob(pattern, { cwd: root })) found.push(join(root, file))
  return found.sort()
}

function byName(files: string[]): Record<string, string> {
  return Object.fromEntries(files.map((file) => [basename(file, '.ts'), file]))
}

/** The reader of TikTok's LIVE page. An installed app has this folder among its resources, and loads it when it is needed. */
const tiktokReader = {
  folder: join(out, 'tiktok-direct'),
  adapter: join(root, 'app/src/chat/tiktok-live/main/reader-runtime.ts'),
  preload: join(root, 'app/src/chat/tiktok-live/preload/tiktok-page-preload.ts'),
}

/**
 * The app's bundles. A module whose name ends in "-page" and lies in an `overlay/` folder becomes the script of a
 * browser-source page, and one in "-worklet" what such a page hands to its audio thread; one that ends in "-worker" and
 * lies in a `worker/` folder becomes a child process; one that ends in "-preload" and lies in a `preload/` folder becomes
 * the preload script of a window of its own.
 */
export async function appBundles(): Promise<BuildOptions[]> {
  const preloads = (await entries('app/src/*/*/preload/*-preload.ts')).filter((file) => file !== tiktokReader.preload)
  const bundles: BuildOptions[] = [
    {
      ...onNode,
      entryPoints: [join(root, 'app/src/main.ts')],
      outdir: out,
      // What "main.ts" imports later is a file of its own, so that the browser starts before all of it is read.
      splitting: true,
      // The control center of an installed app is settled here; in development the environment names it at each start.
      define: { 'process.env.QIV_BUILT_FOR': JSON.stringify(process.env.QIV_API_BASE ?? '') },
    },
    { ...onNode, entryPoints: byName(await entries('app/src/*/*/worker/*-worker.ts')), outdir: join(out, 'worker') },
    // Sandboxed preload scripts load no module of their own and can't be ES modules.
    { ...inPreload, entryPoints: byName([join(root, 'app/src/bridge.ts'), ...preloads]), outdir: out },
    { ...inPreload, entryPoints: byName([tiktokReader.preload]), outdir: tiktokReader.folder },
    {
      ...onNode,
      entryPoints: { 'session-adapter': tiktokReader.adapter },
      outdir: tiktokReader.folder,
      // Beside the app nothing says that its scripts are modules.
      outExtension: { '.js': '.mjs' },
    },
    {
      ...inPage,
      entryPoints: [renderer],
      outdir: out,
      format: 'esm',
      // The first page is on screen before the scripts of the others run. Their styles are one sheet.
      splitting: true,
      // The window's page names them, so that they are read meanwhile.
      chunkNames: '[name]',
      loader: { ...shared.loader, '.css': 'empty' },
    },
    {
      ...inPage,
      target: OLDEST_SOURCE,
      entryPoints: byName(await entries('app/src/*/*/overlay/*-{page,worklet}.ts')),
      outdir: join(out, 'overlay'),
    },
  ]
  return bundles.filter(({ entryPoints = [] }) => Object.keys(entryPoints).length > 0)
}

/** The stand-ins for development: the desktop shell, the control center and a voice. They never reach an installer. */
export async function standInBundles(): Promise<BuildOptions[]> {
  return [
    {
      ...onNode,
      entryPoints: { 'chromium-shell': join(root, 'packages/chromium-shell/src/start.ts') },
      outdir: join(root, 'dist'),
      splitting: true,
      // Under the same name each time, since what lies in this folder stays there.
      chunkNames: 'chromium-shell-[name]',
    },
    {
      ...onNode,
      entryPoints: {
        'control-center': join(root, 'packages/control-center/src/start.ts'),
        'test-recognizer': join(root, 'packages/control-center/src/test-recognizer.ts'),
        'espeak-ng': join(root, 'packages/test-voice/src/espeak-ng.ts'),
      },
      outdir: join(root, 'dist'),
    },
  ]
}
