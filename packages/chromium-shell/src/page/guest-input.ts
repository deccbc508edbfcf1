const BUTTONS = ['left', 'middle', 'right', 'back', 'forward'] as const

/** Keys that give a character of their own name beside those whose name is the character. */
const TEXTS: Record<string, string> = { Enter: '\r', Tab: '\t' }

const modifiers = ({ altKey, ctrlKey, metaKey, shiftKey }: MouseEvent | KeyboardEvent) =>
  Number(altKey) + 2 * Number(ctrlKey) + 4 * Number(metaKey) + 8 * Number(shiftKey)

function mouse(type: string, event: MouseEvent, element: Element): object {
  const { left, top } = element.getBoundingClientRect()
  const place = { x: event.clientX - left, y: event.clientY - top }
  return { type, ...place, modifiers: modifiers(event), buttons: event.buttons }
}

function key(type: string, event: KeyboardEvent): object {
  const { key, code, location, keyCode, repeat, ctrlKey, metaKey } = event
  const text = key.length === 1 ? key : TEXTS[key]
  const writes = type === 'keyDown' && text !== undefined && !ctrlKey && !metaKey
  const shared = {
    key,
    code,
    location,
    windowsVirtualKeyCode: keyCode,
    autoRepeat: repeat,
    modifiers: modifiers(event),
  }
  return { ...shared, type: type === 'keyDown' && !writes ? 'rawKeyDown' : type, ...(writes && { text }) }
}

const isPaste = ({ key, ctrlKey, metaKey }: KeyboardEvent) => (ctrlKey || metaKey) && key.toLowerCase() === 'v'

/** Zoom, reload, full screen and closing are the window's, whatever in it has the keyboard. */
const isWindows = ({ key, ctrlKey, metaKey }: KeyboardEvent) =>
  /^F(5|10|11)$/.test(key) || ((ctrlKey || metaKey) && /^[-+=0rw]$/i.test(key))

interface GuestInput {
  send(kind: string, event: unknown): void
  /** Whether the guest has any use for the wheel at its pointer. */
  scrolls(deltaY: number): boolean
  /** Whether the Tab key leads on in the page around the guest. */
  tabsOut(): boolean
}

/** Sends what a person does on an element to the guest that is drawn there. */
export function sendInput(element: HTMLElement, { send, scrolls, tabsOut }: GuestInput): void {
  const listen = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    listener: (event: HTMLElementEventMap[Name]) => void,
  ) => element.addEventListener(name, listener, { passive: false })
  // The pointer's own events don't count clicks, and a double click chooses a word.
  const press = (type: string) => (event: MouseEvent) => {
    const clickCount = Math.max(1, event.detail)
    send('mouse', { ...mouse(type, event, element), button: BUTTONS[event.button], clickCount })
  }

  listen('pointerdown', ({ pointerId }) => element.setPointerCapture(pointerId))
  listen('pointermove', (event) => send('mouse', mouse('mouseMoved', event, element)))
  listen('mousedown', press('mousePressed'))
  listen('mouseup', press('mouseReleased'))
  listen('contextmenu', (event) => event.preventDefault())
  listen('wheel', (event) => {
    if (event.deltaY && !scrolls(event.deltaY)) return
    event.preventDefault()
    send('mouse', { ...mouse('mouseWheel', event, element), deltaX: event.deltaX, deltaY: event.deltaY })
  })
  listen('keydown', (event) => {
    // The clipboard's text comes with the paste event, which a prevented key would not bring.
    if (isPaste(event) || isWindows(event) || (event.key === 'Tab' && tabsOut())) return
    event.preventDefault()
    send('key', key('keyDown', event))
  })
  listen('keyup', (event) => send('key', key('keyUp', event)))
  listen('paste', (event) => send('text', event.clipboardData?.getData('text/plain') ?? ''))
  listen('focus', () => send('focus', true))
  listen('blur', () => send('focus', false))
}
