import { execFile, spawnSync } from 'node:child_process'
import { glob, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { LOCAL_DESIGN_COMPONENT } from '../app/src/stream/frame-designer/design-component.ts'
import { root } from './bundles.ts'

const source = join(root, 'app', 'native', 'windows')
const compiler = process.env.CXX_FOR_TESTS ?? 'g++'
const compiles = spawnSync(compiler, ['--version']).status === 0
const run = promisify(execFile)

const found: string[] = []
for await (const file of glob('*/tests/*_test.cpp', { cwd: source })) found.push(file)

let folder: string
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-native-'))
})
afterAll(() => rm(folder, { recursive: true }))

/** Compiles one program for this computer and answers what it prints. It fails with what its checks have found. */
async function outputOf(file: string): Promise<string> {
  const program = join(folder, file.replaceAll(/\W/g, '-'))
  await run(compiler, ['-std=c++17', '-Wall', '-Wextra', '-Werror', '-o', program, join(source, file)])
  return (await run(program)).stdout
}

const noCompiler = `there is no C++ compiler "${compiler}" here`

// What they decide is the same on every system; only the thin layer around it needs Windows.
test.concurrent.for(found)('%s, of the programs for Windows', async (file, { expect, skip }) => {
  skip(!compiles, noCompiler)
  expect(await outputOf(file)).toBe('')
})

test('the programs for Windows accept the same design component as the app', async ({ skip }) => {
  skip(!compiles, noCompiler)
  expect(JSON.parse(await outputOf('DesignComponent/tests/print_pins.cpp'))).toEqual(LOCAL_DESIGN_COMPONENT)
})
