import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { root } from './bundles.ts'

export interface LocalControlCenter {
  origin: string
  /** The file of the certificate that it made for itself. */
  certificate: string
  /** The same certificate's key as Chromium wants it named. */
  spki: string
  process: ChildProcess
}

/** Starts the control center for one machine and waits until it answers. */
export async function launchControlCenter(data: string, port?: number): Promise<LocalControlCenter> {
  const child = spawn(process.execPath, [join(root, 'dist', 'control-center.js')], {
    env: {
      ...process.env,
      QIV_CONTROL_CENTER_DATA: data,
      ...(port !== undefined && { QIV_CONTROL_CENTER_PORT: String(port) }),
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const lines = createInterface({ input: child.stdout })
  const first = await Promise.race([once(lines, 'line'), once(child, 'exit')])
  if (child.exitCode !== null || typeof first[0] !== 'string')
    throw new Error('The local control center did not start.')
  return { ...(JSON.parse(first[0]) as Omit<LocalControlCenter, 'process'>), process: child }
}

export interface AppLaunch {
  center: Pick<LocalControlCenter, 'origin' | 'certificate' | 'spki'>
  /** Where the app's own folder is made; the user's usual place when left out. */
  appData?: string
  overlayPort?: number
  environment?: Record<string, string>
  output?: 'inherit' | 'ignore' | 'pipe'
}

/** Starts the app: in Electron where its program is installed, else in the stand-in on Chromium. */
export function launchApp({ center, appData, overlayPort, environment, output = 'inherit' }: AppLaunch): ChildProcess {
  const electron = join(root, 'node_modules/electron/dist', process.platform === 'win32' ? 'electron.exe' : 'electron')
  const [program, ...words] = existsSync(electron)
    ? [electron]
    : [process.execPath, '--disable-warning=ExperimentalWarning', join(root, 'dist', 'chromium-shell.js')]
  return spawn(program!, [...words, join(root, 'app')], {
    env: {
      ...process.env,
      QIV_API_BASE: center.origin,
      QIV_TRUST_SPKI: center.spki,
      NODE_EXTRA_CA_CERTS: center.certificate,
      ...(appData && { XDG_CONFIG_HOME: appData }),
      ...(overlayPort !== undefined && { QIV_OVERLAY_PORT: String(overlayPort) }),
      ...environment,
    },
    stdio: ['inherit', output, 'inherit'],
  })
}
