import { readFile, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { sha256File } from '../app/src/base/core/main/index.ts'
import { root } from './bundles.ts'
import { run } from './check.ts'
import { releaseFaults } from './check-release.ts'
import { packApp } from './pack-app.ts'

/**
 * Makes the installer for Windows, on Windows: `npm run release`. It packs the app, looks the result over, and only then
 * makes an installer of it. In the end it says what the control center has to publish.
 */

const node = (script: string) =>
  run(process.execPath, '--disable-warning=ExperimentalWarning', join(root, 'scripts', script))

function stop(sentence: string): never {
  console.error(sentence)
  process.exit(1)
}

const service = URL.parse(process.env.QIV_API_BASE ?? '')
if (service?.protocol !== 'https:')
  stop('Name the control center of this release in QIV_API_BASE, by its https address.')
if (process.platform !== 'win32')
  stop('The voice and the installer need the packages and tools of Windows. Run this there.')

const output = join(root, 'app', 'release')
const packed = join(output, 'win-unpacked')
// Nothing of an earlier build may slip in.
for (const folder of [output, join(root, 'app/native/windows/programs')])
  await rm(folder, { recursive: true, force: true })
if (!(await node('build.ts')) || !(await node('build-native.ts'))) stop('The app could not be built.')
if (!(await packApp('--win', '--dir'))) stop('The app could not be packed.')
const faults = await releaseFaults(packed)
if (faults.length > 0) stop(`This must not be released:\n${faults.join('\n')}`)
if (!(await packApp('--win', '--prepackaged', packed))) stop('The installer could not be made.')

const { version } = JSON.parse(await readFile(join(root, 'app', 'package.json'), 'utf8'))
const name = `QIV-Tavrin-Setup-${version}.exe`
const installer = join(output, name)
const downloadUrl = `${service.origin}/downloads/${name}`
console.log({ version, downloadUrl, sha256: await sha256File(installer), size: (await stat(installer)).size })
