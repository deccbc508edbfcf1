import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { resolve } from 'node:path'
import { desk } from '../desk.ts'
import { hasDisplay } from '../display.ts'
import type { Box, BoxAnswer } from '../page/box.ts'
import script from '../page/on-screen.ts?script'
import type { WebContents } from '../web/web-contents.ts'

/** Does a person look at the windows? A test that controls the shell answers in their place. */
export const watched = () => hasDisplay && !desk.controlled

const call = (name: string, input: unknown) => `${script}; hosted.${name}(${JSON.stringify(input)})`

export async function showBox(contents: WebContents, box: Box): Promise<BoxAnswer> {
  return (await contents.runBeside(call('showBox', box), true)).result.value
}

/** The system's file chooser; nothing when the person chose none. */
export async function chooseFile(contents: WebContents, endings: string[]): Promise<string | undefined> {
  const accept = endings.filter((ending) => ending !== '*').map((ending) => `.${ending}`)
  const { result, session } = await contents.runBeside(call('chooseFile', accept.join()), false)
  if (!result.objectId) return undefined
  return (await session.send('DOM.getFileInfo', { objectId: result.objectId })).path
}

/** Chromium's own way to save warns of a site that sees what is edited, so the person writes the file's name. */
export async function nameFile(contents: WebContents, title: string, wished: string): Promise<string | undefined> {
  let text = resolve(homedir(), wished)
  while (true) {
    const box = { title, message: 'Save it as:', detail: '', buttons: ['Save', 'Cancel'], cancelId: 1 }
    const answer = await showBox(contents, { ...box, text })
    if (answer.button !== 0 || !answer.text.trim()) return undefined
    text = resolve(homedir(), answer.text.trim().replace(/^~\//, ''))
    if (!existsSync(text)) return text
    const question = {
      title,
      message: `${text} exists already.`,
      detail: '',
      buttons: ['Replace', 'Cancel'],
      cancelId: 1,
    }
    if ((await showBox(contents, question)).button === 0) return text
  }
}

export async function copyText(contents: WebContents, text: string): Promise<void> {
  const { result } = await contents.runBeside(call('copyText', text), true)
  if (!result.value) throw new Error('Chromium could not write to the clipboard.')
}
