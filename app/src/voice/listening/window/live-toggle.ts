import {
  createButton,
  createIcon,
  element,
  setAttribute,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Microphone } from './microphone.ts'

export interface LiveToggle {
  readonly root: HTMLElement
  update(): void
}

/** Opens the microphone for clips in the middle of a stream, says there that it is open, and closes it. */
export function createLiveToggle(microphone: Microphone, signedIn: () => boolean): LiveToggle {
  const on = element('span', { text: 'On' })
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
  root.append(createIcon('microphone'), on)

  function update(): void {
    const listens = microphone.mode !== 'off'
    const deed = listens ? 'Microphone on: turn it off' : 'Microphone off: listen for “clip that”'
    show(on, listens)
    setAttribute(root, 'aria-label', deed)
    setAttribute(root, 'title', deed)
    setFlag(root, 'disabled', !signedIn())
  }

  update()
  return { root, update }
}
