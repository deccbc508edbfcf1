/*
 * Collects the licence texts of the packages that the app needs, directly or through others, into
 * one text. The search starts at the app's own `package.json` and follows each package's needs
 * from the folder it was found in; the result is sorted by name before the texts are read.
 */
import { existsSync } from 'node:fs'
import { readdir, readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { root } from './bundles.ts'

interface Package {
  readonly folder: string
  readonly name: string
  readonly version: string
  readonly license?: string
  readonly needs: readonly string[]
}

async function readPackage(folder: string): Promise<Package> {
  const { name, version, license, ...rest } = JSON.parse(await readFile(join(folder, 'package.json'), 'utf8'))
  // A name in both lists counts once. Peer dependencies are not followed.
  const needs = Object.keys({ ...rest.dependencies, ...rest.optionalDependencies })
  return { folder, name, version, license, needs }
}

/** Where a package finds another one; nothing when that belongs to another system. */
function folderOf(name: string, from: string): string | undefined {
  // The places run from the nearest `node_modules` outwards, so the first that exists wins, as
  // when Node itself looks. For a built-in module there are none, hence the empty list.
  const places = createRequire(join(from, 'package.json')).resolve.paths(name) ?? []
  return places.map((place) => join(place, name)).find((folder) => existsSync(folder))
}

/** Everything by others that an installed app contains, however it got there. */
async function packagesOfApp(): Promise<Package[]> {
  const app = join(root, 'app')
  const { devDependencies, dependencies } = JSON.parse(await readFile(join(app, 'package.json'), 'utf8'))
  // Keyed by folder, not by name: two versions of one package both count, and packages that need
  // each other do not keep the search going forever.
  const found = new Map<string, Package>()
  const waiting = Object.keys({ ...devDependencies, ...dependencies }).map((name) => ({ name, from: app }))
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const folder = folderOf(next.name, next.from)
    if (!folder || found.has(folder)) continue
    const one = await readPackage(folder)
    found.set(folder, one)
    waiting.push(...one.needs.map((name) => ({ name, from: folder })))
  }
  return [...found.values()].sort((one, other) => one.name.localeCompare(other.name))
}

async function licenceText({ folder, license }: Package): Promise<string> {
  const names = (await readdir(folder)).filter((name) => /^(?:licen[cs]e|copying|notice)/i.test(name)).sort()
  // A file that can't be read counts as empty and is dropped below. If no text is left, the
  // licence named in `package.json` stands in.
  const texts = await Promise.all(names.map((name) => readFile(join(folder, name), 'utf8').catch(() => '')))
  const text = texts.map((one) => one.trim()).filter(Boolean)
  return text.length > 0 ? text.join('\n\n') : `Licence: ${license ?? 'not stated by its authors'}`
}

/** The licences of everybody whose work the app contains, as one text that lies beside its own. */
export async function licencesOfOthers(): Promise<string> {
  const parts = await Promise.all(
    (await packagesOfApp()).map(async (one) => `${one.name} ${one.version}\n\n${await licenceText(one)}`),
  )
  return `${parts.join(`\n\n${'-'.repeat(80)}\n\n`)}\n`
}
