import { type Core, windowsShell } from '../../../base/core/main/index.ts'
import { normalizedClipHotkey } from '../clip-shortcut.ts'

export interface Keystroke {
  program: string
  args: string[]
}

/** Long enough for a slow start of PowerShell. */
const LONGEST_PRESS = 15_000

const windowsSigns = { Ctrl: '^', Alt: '%', Shift: '+' }
const macWords: Readonly<Record<string, string>> = {
  Ctrl: 'control down',
  Alt: 'option down',
  Shift: 'shift down',
  Command: 'command down',
}

function onWindows(modifiers: readonly string[], key: string): Keystroke {
  const signs = Object.entries(windowsSigns).map(([name, sign]) => (modifiers.includes(name) ? sign : ''))
  const keys = signs.join('') + (key.length > 1 ? `{${key}}` : key)
  const script = `Add-Type -AssemblyName System.Windows.Forms; [System.Windows.Forms.SendKeys]::SendWait('${keys}')`
  return { program: windowsShell(), args: ['-NoProfile', '-NonInteractive', '-Command', script] }
}

function onMac(modifiers: readonly string[], key: string): Keystroke {
  if (key.length > 1) throw new Error('On macOS, choose a letter or number shortcut for studio clipping.')
  const held = modifiers.map((name) => macWords[name]).join(', ')
  const script = `tell application "System Events" to keystroke "${key}"${held && ` using {${held}}`}`
  return { program: 'osascript', args: ['-e', script] }
}

function onLinux(modifiers: readonly string[], key: string): Keystroke {
  const held = modifiers.map((name) => (name === 'Command' ? 'super' : name.toLowerCase()))
  return { program: 'xdotool', args: ['key', [...held, key].join('+')] }
}

/** How a shortcut is pressed on this system. */
export function keystroke(shortcut: string, system: NodeJS.Platform): Keystroke {
  // Nothing but these few characters ever reaches a script.
  const modifiers = normalizedClipHotkey(shortcut).split('+')
  const named = modifiers.pop()!
  // Each system takes a capital letter for one that is typed with Shift.
  const key = named.length > 1 ? named : named.toLowerCase()
  if (system === 'win32') return onWindows(modifiers, key)
  return system === 'darwin' ? onMac(modifiers, key) : onLinux(modifiers, key)
}

/** Presses the shortcut on this computer, for whichever program listens to it. */
export async function sendStudioClipHotkey(
  { programs, host }: Pick<Core, 'programs' | 'host'>,
  shortcut: string,
): Promise<void> {
  const { program, args } = keystroke(shortcut, host.system)
  try {
    await programs.run(program, args, { limit: LONGEST_PRESS })
  } catch (cause) {
    if (program === 'xdotool') throw new Error('Install xdotool to use studio clip shortcuts on Linux.', { cause })
    // The runner's own words are the whole command.
    throw new Error('Studio clip command failed.', { cause })
  }
}
