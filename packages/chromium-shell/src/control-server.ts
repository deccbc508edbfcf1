import { rmSync } from 'node:fs'
import { createServer, type Socket } from 'node:net'
import { createInterface } from 'node:readline'
import type { ControlAnswer, ControlRequest, ShellControl } from './control-contract.ts'
import { desk } from './desk.ts'
import { app } from './desktop/app.ts'
import { BrowserWindow } from './desktop/browser-window.ts'
import { clipboard } from './desktop/clipboard.ts'
import { Menu } from './desktop/menu.ts'

function windowOf(id: number): BrowserWindow {
  const window = BrowserWindow.fromId(id)
  if (!window) throw new Error(`There is no window ${id}.`)
  return window
}

const control: ShellControl = {
  dialogs: () => desk.dialogs,
  answer: (answer) => desk.answer(answer),
  handed: () => desk.handed,
  clipboard: () => clipboard.readText(),
  windows: () =>
    BrowserWindow.getAllWindows().map((window) => ({
      id: window.id,
      address: window.webContents.getURL(),
      visible: window.isVisible(),
      bounds: window.getBounds(),
    })),
  menu: () => Menu.getApplicationMenu()?.look() ?? [],
  chooseMenu: (...labels) => Menu.getApplicationMenu()?.choose(labels),
  crash: (id) => windowOf(id).webContents.forcefullyCrashRenderer(),
  hang: (id, milliseconds) => {
    const busy = `{ const end = Date.now() + ${milliseconds}; while (Date.now() < end); }`
    // The answer may never come: a page that hangs for long is ended.
    windowOf(id)
      .webContents.executeJavaScript(busy)
      .catch(() => {})
  },
  quit: () => app.quit(),
}

async function carryOut({ id, name, input }: ControlRequest): Promise<ControlAnswer> {
  try {
    return { id, value: await (control[name] as (...input: unknown[]) => unknown)(...input) }
  } catch (error) {
    return { id, error: (error as Error).message }
  }
}

function serve(socket: Socket): void {
  // A test that ends without a word is no fault of the app's.
  socket.on('error', () => {})
  createInterface({ input: socket }).on('line', async (line) => {
    const answer = await carryOut(JSON.parse(line))
    if (socket.writable) socket.write(`${JSON.stringify(answer)}\n`)
  })
}

/** Opens the socket for tests. Only this user can reach it: it is a file in a folder of theirs, or a Windows pipe. */
export function openControl(path: string): void {
  desk.controlled = true
  if (process.platform !== 'win32') rmSync(path, { force: true })
  const before = process.umask(0o177)
  createServer(serve).listen(path).unref()
  process.umask(before)
}
