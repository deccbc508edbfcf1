import { rm } from 'node:fs/promises'
import { relative } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { createVitest, parseCLI, type TestModule } from 'vitest/node'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { staticChecks } from './check.ts'
import { appWords } from './running-app.ts'

const CLOSE_LIMIT = 20_000

interface Outcome {
  passed: number
  failed: number
  /** Files that failed, and passed when they ran once more. */
  weak: string[]
}

const count = (file: TestModule, state: 'passed' | 'failed') => [...file.children.allTests(state)].length

/**
 * On a busy machine a test can miss its moment. Its file then runs once more from its start: in the same app, what its
 * tests have done would fail it again.
 */
async function runTests(words: string[]): Promise<Outcome> {
  const { filter, options } = parseCLI(['vitest', 'run', ...words])
  const vitest = await createVitest(options)
  const first = await vitest.start(filter)
  const again = first.testModules.filter((file) => !file.ok())
  const isRepeated = (path?: string) => again.some(({ moduleId }) => moduleId === path)
  const faults = (first.unhandledErrors as { VITEST_TEST_PATH?: string }[]).filter(
    ({ VITEST_TEST_PATH }) => !isRepeated(VITEST_TEST_PATH),
  )
  // The second answer holds the other files, too.
  const last =
    again.length > 0 ? await vitest.runTestSpecifications(again.map((file) => file.toTestSpecification())) : undefined
  // A worker that hangs must not keep the result.
  await Promise.race([vitest.close(), wait(CLOSE_LIMIT)])

  const outcome: Outcome = { passed: 0, failed: faults.length + (last?.unhandledErrors.length ?? 0), weak: [] }
  for (const file of (last ?? first).testModules) {
    outcome.passed += count(file, 'passed')
    // A file that can't even load fails without a failed test.
    outcome.failed += count(file, 'failed') || (file.ok() ? 0 : 1)
    if (file.ok() && isRepeated(file.moduleId)) outcome.weak.push(relative(root, file.moduleId))
  }
  return outcome
}

await rm(appWords, { force: true })
await buildAll()
const checks = await staticChecks()
const tests = await runTests(process.argv.slice(2)).catch((error): Outcome => {
  console.error(error)
  return { passed: 0, failed: 1, weak: [] }
})
const failed = checks.failed.length + tests.failed
if (failed > 0) console.log(`What the tested apps wrote stands in ${relative(root, appWords)}.`)
if (tests.weak.length > 0)
  console.log(`\nFailed at first, and passed when run once more:\n  ${tests.weak.join('\n  ')}`)
console.log(`\n${checks.passed + tests.passed} passed, ${failed} failed`)
process.exit(failed === 0 ? 0 : 1)
