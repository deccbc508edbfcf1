/*
 * Starts the type checks, the linter and the tests as child processes, checks the import rules in
 * this process, and turns each outcome into true or false. Other scripts can import the functions
 * without starting a check, because the last block works only when this is the script being run.
 */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { root } from './bundles.ts'
import { importFaults } from './check-imports.ts'

const bin = (name: string) => join(root, 'node_modules', '.bin', name)

export function run(program: string, ...words: string[]): Promise<boolean> {
  // Never rejects: a program that can't be started resolves to false, as does one ended by a
  // signal, whose code is null. Whichever event comes first decides, since a promise settles once.
  return new Promise((resolve) => {
    const started = spawn(program, words, { cwd: root, stdio: 'inherit' })
    started.on('exit', (code) => resolve(code === 0))
    started.on('error', ({ message }) => {
      console.error(message)
      resolve(false)
    })
  })
}

/** Runs what nothing can go on without. */
export async function must(program: string, ...words: string[]): Promise<void> {
  if (!(await run(program, ...words))) throw new Error(`${program} failed.`)
}

async function imports(): Promise<boolean> {
  const faults = await importFaults()
  for (const fault of faults) console.error(fault)
  return faults.length === 0
}

/** Types, lint and import rules. Answers the names of the checks that failed. */
export async function staticChecks(): Promise<{ passed: number; failed: string[] }> {
  // The checks start while this record is built, so they run side by side and their output can
  // mix. The loop below only collects the outcomes, in this order, which is why the names are
  // printed again at the end.
  const checks: Record<string, Promise<boolean>> = {
    'types of Node.js code': run(bin('tsc'), '-p', 'tsconfig.node.json'),
    'types of page code': run(bin('tsc'), '-p', 'tsconfig.page.json'),
    'types of tests': run(bin('tsc'), '-p', 'tsconfig.test.json'),
    'formatting and lint': run(bin('biome'), 'check', '--error-on-warnings'),
    'import rules': imports(),
  }
  const failed: string[] = []
  for (const [name, outcome] of Object.entries(checks)) if (!(await outcome)) failed.push(name)
  for (const name of failed) console.error(`Failed: ${name}`)
  return { passed: Object.keys(checks).length - failed.length, failed }
}

if (process.argv[1] === import.meta.filename) {
  const { failed } = await staticChecks()
  // The tests wait for the static checks but run even when those failed, so one run shows both.
  const tests = await run(bin('vitest'), 'run', '--project', 'node', '--project', 'page')
  process.exit(failed.length === 0 && tests ? 0 : 1)
}
