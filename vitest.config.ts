import { availableParallelism } from 'node:os'
import { defineConfig } from 'vitest/config'
import { bundleAsScript } from './scripts/bundles.ts'
import { LongestFirst } from './scripts/longest-first.ts'

const scriptText = {
  name: 'script-text',
  enforce: 'pre' as const,
  async load(id: string) {
    if (!id.endsWith('?script')) return undefined
    return `export default ${JSON.stringify(await bundleAsScript(id.slice(0, -'?script'.length)))}`
  },
}

/** Real encoders and platforms: an encoder that gets no processor is late, as it would be beside a game. */
const streams = [
  'tests/{broadcast,broadcast-studio,destinations,on-air,recording}.test.ts',
  'app/src/broadcast/encoding/main/start-encoding.test.ts',
]

/** Each of these files runs an app and one or more browsers: five at a time on eight cores, after the quick tests. */
const browsers = {
  maxWorkers: Math.max(2, Math.floor(availableParallelism() * 0.65)),
  sequence: { groupOrder: 1 },
}

export default defineConfig({
  plugins: [scriptText],
  test: {
    // A busy machine is no fault, and what hangs is still found.
    testTimeout: 240_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 60_000 } },
    setupFiles: ['scripts/patient-waits.ts'],
    // Tests that run beside others of their file have an app each.
    maxConcurrency: 3,
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          pool: 'threads',
          // A fresh worker for every file takes longer than the tests; each file loads its modules anew all the same.
          isolate: false,
          setupFiles: ['scripts/leave-nothing.ts'],
          include: [
            'app/src/*/*/*.test.ts',
            'app/src/*/*/{main,preload,worker}/**/*.test.ts',
            'packages/control-center/**/*.test.ts',
            'scripts/**/*.test.ts',
          ],
          exclude: streams,
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          environment: 'happy-dom',
          pool: 'threads',
          isolate: false,
          setupFiles: ['scripts/leave-nothing.ts', 'scripts/fresh-page.ts'],
          include: ['app/src/*/*/{window,overlay}/**/*.test.ts', 'packages/events/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'desktop shell',
          environment: 'node',
          include: ['packages/chromium-shell/**/*.test.ts'],
          ...browsers,
        },
      },
      {
        extends: true,
        test: {
          name: 'whole app',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          exclude: streams,
          ...browsers,
        },
      },
      {
        extends: true,
        test: {
          name: 'streams',
          environment: 'node',
          include: streams,
          // A stream takes as long as it takes, and a core or two: two at a time on eight cores.
          maxWorkers: Math.max(1, Math.floor(availableParallelism() / 4)),
          sequence: { groupOrder: 2 },
        },
      },
    ],
  },
})
