/*
 * Prepares the voice, the encoder and the build side by side, then finds or launches a control
 * center and starts the app against it. From then on this process lives as long as the app:
 * signals are passed on to it, and its exit decides the exit code here. An error before that
 * prints only its message and ends with 1.
 */
import { join } from 'node:path'
import { hasDisplay } from '../packages/chromium-shell/src/display.ts'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import {
  type ControlCenterAddress,
  checkOverlayPort,
  launchApp,
  launchControlCenter,
  runningControlCenter,
} from './launch.ts'
import { encoderForThisMachine } from './test-encoder.ts'
import { voiceForThisMachine } from './test-voice.ts'

const unseen = `
There is no screen here, so the window can't be seen. "npm run look -- command" takes a picture of it. To use it from
a browser such as Chromium, start with QIV_DEVTOOLS_PORT=9222 and open chrome://inspect there.`

async function controlCenter(): Promise<ControlCenterAddress> {
  // An address in QIV_API_BASE skips the port check, the local control center and the printed
  // links. An empty one counts as unset.
  if (process.env.QIV_API_BASE) return { origin: process.env.QIV_API_BASE }
  checkOverlayPort()
  const data = join(root, '.run', 'control-center')
  const center = (await runningControlCenter(data)) ?? (await launchControlCenter(data))
  console.log(`
Your own control center:  ${center.origin}
Be viewers and platforms: ${center.origin}/hand
A browser asks once whether you trust them, since their certificate was made on this computer.`)
  return center
}

async function start(): Promise<void> {
  const [voice, encoder] = await Promise.all([voiceForThisMachine(), encoderForThisMachine(), buildAll()])
  const app = launchApp({ center: await controlCenter(), environment: { ...voice, ...encoder } })
  if (!hasDisplay) console.log(unseen)
  console.log('\nQIV Tavrin is starting. Press Ctrl+C here to end everything.\n')
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.kill(signal))
  // Node.js gives null as the code when a signal ended the app, so that case ends with 1 here.
  app.on('exit', (code) => {
    if (code === null) console.error('QIV Tavrin was ended from outside. What it had saved is safe.')
    process.exit(code ?? 1)
  })
}

start().catch((error: Error) => {
  console.error(error.message)
  process.exit(1)
})
