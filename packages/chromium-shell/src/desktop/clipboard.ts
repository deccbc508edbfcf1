import type Electron from 'electron'

let content = ''

/** A clipboard of the app's own: the system's belongs to the person at the machine. */
export const clipboard = {
  async readText(): Promise<string> {
    return content
  },
  async writeText(text: string): Promise<void> {
    content = text
  },
} satisfies Partial<Electron.Clipboard>
