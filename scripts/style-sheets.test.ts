import { glob, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { transform } from 'esbuild'
import { expect, test } from 'vitest'
import { root } from './bundles.ts'

/** What every page is made of, and any feature may adapt. */
const shared = ['page-tools', 'window-shell']

/** The classes to which a style sheet gives their look wherever they stand. */
function ownClasses(sheet: string): string[] {
  const selectors = sheet.replace(/\/\*.*?\*\//gs, '').match(/[^{}]+(?=\{)/g) ?? []
  return selectors
    .flatMap((selector) => selector.split(','))
    .flatMap((one) => /^\s*\.([\w-]+)\s*$/.exec(one)?.[1] ?? [])
}

// All of the window's style sheets are in force on one page: the later one would win everywhere.
test('no class gets its look from two features', async () => {
  const features = new Map<string, Set<string>>()
  for await (const name of glob('*/*/window/**/*.css', { cwd: join(root, 'app/src') })) {
    const [, feature = ''] = name.split(/[\\/]/)
    if (shared.includes(feature)) continue
    for (const own of ownClasses(await readFile(join(root, 'app/src', name), 'utf8'))) {
      features.set(own, (features.get(own) ?? new Set()).add(feature))
    }
  }
  expect(features.size).toBeGreaterThan(100)
  expect([...features].filter(([, styling]) => styling.size > 1)).toEqual([])
})

// The browser can't tell what such a rule changes: on the Live screen, each new row had 500 elements styled anew.
test('no rule that looks inside an element or at its neighbours changes just anything', async () => {
  const slow: string[] = []
  for await (const name of glob('*/*/window/**/*.css', { cwd: join(root, 'app/src') })) {
    const sheet = await readFile(join(root, 'app/src', name), 'utf8')
    const { code } = await transform(sheet, { loader: 'css', target: 'chrome111' })
    const selectors = code.match(/[^{};]+(?=\{)/g) ?? []
    slow.push(
      ...selectors.filter((one) => /:has\(.*[ >]\*\s*$|(\*|[ (]:[^ ]+) [~+] \*/.test(one)).map((one) => name + one),
    )
  }
  expect(slow).toEqual([])
})
