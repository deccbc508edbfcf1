import { existsSync } from 'node:fs'
import { glob, mkdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { LOCAL_DESIGN_RELEASE_ENABLED } from '../app/src/stream/frame-designer/release-switch.ts'
import { root } from './bundles.ts'
import { run } from './check.ts'

const source = join(root, 'app', 'native', 'windows')
/** Where the app looks for its helpers (`helperProgram`). No other build touches it. */
const programs = join(source, 'programs')

interface Helper {
  program: string
  libraries: readonly string[]
  /** It has a window, and no console. */
  window?: boolean
  /** Built only when it is named: this release has no use for it. */
  unreleased?: boolean
}

const unreleased = !LOCAL_DESIGN_RELEASE_ENABLED

/** Each helper is one file in a folder of its own, and needs these libraries of the system. */
const HELPERS: Readonly<Record<string, Helper>> = {
  BroadcastCapture: { program: 'QIV-Broadcast-Capture', libraries: ['ole32', 'dwmapi', 'pdh'] },
  LocalDesignComponentSetup: {
    program: 'QIV-Local-Design-Component-Setup',
    libraries: ['bcrypt', 'ole32', 'uuid', 'winhttp', 'wintrust', 'crypt32', 'version', 'oleacc', 'gdi32'],
    window: true,
    unreleased,
  },
  LocalDesignHost: { program: 'QIV-Local-Design-Host', libraries: ['bcrypt', 'ole32', 'uuid'], unreleased },
  VoiceCatalog: { program: 'QIV-Voice-Catalog', libraries: ['ole32', 'sapi'] },
}

/** The helpers that belong into this release, by the names of their programs. */
export const releasedPrograms = Object.values(HELPERS)
  .filter((helper) => !helper.unreleased)
  .map(({ program }) => `${program}.exe`)

/**
 * Compiles what a helper carries beside its code: a manifest, say, and texts that are written when a release is allocated.
 * Answers the words that link it; nothing when it doesn't compile.
 */
async function resourcesOf(folder: string, compiler: string): Promise<string[] | undefined> {
  const description = join(source, folder, `${folder}.rc`)
  if (!existsSync(description)) return []
  const compiled = join(tmpdir(), `qiv-${folder}-${process.pid}.o`)
  const allocated = existsSync(join(source, folder, 'release', 'release.json')) ? ['-DALLOCATED_RELEASE'] : []
  const program = compiler.replace(/g\+\+$/, 'windres')
  const built = await run(program, '-I', join(source, folder), ...allocated, description, compiled)
  return built ? [compiled] : undefined
}

/** Compiles every helper for Windows, or those that are named. */
async function buildNative(wanted: readonly string[]): Promise<boolean> {
  const compiler = process.env.CXX ?? 'x86_64-w64-mingw32-g++'
  await mkdir(programs, { recursive: true })
  for await (const file of glob('*/*.cpp', { cwd: source })) {
    const folder = basename(dirname(file))
    const helper = HELPERS[folder]
    if (!helper) throw new Error(`scripts/build-native.ts doesn't know "${folder}".`)
    if (wanted.length > 0 ? !wanted.includes(folder) : helper.unreleased) continue
    const out = join(programs, `${helper.program}.exe`)
    const flags = ['-std=c++17', '-O2', '-Wall', '-Wextra', '-static', '-s']
    if (helper.window) flags.push('-mwindows', '-municode')
    const resources = await resourcesOf(folder, compiler)
    if (!resources) return false
    const libraries = helper.libraries.map((name) => `-l${name}`)
    const built = await run(compiler, ...flags, '-o', out, join(source, file), ...resources, ...libraries)
    await Promise.all(resources.map((compiled) => rm(compiled)))
    if (!built) return false
    console.log(`${folder}: ${helper.program}.exe`)
  }
  return true
}

if (process.argv[1] === import.meta.filename) process.exit((await buildNative(process.argv.slice(2))) ? 0 : 1)
