import { createButton, setAttribute, setText } from '../../../base/page-tools/window/index.ts'
import type { Microphone } from './microphone.ts'

export interface LiveToggle {
  readonly root: HTMLElement
  update(): void
}

/** Opens the microphone for clips from the Live screen, says there that it is open, and closes it. */
export function createLiveToggle(microphone: Microphone, connected: () => boolean): LiveToggle {
  const root = createButton(
    '',
    'secondary',
    () => {
      if (microphone.mode === 'off') microphone.wish({ clipEnabled: true })
      else microphone.close()
    },
    { id: 'liveMicrophone' },
  )
  root.classList.add('hurried')

  function update(): void {
    const on = microphone.mode !== 'off'
    setText(root, on ? 'Microphone on' : 'Clip by voice')
    setAttribute(root, 'aria-pressed', String(on))
    setAttribute(root, 'title', on ? 'Turns your microphone off' : 'Listens for “clip that”')
    root.disabled = !connected()
  }

  update()
  return { root, update }
}
