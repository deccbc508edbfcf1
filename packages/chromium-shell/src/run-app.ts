import { readFileSync } from 'node:fs'
import { registerHooks } from 'node:module'
import { join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { openControl } from './control-server.ts'
import { desk } from './desk.ts'
import { app } from './desktop/app.ts'
import { electron } from './electron-module.ts'

const ADDRESS = 'qiv-shell:electron'
const SHARED = 'qiv.chromium-shell'

/** Puts this shell's module in the place of the package that the app imports. */
function answerImports(): void {
  Object.assign(globalThis, { [Symbol.for(SHARED)]: electron })
  const names = Object.keys(electron).join(', ')
  const shared = `globalThis[Symbol.for('${SHARED}')]`
  const source = `export default ${shared}\nexport const { ${names} } = ${shared}`
  registerHooks({
    resolve: (name, context, next) =>
      name === 'electron' || name === 'electron/main' ? { url: ADDRESS, shortCircuit: true } : next(name, context),
    load: (url, context, next) =>
      url === ADDRESS ? { format: 'module', source, shortCircuit: true } : next(url, context),
  })
}

async function start([program = '', , folder, ...rest]: string[]): Promise<void> {
  if (!folder) throw new Error('Name the folder of the app to start.')
  // They are meant for this process alone.
  for (const name of Object.keys(process.env)) if (name.startsWith('MALLOC_')) delete process.env[name]
  const root = resolve(folder)
  const about = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  process.argv = [program, folder, ...rest]
  app.describe(about)
  answerImports()
  desk.listenToTerminal()
  if (process.env.QIV_SHELL_CONTROL) openControl(process.env.QIV_SHELL_CONTROL)
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => app.quit())
  // Whoever started the app through a channel of theirs has ended, and nobody else would end it.
  process.once('disconnect', () => app.quit())
  await import(pathToFileURL(join(root, about.main ?? 'index.js')).href)
  await app.start()
}

await start(process.argv)
