import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { type LocalControlCenter, launchApp, launchControlCenter } from './launch.ts'
import { voiceForThisMachine } from './test-voice.ts'

await buildAll()

let own: LocalControlCenter | undefined
if (!process.env.QIV_API_BASE) {
  own = await launchControlCenter(join(root, '.run', 'control-center'))
  console.log(`Your own control center runs at ${own.origin}. Stir events at ${own.origin}/hand.`)
}
const center = own ?? { origin: process.env.QIV_API_BASE ?? '', certificate: '', spki: '' }

const app = launchApp({ center, environment: await voiceForThisMachine() })
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.kill(signal))
app.on('exit', (code) => {
  own?.process.kill()
  process.exit(code ?? 0)
})
