/** What a test may ask a running app's shell, and what the shell remembers of what the app asked of a person. */

export interface Dialog {
  kind: 'message' | 'error' | 'open' | 'save'
  title: string
  message: string
  detail: string
  /** The buttons of a message; a file dialog has none. */
  buttons: string[]
  defaultPath: string
}

/** The index of the pressed button, or the chosen files. Neither means that the dialog was dismissed. */
export interface DialogAnswer {
  button?: number
  files?: string[]
}

/** What the app handed to the system. */
export interface Handed {
  kind: 'address' | 'file' | 'folder'
  target: string
}

interface WindowSight {
  id: number
  address: string
  visible: boolean
  bounds: { x: number; y: number; width: number; height: number }
}

export interface MenuSight {
  label: string
  role: string
  accelerator: string
  submenu: MenuSight[]
}

export interface ShellControl {
  /** Every dialog so far, the open ones last. */
  dialogs(): Dialog[]
  /** Answers the open dialog, or else the next one that comes. */
  answer(answer: DialogAnswer): void
  /** Every address, file and folder that the app gave to the system. */
  handed(): Handed[]
  /** The text that the app copied last. */
  clipboard(): Promise<string>
  windows(): WindowSight[]
  menu(): MenuSight[]
  /** Chooses a menu entry by the labels that lead to it. */
  chooseMenu(...labels: string[]): void
  /** Ends the page's process, or keeps it busy for a while. */
  crash(windowId: number): void
  hang(windowId: number, milliseconds: number): void
  quit(): void
}

export type ControlRequest = { id: number; name: keyof ShellControl; input: unknown[] }
export type ControlAnswer = { id: number; value?: unknown; error?: string }
