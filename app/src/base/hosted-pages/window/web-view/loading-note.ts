import { element, setText, show } from '../../../page-tools/window/index.ts'

/** A page that comes within this time needs no word about it. */
const NOTICED = 400

export interface LoadingNote {
  readonly root: HTMLElement
  begin(label: string): void
  end(): void
}

export function createLoadingNote(): LoadingNote {
  const words = element('p')
  // The first of what belongs to the web view, so every card of the panel stands above it.
  const root = element(
    'div',
    { class: 'hostedLoading', role: 'status', hidden: true, 'data-after-cards': 'true' },
    words,
  )
  let timer: ReturnType<typeof setTimeout> | undefined

  return {
    root,
    begin(label) {
      clearTimeout(timer)
      timer = setTimeout(() => {
        setText(words, `Opening ${label}…`)
        show(root, true)
      }, NOTICED)
    },
    end() {
      clearTimeout(timer)
      show(root, false)
    },
  }
}
