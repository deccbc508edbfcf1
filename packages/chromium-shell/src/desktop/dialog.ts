/*
 * Answers the app's dialogs and the questions of its pages. A dialog that belongs to a window
 * appears in that window's page when a person is watching, and otherwise the question goes to the
 * desk. Both ways end in the same return values, and a dialog that is dismissed gives the cancel
 * button or no file.
 */
import type Electron from 'electron'
import type { Dialog } from '../control-contract.ts'
import { desk } from '../desk.ts'
import { contentsNews, type WebContents } from '../web/web-contents.ts'
import { BrowserWindow } from './browser-window.ts'
import { chooseFile, nameFile, showBox, watched } from './on-screen.ts'

/** Every dialog may be given the window that it belongs to before its options. */
type Call<Options> = [options: Options] | [window: Electron.BaseWindow, options: Options]

const optionsOf = <Options>(call: Call<Options>) => call.at(-1) as Options

/** The page that can show a dialog to a person. Without one, the terminal asks. */
function pageOf(call: Call<unknown>): WebContents | undefined {
  // A call of length 1 has only options and so names no window to show the dialog in.
  if (call.length === 1 || !watched()) return undefined
  const window = call[0] as Electron.BrowserWindow
  // Brings the window to the front, as the person could otherwise miss the question.
  window.focus()
  return window.webContents as unknown as WebContents
}

/** A page that goes away takes its dialog with it: that dismisses it. */
const dismiss = () => undefined

/**
 * Matches a whole label in any case: "NO" cancels, "Cancel all" doesn't.
 */
const CANCELS = /^(cancel|no)$/i

function asked(kind: Dialog['kind'], fields: Partial<Dialog>): Dialog {
  return { kind, title: '', message: '', detail: '', buttons: [], defaultPath: '', ...fields }
}

async function choose(kind: 'open' | 'save', call: Call<Electron.OpenDialogOptions>): Promise<string[]> {
  const { title = '', message = '', defaultPath = '', filters = [] } = optionsOf(call)
  const page = pageOf(call)
  if (page) {
    // The page's chooser takes one list, so the groups of the filters and their names are lost.
    const endings = filters.flatMap(({ extensions }) => extensions)
    const chosen = kind === 'open' ? chooseFile(page, endings) : nameFile(page, title, defaultPath)
    const file = await chosen.catch(dismiss)
    return file ? [file] : []
  }
  const { files = [] } = await desk.ask(asked(kind, { title, message, defaultPath }), {})
  return files
}

export const dialog = {
  async showMessageBox(...call: Call<Electron.MessageBoxOptions>): Promise<Electron.MessageBoxReturnValue> {
    const { title = '', message, detail = '', buttons = [], cancelId, checkboxChecked = false } = optionsOf(call)
    const shown = buttons.length > 0 ? buttons : ['OK']
    // Without a `cancelId` the labels decide: `['Yes', 'No']` gives 1. `['Save', 'Discard']` finds
    // nothing, and `Math.max` turns the -1 into 0, a button that exists.
    const dismissed =
      cancelId ??
      Math.max(
        0,
        shown.findIndex((button) => CANCELS.test(button)),
      )
    const page = pageOf(call)
    if (page) {
      const answer = await showBox(page, { title, message, detail, buttons: shown, cancelId: dismissed }).catch(dismiss)
      // No checkbox is shown, so its starting value goes back as it came.
      return { response: answer?.button ?? dismissed, checkboxChecked }
    }
    const { button = dismissed } = await desk.ask(asked('message', { title, message, detail, buttons: shown }), {})
    return { response: button, checkboxChecked }
  },
  showErrorBox(title: string, message: string): void {
    // Told and not asked: the method returns without waiting for anyone.
    desk.tell(asked('error', { title, message, buttons: ['OK'] }))
  },
  async showOpenDialog(...call: Call<Electron.OpenDialogOptions>): Promise<Electron.OpenDialogReturnValue> {
    const filePaths = await choose('open', call)
    return { canceled: filePaths.length === 0, filePaths }
  },
  async showSaveDialog(...call: Call<Electron.SaveDialogOptions>): Promise<Electron.SaveDialogReturnValue> {
    // Electron returns one path here, so only the first file counts. Without a file the path is
    // empty, and that means canceled.
    const [filePath = ''] = await choose('save', call as Call<Electron.OpenDialogOptions>)
    return { canceled: !filePath, filePath }
  },
} satisfies Partial<Electron.Dialog>

// What a page asks with `alert` or `confirm`.
contentsNews.on('question', async ({ type, message }, answer) => {
  const options = { message, buttons: type === 'alert' ? ['OK'] : ['OK', 'Cancel'] }
  const window = BrowserWindow.getFocusedWindow() as unknown as Electron.BaseWindow | null
  const { response } = await (window ? dialog.showMessageBox(window, options) : dialog.showMessageBox(options))
  // Only OK is button 0. A dismissed `confirm` ends at "Cancel", button 1, and is false, while a
  // dismissed `alert` falls back to its one button.
  answer(response === 0)
})
