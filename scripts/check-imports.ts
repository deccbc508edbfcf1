/*
 * Checks the imports of the TypeScript sources under `app/src` against the rules on how features
 * may lean on each other. Each file is read as text and searched with a pattern; its path alone
 * tells its group, feature and side, and each import is judged from the places at both ends. The
 * same pass collects who imports whom in two maps, one between features and one between the files
 * within a feature. Circles are looked for only after the last file, since one shows only when all
 * imports are known. Run directly, it prints the faults and exits with 1 if there are any.
 */
import { glob, readFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { root } from './bundles.ts'

const source = join(root, 'app', 'src')
/**
 * The first group holds the path of a static import or re-export, type-only ones included, and the
 * second that of a dynamic `import()` with a literal path. A path put together at run time isn't
 * seen.
 */
const IMPORT =
  /^\s*(?:import\s*|(?:import|export)\b[^'"]*?\bfrom\s*)['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/gm

type Side = 'root' | 'main' | 'worker' | 'preload' | 'window' | 'overlay' | 'entry'

/** Where features stand. A new one goes into the group that its line describes; `base` alone needs no other group. */
export const GROUPS: Readonly<Record<string, string>> = {
  base: 'the app itself: what every feature stands on, its window, its account and its own settings',
  guide: 'leads a creator to their next step: Home, the platforms, and the list of all that there is',
  chat: 'reads, judges and shows what viewers write',
  voice: 'what the assistant says, and what it hears',
  support: 'what viewers give: alerts, gifts, rewards, and everything that counts them',
  community: 'what viewers take part in',
  evening: 'a stream from its start to its report',
  stream: 'what viewers see: projects, their pages, widgets and designs',
  broadcast: 'sends and records the stream without other software',
}

interface Place {
  group: string
  feature: string
  side: Side
  index: boolean
}

/**
 * `chat/tiktok-live/main/reader-runtime.ts` gives group `chat`, feature `tiktok-live` and side
 * `main`. A file right in the feature's folder is `root`, and one above it, such as `main.ts`, is
 * `entry`. The side is cast without a check, so a caller must look it up in `SIDES` before relying
 * on it.
 */
function placeOf(file: string): Place {
  const [group = '', feature = '', side, ...rest] = relative(source, file).split('/')
  if (!side) return { group: '', feature: '', side: 'entry', index: false }
  if (rest.length === 0) return { group, feature, side: 'root', index: false }
  return { group, feature, side: side as Side, index: rest.length === 1 && rest[0] === 'index.ts' }
}

/**
 * The key is the importing side, the list what it may import. It isn't mutual: a worker may use
 * `main` code, but `main` can't import a worker's.
 */
const SIDES: Record<Exclude<Side, 'entry'>, Side[]> = {
  root: ['root'],
  main: ['root', 'main'],
  worker: ['root', 'main', 'worker'],
  preload: ['root', 'preload'],
  window: ['root', 'window'],
  overlay: ['root', 'overlay'],
}

/** Says what is wrong with one import, or nothing. */
function importFault(from: string, wanted: string): string | undefined {
  const importer = placeOf(from)
  if (importer.side === 'entry') return undefined
  if (!wanted.startsWith('.')) {
    const onNode = importer.side === 'main' || importer.side === 'worker'
    const shell = wanted === 'electron' && importer.side !== 'preload'
    if (!onNode && (wanted.startsWith('node:') || shell)) return `${importer.side} code runs without "${wanted}"`
    return undefined
  }
  // The app's pictures belong to every side.
  if (wanted.endsWith('.svg')) return undefined
  const target = placeOf(join(dirname(from), wanted.replace(/\?script$/, '')))
  // A script for a hosted page is built on its own and imported as text, so it may lie beside whoever sends it.
  if (wanted.endsWith('?script')) return undefined
  if (target.side === 'entry') return 'features never import an entry'
  if (importer.group === 'base' && target.group !== 'base')
    return `every feature stands on base, so it needs none of them`
  if (!SIDES[importer.side].includes(target.side)) return `${importer.side} code never imports ${target.side} code`
  // Files of one feature reach each other directly. Across features only `main` and `window` ask
  // for the index; `root` files are open to others.
  const foreign = importer.feature !== target.feature
  if (foreign && (target.side === 'main' || target.side === 'window') && !target.index)
    return `another feature's ${target.side} side is reached through its index.ts`
  return undefined
}

type Imports = Map<string, Set<string>>

/** What leads back to itself through each other: none of it can be read, moved or left out alone. */
function circles(kind: string, imports: Imports): string[] {
  const reached = new Map([...imports.keys()].map((name) => [name, everythingBelow(name, imports)]))
  // A group is whatever a name reaches that also reaches it back. With a → b → a and c → a, both a
  // and b give "a b", which the set below makes one, while c gives nothing. A file that only
  // imports itself isn't reported.
  const groups = [...reached].flatMap(([name, below]) => {
    const group = [...below].filter((other) => reached.get(other)?.has(name))
    return group.length > 1 ? [group.sort().join(' ')] : []
  })
  return [...new Set(groups)].map((group) => `these ${kind} import each other in a circle: ${group}`)
}

function everythingBelow(name: string, imports: Imports): Set<string> {
  // The starting name isn't put in, so it turns up here only if some import leads back to it.
  // Skipping names already found is what ends the walk in a circle.
  const below = new Set<string>()
  const waiting = [name]
  for (let next = waiting.pop(); next !== undefined; next = waiting.pop()) {
    for (const imported of imports.get(next) ?? []) {
      if (below.has(imported)) continue
      below.add(imported)
      waiting.push(imported)
    }
  }
  return below
}

export async function importFaults(): Promise<string[]> {
  const faults: string[] = []
  const features: Imports = new Map()
  const files: Imports = new Map()
  const note = (imports: Imports, importer: string, imported: string) =>
    imports.set(importer, (imports.get(importer) ?? new Set()).add(imported))
  for await (const name of glob('**/*.ts', { cwd: source })) {
    // Tests, and the stand-ins that they share, reach wherever they must.
    if (/\.test\.ts$|(?:^|\/)fake-[^/]+$/.test(name)) continue
    const file = join(source, name)
    const place = placeOf(file)
    if (place.side !== 'entry' && !(place.group in GROUPS)) faults.push(`app/src/${name}: "${place.group}" is no group`)
    // Has to come before the imports are judged: `SIDES` has no list for an unknown side, and
    // `importFault` would throw on it.
    if (place.side !== 'entry' && !(place.side in SIDES)) {
      faults.push(`app/src/${name}: "${place.side}" is no side of a feature`)
      continue
    }
    for (const match of (await readFile(file, 'utf8')).matchAll(IMPORT)) {
      const wanted = match[1] ?? match[2] ?? ''
      const fault = importFault(file, wanted)
      if (fault) faults.push(`app/src/${name}: "${wanted}": ${fault}`)
      // Packages and entries take no part in circles. An import that crosses features is noted
      // between the features alone, so a circle of files across two features is reported as one of
      // features.
      if (!wanted.startsWith('.') || !place.feature) continue
      const target = join(dirname(file), wanted)
      const { feature } = placeOf(target)
      if (feature === place.feature) note(files, name, relative(source, target))
      else note(features, place.feature, feature)
    }
  }
  return [...faults, ...circles('features', features), ...circles('files', files)]
}

if (process.argv[1] === import.meta.filename) {
  const faults = await importFaults()
  for (const fault of faults) console.error(fault)
  process.exit(faults.length === 0 ? 0 : 1)
}
