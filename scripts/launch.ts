import { type ChildProcess, spawn } from 'node:child_process'
import { randomInt } from 'node:crypto'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { resolveTavrinLaunchProfile } from '../app/src/base/core/main/launch-profile.ts'
import { LOCAL_CONTROL_CENTER } from '../app/src/base/core/service-contract.ts'
import { root } from './bundles.ts'
import { askHand } from './hand.ts'

export interface ControlCenterAddress {
  origin: string
  /** The file of the certificate that it made for itself, unless it has one that every computer trusts. */
  certificate?: string
  /** The same certificate's key as Chromium wants it named. */
  spki?: string
}

export interface LocalControlCenter extends Required<ControlCenterAddress> {
  process: ChildProcess
}

/** Systems hand out ports above these by themselves, so nobody is given one of these before it is used. */
const PORTS = { least: 20_000, most: 32_000 }

export async function freePort(): Promise<number> {
  const port = randomInt(PORTS.least, PORTS.most)
  const server = createServer().listen(port, '127.0.0.1')
  try {
    await once(server, 'listening')
    return port
  } catch {
    return freePort()
  } finally {
    server.close()
  }
}

const PATIENCE = 30_000

/** Ends a process in order, or by force if it takes too long. */
export async function end(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.signalCode !== null) return
  const exit = once(child, 'exit')
  child.kill()
  const late = setTimeout(() => child.kill('SIGKILL'), PATIENCE)
  await exit
  clearTimeout(late)
}

const controlCenterPort = () => Number(process.env.QIV_CONTROL_CENTER_PORT || new URL(LOCAL_CONTROL_CENTER).port)

/** Throws where the app would find the port of its overlays taken. Streams arrive at the port after the center's own. */
export function checkOverlayPort(): void {
  const port = controlCenterPort()
  const usual = resolveTavrinLaunchProfile('', false, []).overlayPort
  if (![port, port + 1].includes(Number(process.env.QIV_OVERLAY_PORT || usual))) return
  throw new Error(
    `The local control center takes the ports ${port} and ${port + 1}. Name another one in QIV_OVERLAY_PORT.`,
  )
}

/** The control center that another start runs on this data, if there is one. */
export async function runningControlCenter(data: string): Promise<ControlCenterAddress | undefined> {
  const port = controlCenterPort()
  const center = { origin: `https://127.0.0.1:${port}`, certificate: join(data, 'cert.pem') }
  try {
    const spki = await readFile(join(data, 'cert.spki'), 'utf8')
    await askHand(center, { do: 'state' })
    return { ...center, spki }
  } catch {
    return undefined
  }
}

/** Starts the control center for one machine and waits until it answers. */
export async function launchControlCenter(data: string, port?: number): Promise<LocalControlCenter> {
  const child = spawn(process.execPath, [join(root, 'dist', 'control-center.js')], {
    env: {
      ...process.env,
      QIV_CONTROL_CENTER_DATA: data,
      ...(port !== undefined && { QIV_CONTROL_CENTER_PORT: String(port) }),
    },
    // Through the last channel it hears of our end, whatever ended us.
    stdio: ['ignore', 'pipe', 'inherit', 'ipc'],
  })
  const lines = createInterface({ input: child.stdout! })
  const first = await Promise.race([once(lines, 'line'), once(child, 'exit')])
  if (child.exitCode !== null || typeof first[0] !== 'string')
    throw new Error('The local control center did not start.')
  return { ...(JSON.parse(first[0]) as Omit<LocalControlCenter, 'process'>), process: child }
}

interface AppLaunch {
  center: ControlCenterAddress
  /** Where the app's own folder is made; the user's usual place when left out. */
  appData?: string
  overlayPort?: number
  environment?: Record<string, string>
  /** Where its words go; the terminal when left out. A number is an open file. */
  output?: 'ignore' | 'pipe' | number
}

/**
 * Raw pictures have 8 MB. Without this, the C library gives each back to the system and asks for the next one anew, which
 * takes several times as long as filling it.
 */
const keepsMemory = { MALLOC_MMAP_THRESHOLD_: String(2 ** 25), MALLOC_TRIM_THRESHOLD_: String(2 ** 28) }

/** Only Windows brings a recognizer. Elsewhere the assistant hears what is typed on the control center's page. */
function recognizerFor({ spki }: ControlCenterAddress): Record<string, string> {
  const typed = spki !== undefined && process.platform !== 'win32'
  return typed ? { QIV_TEST_RECOGNIZER: join(root, 'dist', 'test-recognizer.js') } : {}
}

/** Starts the app: in Electron where its program is installed, else in the stand-in on Chromium. */
export function launchApp({ center, appData, overlayPort, environment, output }: AppLaunch): ChildProcess {
  const electron = join(root, 'node_modules/electron/dist', process.platform === 'win32' ? 'electron.exe' : 'electron')
  const [program, ...words] = existsSync(electron)
    ? [electron]
    : [process.execPath, '--disable-warning=ExperimentalWarning', join(root, 'dist', 'chromium-shell.js')]
  return spawn(program!, [...words, join(root, 'app')], {
    env: {
      ...keepsMemory,
      ...process.env,
      QIV_API_BASE: center.origin,
      ...(center.spki && {
        QIV_TRUST_SPKI: center.spki,
        QIV_TIKTOK_ORIGIN: process.env.QIV_TIKTOK_ORIGIN || center.origin,
        QIV_EXTRA_LIFE_ORIGIN: process.env.QIV_EXTRA_LIFE_ORIGIN || `${center.origin}/extra-life`,
      }),
      ...recognizerFor(center),
      ...(center.certificate && { NODE_EXTRA_CA_CERTS: center.certificate }),
      // Without a folder for the session, the sound library makes one for each `XDG_CONFIG_HOME`, and leaves it behind.
      ...(appData && { XDG_CONFIG_HOME: appData, XDG_RUNTIME_DIR: process.env.XDG_RUNTIME_DIR ?? appData }),
      ...(overlayPort !== undefined && { QIV_OVERLAY_PORT: String(overlayPort) }),
      ...environment,
    },
    stdio: ['inherit', output ?? 'inherit', output ?? 'inherit', 'ipc'],
  })
}
