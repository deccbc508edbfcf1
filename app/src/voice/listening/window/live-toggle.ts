import {
  createButton,
  createIcon,
  element,
  setAttribute,
  setClass,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Microphone, MicrophoneWishes } from './microphone.ts'

export interface LiveToggle {
  readonly root: HTMLElement
  update(): void
}

const forClips: Partial<MicrophoneWishes> = { clipEnabled: true }
const toTalk: Partial<MicrophoneWishes> = { conversationRequested: true }

/**
 * Says in the middle of a stream what the microphone is open for, and closes it. It opens it for clips, or for a
 * conversation where the creator has switched that on, or had when they closed it here.
 */
export function createLiveToggle(microphone: Microphone, signedIn: () => boolean): LiveToggle {
  const on = element('span')
  let next = forClips
  const root = createButton('', 'secondary', press, { id: 'liveMicrophone' })
  root.classList.add('hurried')
  root.append(createIcon('microphone'), on)

  const opening = () => (microphone.wishes.conversationEnabled ? toTalk : next)

  function press(): void {
    if (microphone.mode === 'off') {
      microphone.wish(opening())
      return
    }
    const left = microphone.mode === 'conversation' ? { ...microphone.wishes } : forClips
    microphone.close()
    next = left
    update()
  }

  function update(): void {
    const listens = microphone.mode !== 'off'
    const offer = opening() === forClips ? 'Let your Tavrin listen for “clip that”' : 'Talk with your Tavrin'
    const standing = microphone.deaf ? 'Your Tavrin can’t hear you' : 'Your Tavrin is listening'
    const deed = listens ? `${standing}: turn it off` : offer
    const limit = listens && !microphone.deaf ? '. It hears you while nothing is being read aloud.' : ''
    setText(on, microphone.deaf ? 'Not heard' : microphone.mode === 'clip' ? 'Clips' : 'On')
    setClass(root, 'deaf', microphone.deaf)
    show(on, listens)
    setAttribute(root, 'aria-label', deed)
    setAttribute(root, 'title', deed + limit)
    setFlag(root, 'disabled', !signedIn())
  }

  microphone.closed.add(() => {
    next = forClips
    update()
  })
  update()
  return { root, update }
}
