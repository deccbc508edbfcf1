import { win32 } from 'node:path'

export interface UpdaterInputs {
  /** The program that runs now, and is opened again afterwards. */
  executable: string
  installer: string
  log: string
  version: string
  processId: number
}

const isPlain = (text: string) => [...text].every((sign) => sign.charCodeAt(0) < 128)

/** What the helper's variables hold. It is started with them. */
export function updaterVariables({ executable, installer, log, version }: UpdaterInputs): Record<string, string> {
  return {
    QIV_EXE: executable,
    QIV_INSTALL_DIR: win32.dirname(executable),
    QIV_INSTALLER: installer,
    QIV_LOG: log,
    QIV_VERSION: version,
  }
}

/** As a value between quotes in a batch file, where "%" begins a variable and a new line a new command. */
export function batchValue(value: string): string {
  return value.replace(/[\r\n]/g, '').replaceAll('%', '%%')
}

/** The first line of the helper's log: the app closes only once it reads it. */
export function startLine(version: string): string {
  return `updater started for ${version}`
}

const SHELL = 'WindowsPowerShell\\v1.0\\powershell.exe -NoLogo -NoProfile -NonInteractive -Command'
const READ_VERSION =
  'if (Test-Path -LiteralPath $env:QIV_EXE) { (Get-Item -LiteralPath $env:QIV_EXE).VersionInfo.ProductVersion }'

/** The app, and its helpers that can take a few seconds to end after it: setup refuses to run beside them. */
export const RUNNING_PROGRAMS = ['QIV Tavrin', 'QIV-Voice-Catalog', 'QIV-Broadcast-Capture']

function waitForEnd(processId: number): string {
  const names = RUNNING_PROGRAMS.map((name) => `'${name}'`).join(',')
  const look = `Get-Process -Name ${names} -ErrorAction SilentlyContinue`
  return [
    `$app = Get-Process -Id ${processId} -ErrorAction SilentlyContinue`,
    'if ($app) { try { if (-not $app.WaitForExit(60000)) { exit 1 } } catch { exit 1 } }',
    '$waited = [Diagnostics.Stopwatch]::StartNew()',
    `while (${look}) { if ($waited.Elapsed.TotalSeconds -ge 30) { exit 1 }; Start-Sleep -Milliseconds 500 }`,
    'exit 0',
  ].join('; ')
}

/**
 * The batch file that installs an update once the app has closed, and then opens the app again, whatever came of it. It
 * stops no process. Paths reach PowerShell through the environment: an apostrophe in one would end its command.
 */
export function windowsUpdaterScript(inputs: UpdaterInputs): string {
  const { version, processId } = inputs
  if (!Number.isSafeInteger(processId) || processId <= 0) throw new Error('Invalid updater process.')
  const variables = Object.entries(updaterVariables(inputs))
  // Letters of many languages would be read wrongly from this file, so such a value only comes with the start.
  const written = variables.filter(([, value]) => isPlain(value))
  // The interpreter takes some signs of a folder's name for its own. It puts `!NAME!` in after it has looked for them.
  const unusual = variables.some(([, value]) => /[&^%]/.test(value))
  const the = (name: string) => (unusual ? `!QIV_${name}!` : `%QIV_${name}%`)
  const note = (words: string) => `>>"${the('LOG')}" echo ${words}`
  const reopen = `if exist "${the('EXE')}" start "" "${the('EXE')}"`
  const wanted = version.replaceAll('.', '\\.')
  const lines = [
    '@echo off',
    'chcp 65001 >nul',
    'setlocal EnableExtensions DisableDelayedExpansion',
    ...written.map(([name, value]) => `set "${name}=${batchValue(value)}"`),
    ...(unusual ? ['setlocal EnableDelayedExpansion'] : []),
    `>"${the('LOG')}" echo ${startLine('%QIV_VERSION%')}`,
    note(`install directory ${the('INSTALL_DIR')}`),
    // Setup could not replace a folder in which a program works, and the system's own programs are found here first.
    'cd /d "%SystemRoot%\\System32"',
    'ping -n 5 127.0.0.1 >nul',
    `${SHELL} "${waitForEnd(processId)}"`,
    'if errorlevel 1 goto running',
    `"${the('INSTALLER')}" /S /D=${the('INSTALL_DIR')}`,
    'set "QIV_EXIT=%ERRORLEVEL%"',
    note(`installer exit %QIV_EXIT%`),
    'set "QIV_INSTALLED_VERSION="',
    `for /f "delims=" %%V in ('${SHELL} "${READ_VERSION}"') do set "QIV_INSTALLED_VERSION=%%V"`,
    note(`installed version %QIV_INSTALLED_VERSION%`),
    `echo %QIV_INSTALLED_VERSION%|findstr /r /c:"^${wanted}$" /c:"^${wanted}\\.[0-9][0-9]*$" >nul`,
    'if errorlevel 1 goto unverified',
    note('verified update; reopening'),
    reopen,
    'exit /b 0',
    ':unverified',
    note('version verification failed; reopening available installation for recovery'),
    reopen,
    'exit /b 0',
    ':running',
    note('update deferred because Tavrin is still running; reopening'),
    reopen,
    'exit /b 1',
  ]
  return `${lines.join('\r\n')}\r\n`
}

/** Windows does away with VBScript, but keeps JScript for the same host. */
export type LauncherLanguage = 'vbs' | 'js'

/** Starts the helper without a window of its own. */
export function windowsHiddenUpdaterLauncher(helper: string, language: LauncherLanguage): string {
  const path = isPlain(helper) ? helper : '%QIV_HELPER%'
  const quoted = path.replaceAll('"', '""')
  const lines = {
    vbs: ['Set shell = CreateObject("WScript.Shell")', `shell.Run "cmd.exe /d /c call ""${quoted}""", 0, False`],
    js: [
      'var shell = new ActiveXObject("WScript.Shell")',
      `shell.Run(${JSON.stringify(`cmd.exe /d /c call "${path}"`)}, 0, false)`,
    ],
  }
  return `${lines[language].join('\r\n')}\r\n`
}
