const modifierNames: Readonly<Record<string, string>> = {
  ctrl: 'Ctrl',
  control: 'Ctrl',
  alt: 'Alt',
  shift: 'Shift',
  command: 'Command',
  cmd: 'Command',
  meta: 'Command',
}

const KEY = /^(?:F(?:[1-9]|1[0-2])|[A-Z0-9])$/

/** "ctrl + shift + f8" as "Ctrl+Shift+F8". Throws a sentence for the creator when it is no shortcut. */
export function normalizedClipHotkey(typed: string): string {
  const parts = typed
    .split('+')
    .map((part) => part.trim())
    .filter(Boolean)
  const key = (parts.pop() ?? '').toUpperCase()
  if (!KEY.test(key)) throw new Error('Use a shortcut such as Ctrl+Shift+F8.')
  const modifiers = parts.map((part) => {
    const name = part.toLowerCase()
    if (!Object.hasOwn(modifierNames, name)) {
      throw new Error('Use Ctrl, Alt, Shift, or Command as shortcut modifiers.')
    }
    return modifierNames[name]
  })
  return [...modifiers, key].join('+')
}
