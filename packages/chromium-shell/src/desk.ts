import { createInterface } from 'node:readline'
import type { Dialog, DialogAnswer, Handed } from './control-contract.ts'

/** Old entries make room, so that an app that runs for weeks keeps its memory. */
const REMEMBERED = 200

interface OpenDialog {
  dialog: Dialog
  answer(answer: DialogAnswer): void
}

function remember<Item>(list: Item[], item: Item): void {
  list.push(item)
  if (list.length > REMEMBERED) list.shift()
}

function describe({ title, message, detail }: Dialog): string {
  return `\n${[title, message, detail].filter(Boolean).join('\n')}`
}

function howToAnswer({ buttons, defaultPath }: Dialog): string {
  const choices = buttons.map((button, index) => `${index + 1} for "${button}"`).join(', ')
  if (choices) return `Type here ${choices}, then press Enter.`
  return `Type the path of ${defaultPath || 'the file'} here, then press Enter. Enter alone cancels.`
}

/**
 * Stands in for the person and the system around the app: dialogs that no window can show, the system browser, folders.
 * All of it is said on the terminal, where a person can answer; a test answers through the control socket.
 */
class Desk {
  readonly dialogs: Dialog[] = []
  readonly handed: Handed[] = []
  readonly #open: OpenDialog[] = []
  readonly #prepared: DialogAnswer[] = []
  /** A test speaks for the person and the system. */
  controlled = false
  #attended = false

  listenToTerminal(): void {
    if (!process.stdin.isTTY) return
    this.#attended = true
    createInterface({ input: process.stdin }).on('line', (line) => this.#typed(line.trim()))
    process.stdin.unref()
  }

  ask(dialog: Dialog, dismissed: DialogAnswer): Promise<DialogAnswer> {
    remember(this.dialogs, dialog)
    console.log(describe(dialog))
    const prepared = this.#prepared.shift()
    if (prepared) return Promise.resolve(prepared)
    if (!this.#attended && !this.controlled) return Promise.resolve(dismissed)
    if (this.#attended) console.log(howToAnswer(dialog))
    return new Promise((answer) => this.#open.push({ dialog, answer }))
  }

  answer(answer: DialogAnswer): void {
    const open = this.#open.shift()
    if (open) open.answer(answer)
    else this.#prepared.push(answer)
  }

  /** Says what needs no answer. */
  tell(dialog: Dialog): void {
    remember(this.dialogs, dialog)
    console.log(describe(dialog))
  }

  hand(kind: Handed['kind'], target: string): void {
    remember(this.handed, { kind, target })
    console.log(`[open ${kind}] ${target}`)
  }

  #typed(line: string): void {
    const [first] = this.#open
    if (!first) return
    if (first.dialog.buttons.length === 0) {
      this.answer(line ? { files: [line] } : {})
      return
    }
    const button = Number(line) - 1
    if (first.dialog.buttons[button]) this.answer({ button })
    else console.log(`Type a number from 1 to ${first.dialog.buttons.length}.`)
  }
}

export const desk = new Desk()
