import type Electron from 'electron'
import type { Dialog } from '../control-contract.ts'
import { desk } from '../desk.ts'

/** Every dialog may be given the window that it belongs to before its options. */
type Call<Options> = [options: Options] | [window: Electron.BaseWindow, options: Options]

const optionsOf = <Options>(call: Call<Options>) => call.at(-1) as Options

const CANCELS = /^(cancel|no)$/i

function asked(kind: Dialog['kind'], fields: Partial<Dialog>): Dialog {
  return { kind, title: '', message: '', detail: '', buttons: [], defaultPath: '', ...fields }
}

async function choose(kind: 'open' | 'save', options: Electron.OpenDialogOptions): Promise<string[]> {
  const { title = '', message = '', defaultPath = '' } = options
  const { files = [] } = await desk.ask(asked(kind, { title, message, defaultPath }), {})
  return files
}

export const dialog = {
  async showMessageBox(...call: Call<Electron.MessageBoxOptions>): Promise<Electron.MessageBoxReturnValue> {
    const { title = '', message, detail = '', buttons = [], cancelId, checkboxChecked = false } = optionsOf(call)
    const shown = buttons.length > 0 ? buttons : ['OK']
    const dismissed =
      cancelId ??
      Math.max(
        0,
        shown.findIndex((button) => CANCELS.test(button)),
      )
    const { button = dismissed } = await desk.ask(asked('message', { title, message, detail, buttons: shown }), {})
    return { response: button, checkboxChecked }
  },
  showErrorBox(title: string, message: string): void {
    desk.ask(asked('error', { title, message, buttons: ['OK'] }), {})
  },
  async showOpenDialog(...call: Call<Electron.OpenDialogOptions>): Promise<Electron.OpenDialogReturnValue> {
    const filePaths = await choose('open', optionsOf(call))
    return { canceled: filePaths.length === 0, filePaths }
  },
  async showSaveDialog(...call: Call<Electron.SaveDialogOptions>): Promise<Electron.SaveDialogReturnValue> {
    const [filePath = ''] = await choose('save', optionsOf(call) as Electron.OpenDialogOptions)
    return { canceled: !filePath, filePath }
  },
} satisfies Partial<Electron.Dialog>
