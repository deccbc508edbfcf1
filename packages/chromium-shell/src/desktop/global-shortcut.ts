import type Electron from 'electron'

const shortcuts = new Map<string, () => void>()

/** Shortcuts are kept, not bound: no program but the app's own page hears the keyboard. */
export const globalShortcut = {
  register(accelerator: string, pressed: () => void): boolean {
    if (shortcuts.has(accelerator)) return false
    shortcuts.set(accelerator, pressed)
    return true
  },
  unregisterAll(): void {
    shortcuts.clear()
  },
} satisfies Partial<Electron.GlobalShortcut>

export function pressShortcut(accelerator: string): void {
  const pressed = shortcuts.get(accelerator)
  if (!pressed) throw new Error(`No shortcut "${accelerator}" is registered.`)
  pressed()
}
