/*
 * Builds an old and a new version of a small app, an installer and a few helpers, then lets the
 * app's real update scripts run under Wine. It does so for each awkward folder name with both
 * launcher languages, and judges a run by the log that the helper leaves. A last run keeps the old
 * app open and expects the installer to give up. The builds must come first, since every update
 * copies their results into a folder of its own.
 */
import { copyFile, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  type LauncherLanguage,
  updaterVariables,
  windowsHiddenUpdaterLauncher,
  windowsUpdaterScript,
} from '../app/src/base/updates/main/updater-script.ts'
import { untilWorks } from '../packages/chromium-shell/src/until-works.ts'
import { root } from './bundles.ts'
import { must, run } from './check.ts'

/**
 * Tries the update helper and the installer's hook as far as a computer without Windows can: under Wine, with a small
 * program in the app's place and an installer that NSIS makes. `npm run script try-updater.ts`; on Debian it needs the
 * packages wine64, nsis and g++-mingw-w64-x86-64.
 */

/** Names of people, whose folders the app may lie in. */
const NAMES = ['Ada', 'Tom & Jo', '100% é', "O'Neil (x86) ü", 'x^y 雪']

const work = await mkdtemp(join(tmpdir(), 'qiv-updater-'))
const drive = join(work, 'wine', 'drive_c')
const sources = join(import.meta.dirname, 'try-updater')
// Set before the first Wine command, so that Wine makes its drive inside work and leaves the
// user's own alone.
Object.assign(process.env, { WINEPREFIX: join(work, 'wine'), WINEDEBUG: '-all' })

const built = (name: string) => join(work, name)
const onWindows = (path: string) => `C:${path.slice(drive.length).replaceAll('/', '\\')}`

async function compile(source: string, out: string, ...more: string[]): Promise<void> {
  const flags = ['-std=c++17', '-O1', '-Wall', '-Wextra', '-municode', '-static', '-s']
  await must('x86_64-w64-mingw32-g++', ...flags, '-o', built(out), join(sources, source), ...more)
}

async function compileApp(out: string, patch: number): Promise<void> {
  // Patch 2 gives 1.2.2 and patch 3 gives 1.2.3, the version that update names to the helper. Both
  // calls write the same version.o, so they can't run at once.
  const version = ['-DMAJOR=1', '-DMINOR=2', `-DPATCH=${patch}`]
  await must('x86_64-w64-mingw32-windres', ...version, join(sources, 'version.rc'), built('version.o'))
  await compile('app.cpp', out, built('version.o'))
}

async function buildAll(): Promise<void> {
  await compileApp('old.exe', 2)
  await compileApp('new.exe', 3)
  await compile('powershell.cpp', 'powershell.exe', '-lversion')
  await compile('process-lookup.cpp', 'nsProcess.dll', '-shared')
  const hook = join(root, 'app/native/windows/installer-process-guard.nsh')
  await must('makensis', '-V2', `-DFOLDER=${work}`, `-DHOOK=${hook}`, join(sources, 'setup.nsi'))
  // This creates the drive. The copy below needs its folders, as copyFile makes none.
  await must('wineboot', '-i')
  await copyFile(built('powershell.exe'), join(drive, 'windows/system32/WindowsPowerShell/v1.0/powershell.exe'))
}

/** Lets the helper update the app in this person's folder. Answers what it noted. */
async function update(name: string, language: LauncherLanguage, stillRuns = false): Promise<string> {
  const home = join(drive, 'users', name)
  const app = join(home, 'QIV Tavrin')
  const program = join(app, 'QIV Tavrin.exe')
  await mkdir(app, { recursive: true })
  await copyFile(built('old.exe'), program)
  await copyFile(built('install.exe'), join(home, 'install.exe'))
  const inputs = {
    executable: onWindows(program),
    installer: onWindows(join(home, 'install.exe')),
    log: onWindows(join(home, 'log.txt')),
    version: '1.2.3',
    processId: 4321,
  }
  const helper = join(home, 'helper.cmd')
  await writeFile(helper, windowsUpdaterScript(inputs))
  const launcher = join(home, `start.${language}`)
  await writeFile(launcher, windowsHiddenUpdaterLauncher(onWindows(helper), language))
  // These variables belong to the whole process and each update overwrites them, so updates must
  // run one after another.
  Object.assign(process.env, updaterVariables(inputs), { QIV_HELPER: onWindows(helper) })

  // Fails as long as the file is missing, which makes untilWorks try again.
  const opened = () => readFile(join(app, 'opened'))
  // "stay" has to lie there before the app starts. The run isn't awaited, because the app is meant
  // to remain open. Its "opened" is removed, so that the wait further down can only be met by a
  // new start.
  if (stillRuns) {
    await writeFile(join(app, 'stay'), '')
    void run('wine', onWindows(program))
    await untilWorks('The app', opened)
    await rm(join(app, 'opened'))
  }
  await must('wine', 'wscript.exe', '//B', '//Nologo', onWindows(launcher))
  await untilWorks('The app', opened)
  await rm(join(app, 'stay'), { force: true })
  return readFile(join(home, 'log.txt'), 'utf8')
}

try {
  await buildAll()
  for (const language of ['vbs', 'js'] as const) {
    for (const name of NAMES) {
      // With the language in the name, each run gets a fresh folder, and no "opened" from an
      // earlier run can pass for this one.
      const log = await update(`${name} ${language}`, language)
      if (!log.includes('verified update; reopening')) throw new Error(`The update of "${name}" failed:\n${log}`)
      console.log(`"${name}", ${language}: updated and opened again`)
    }
  }
  // update returns only once the app has opened again, so this also shows that a refused
  // installation still brings the app back.
  const refused = await update('Busy', 'js', true)
  if (!refused.includes('installer exit 1602')) throw new Error(`Setup ran beside the app:\n${refused}`)
  console.log('Setup stepped aside while the app ran.')
} finally {
  // Ends what still runs in this Wine drive, such as an app left open by a failed run, before its
  // files are removed.
  await run('wineserver', '-k')
  await rm(work, { recursive: true, force: true })
}
