import { mkdir, readFile, rm } from 'node:fs/promises'
import { join, relative } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { run, staticChecks } from './check.ts'
import { appWords } from './running-app.ts'

const report = join(root, '.run', 'tests.json')

await mkdir(join(root, '.run'), { recursive: true })
await rm(report, { force: true })
await rm(appWords, { force: true })
await buildAll()
const checks = await staticChecks()
const finished = await run(
  join(root, 'node_modules', '.bin', 'vitest'),
  'run',
  '--reporter=default',
  '--reporter=json',
  `--outputFile.json=${report}`,
  // On a busy machine a test can miss its moment. The report names those that needed a second try.
  '--retry=1',
  ...process.argv.slice(2),
)

const tests = await readFile(report, 'utf8').then(
  (text) => JSON.parse(text) as { numPassedTests: number; numFailedTests: number },
  () => ({ numPassedTests: 0, numFailedTests: 0 }),
)
const passed = checks.passed + tests.numPassedTests
// A test file that can't even load fails the run without a failed test in the count.
const failed = checks.failed.length + (tests.numFailedTests || (finished ? 0 : 1))
if (failed > 0) console.log(`What the tested apps wrote stands in ${relative(root, appWords)}.`)
console.log(`\n${passed} passed, ${failed} failed`)
process.exit(failed === 0 ? 0 : 1)
