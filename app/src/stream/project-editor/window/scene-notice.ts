import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'

const NOTICE_MS = 7000
const FLASH_MS = 3000

export interface SceneNotice {
  readonly root: HTMLElement
  /** With a way back as long as `undo` takes back nothing else. */
  show(message: string, undo?: () => void): void
  hide(): void
}

/** Says for a moment what was just done, with the way back. */
export function createSceneToast(): SceneNotice {
  const words = element('span')
  const button = createButton('Undo', 'secondary', () => {
    hide()
    takeBack?.()
  })
  let takeBack: (() => void) | undefined
  // The region is always there, so that what it says is read out.
  const box = element('div', { class: 'sceneToast', popover: 'manual' }, words, button)
  const root = element('div', { role: 'status' }, box)
  let timer: ReturnType<typeof setTimeout> | undefined

  function hide(): void {
    clearTimeout(timer)
    box.hidePopover()
  }

  return {
    root,
    hide,
    show(message, undo) {
      clearTimeout(timer)
      takeBack = undo
      setText(words, message)
      show(button, undo !== undefined)
      box.showPopover()
      timer = setTimeout(hide, NOTICE_MS)
    },
  }
}

/** Draws the eye to what is new. A highlight that still runs begins again. */
export function flashSceneItem(elements: readonly (HTMLElement | undefined)[]): void {
  for (const each of elements) {
    each?.animate?.(
      [
        { outline: '3px solid var(--accent-soft)', outlineOffset: '2px' },
        { outline: '3px solid transparent', outlineOffset: '2px' },
      ],
      { duration: FLASH_MS, easing: 'ease-in', id: 'sceneFlash' },
    )
  }
}
