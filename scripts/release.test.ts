/*
 * Holds the installer's settings against the app's update code, so that a name changed on one side
 * alone fails here.
 */
import { readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { expect, test } from 'vitest'
import { RUNNING_PROGRAMS } from '../app/src/base/updates/main/updater-script.ts'
import { installerPath } from '../app/src/base/updates/staged-update.ts'
import { releasedPrograms } from './build-native.ts'
import { root } from './bundles.ts'

const { default: settings } = await import(join(root, 'app', 'electron-builder.mjs'))

test('an installer has the name under which the app accepts it', () => {
  // Every placeholder but ext becomes the version, so "${version}.${ext}" would turn into
  // "1.2.3.exe".
  const named = settings.nsis.artifactName.replace(/\$\{(\w+)\}/g, (_: string, part: string) =>
    part === 'ext' ? 'exe' : '1.2.3',
  )
  expect(named).toBe(basename(installerPath('1.2.3')))
})

test('setup and the update wait for every program that ships, so that none is in use when it is replaced', async () => {
  const hook = await readFile(join(root, 'app', settings.nsis.include), 'utf8')
  for (const program of releasedPrograms) {
    expect(hook).toContain(`"${program}"`)
    // The hook names a program in quotes and with its ending, the updater without folder or
    // ending: "x.exe" there, x here.
    expect(RUNNING_PROGRAMS).toContain(basename(program, '.exe'))
  }
})
