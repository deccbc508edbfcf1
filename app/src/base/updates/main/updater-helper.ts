import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { rm, writeFile } from 'node:fs/promises'
import { win32 } from 'node:path'
import type { UpdatePlaces } from './update-places.ts'
import {
  type UpdaterInputs,
  updaterVariables,
  windowsHiddenUpdaterLauncher,
  windowsUpdaterScript,
} from './updater-script.ts'

/** Starts a program that outlives the app. Fails when the system doesn't let it begin. */
export type StartDetached = (program: string, words: string[], env: NodeJS.ProcessEnv) => Promise<void>

export const startDetached: StartDetached = async (program, words, env) => {
  const child = spawn(program, words, { detached: true, stdio: 'ignore', windowsHide: true, env })
  await once(child, 'spawn')
  child.unref()
}

/** Writes the helper and starts it. */
export async function startUpdaterHelper(
  { helper, launcher }: UpdatePlaces,
  inputs: UpdaterInputs,
  start: StartDetached,
): Promise<void> {
  await writeFile(helper, windowsUpdaterScript(inputs))
  const system = win32.join(process.env.SystemRoot ?? 'C:\\Windows', 'System32')
  const language = existsSync(win32.join(system, 'vbscript.dll')) ? 'vbs' : 'js'
  await writeFile(launcher[language], windowsHiddenUpdaterLauncher(helper, language))
  await start(win32.join(system, 'wscript.exe'), ['//B', '//Nologo', launcher[language]], {
    ...process.env,
    ...updaterVariables(inputs),
    QIV_HELPER: helper,
  })
}

/** The interpreter reads its file line by line, so the helper ends with its present line once that is gone. */
export async function callOffUpdaterHelper({ helper }: UpdatePlaces): Promise<void> {
  await rm(helper, { force: true })
}
