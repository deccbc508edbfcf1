import { element, setAttribute, setText } from '../../../page-tools/window/index.ts'

/** Whose window it is, at the head of the sidebar. */
export interface CreatorMark {
  readonly root: HTMLElement
  /** An empty name stands for somebody who hasn't told theirs. */
  showName(name: string): void
  /** An empty address leaves two letters in the picture's place. */
  showPicture(address: string): void
}

export function createCreatorMark(): CreatorMark {
  const avatar = element('span', { class: 'sidebarAvatar', text: 'QI', 'aria-hidden': 'true' })
  const name = element('span', { id: 'sidebarAccountName', text: 'Creator' })
  return {
    root: element('div', { class: 'sidebarBrand' }, avatar, name),
    showName(shown) {
      setText(name, shown || 'Creator')
      // A long one is cut off.
      setAttribute(name, 'title', shown || undefined)
    },
    showPicture(address) {
      avatar.style.backgroundImage = address ? `url("${address}")` : ''
      setText(avatar, address ? '' : 'QI')
    },
  }
}
