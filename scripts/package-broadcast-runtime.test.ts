/*
 * Takes a temporary folder of small files through describeRuntime, the app's own reading of the
 * manifest and packedRuntimeFaults in turn. The steps build on each other: two refusals, then one
 * success that writes the notice and the manifest, then changes to the folder that have to be
 * reported.
 */
import { appendFile, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { bundledBroadcastRuntime } from '../app/src/broadcast/encoding/main/runtime-manifest.ts'
import { describeRuntime, packedRuntimeFaults } from './package-broadcast-runtime.ts'

test('describes the encoder as the app reads it, and finds whatever packing has changed', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-runtime-'))
  const names = ['ffmpeg.exe', 'ffprobe.exe', 'avutil-61.dll', 'LICENSE.txt']
  for (const name of names) await writeFile(join(folder, name), name)
  const addresses = { address: 'https://builds.example/ffmpeg.zip', build: 'https://builds.example/recipe' }
  const origin = { archive: join(folder, 'ffmpeg.exe'), ...addresses, revision: '0123456789' }
  // The notice is written before the folder is checked, so this licence is the one needed file
  // still lacking here.
  await expect(describeRuntime(folder, origin)).rejects.toThrow('lacks COPYING.GPLv3')
  await writeFile(join(folder, 'COPYING.GPLv3'), 'licence')
  await expect(describeRuntime(folder, { ...origin, revision: '' })).rejects.toThrow('revision')
  const digest = await describeRuntime(folder, origin)
  expect(await readFile(join(folder, 'SOURCE-NOTICE.txt'), 'utf8')).toContain(`Archive SHA-256: ${digest}\n`)
  const manifest = await bundledBroadcastRuntime({ folder, archive: digest }, '/videos', 'h264_amf')
  expect(manifest.dependencies).toHaveLength(4)
  expect(await packedRuntimeFaults(folder)).toEqual([])
  await appendFile(join(folder, 'ffmpeg.exe'), 'signature')
  await writeFile(join(folder, 'stray.dll'), '')
  await rm(join(folder, 'LICENSE.txt'))
  // Names come in the manifest's order, where sorting puts capitals first, and then those found
  // only in the folder: LICENSE.txt, ffmpeg.exe, stray.dll.
  expect(await packedRuntimeFaults(folder)).toEqual([
    'LICENSE.txt is missing',
    'ffmpeg.exe was changed',
    "stray.dll doesn't belong there",
  ])
  await rm(folder, { recursive: true })
})
