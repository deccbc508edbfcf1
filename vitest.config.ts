import { defineConfig } from 'vitest/config'
import { bundleAsScript } from './scripts/bundles.ts'

const scriptText = {
  name: 'script-text',
  enforce: 'pre' as const,
  async load(id: string) {
    if (!id.endsWith('?script')) return undefined
    return `export default ${JSON.stringify(await bundleAsScript(id.slice(0, -'?script'.length)))}`
  },
}

export default defineConfig({
  plugins: [scriptText],
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          include: [
            'app/src/*/*.test.ts',
            'app/src/*/{main,worker}/**/*.test.ts',
            'packages/{chromium-shell,control-center}/**/*.test.ts',
            'scripts/**/*.test.ts',
          ],
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          environment: 'happy-dom',
          include: ['app/src/*/{window,overlay}/**/*.test.ts', 'packages/events/**/*.test.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'whole app',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 3,
          // Alone on the machine: these start whole browsers.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
