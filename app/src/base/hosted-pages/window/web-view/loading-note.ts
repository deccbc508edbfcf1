import { element, show } from '../../../page-tools/window/index.ts'

/** A page that comes within this time needs no word about it. */
const NOTICED = 400

export interface LoadingNote {
  readonly root: HTMLElement
  begin(): void
  end(): void
}

export function createLoadingNote(): LoadingNote {
  // The first of what belongs to the web view, so every card of the panel stands above it.
  const root = element(
    'div',
    { class: 'hostedLoading', role: 'status', hidden: true, 'data-after-cards': 'true' },
    element('p', { text: 'Opening this page…' }),
  )
  let timer: ReturnType<typeof setTimeout> | undefined

  return {
    root,
    begin() {
      clearTimeout(timer)
      timer = setTimeout(() => show(root, true), NOTICED)
    },
    end() {
      clearTimeout(timer)
      show(root, false)
    },
  }
}
