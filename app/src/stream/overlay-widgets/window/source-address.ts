import './source-address.css'
import { createButton, element, setAttribute, setText } from '../../../base/page-tools/window/index.ts'
import type { OverlayBrowserOutput } from '../project-outputs.ts'

export interface SourceAddress {
  readonly root: HTMLElement
  readonly link: HTMLAnchorElement
  readonly copyButton: HTMLButtonElement
  show(source: Pick<OverlayBrowserOutput, 'url' | 'dropAddress'> | undefined): void
}

export interface SourceAddressOptions {
  copy(address: string): Promise<unknown>
  /** Hears only of the address that is still shown. One that couldn't be copied is selected, for the keyboard. */
  outcome(copied: boolean): void
}

/** The address of a browser source, to be copied or dragged into a scene. */
export function createSourceAddress({ copy, outcome }: SourceAddressOptions): SourceAddress {
  let address = ''
  let dropAddress = ''
  const link = element('a', { class: 'sourceLink', title: 'Drag into your scene' })
  // The main window is no browser: the link is only there to be dragged and copied.
  link.addEventListener('click', (event) => {
    event.preventDefault()
    if (!copyButton.disabled) void copyAddress()
  })
  link.addEventListener('dragstart', ({ dataTransfer }) => {
    dataTransfer?.setData('text/uri-list', dropAddress)
    dataTransfer?.setData('text/plain', dropAddress)
  })

  async function copyAddress(): Promise<void> {
    const wanted = address
    const copied = await copy(wanted).then(
      () => true,
      () => false,
    )
    if (wanted !== address) return
    if (!copied) getSelection()?.selectAllChildren(link)
    outcome(copied)
  }

  const copyButton = createButton('Copy', 'secondary', copyAddress)
  return {
    root: element('div', { class: 'sourceAddress' }, link, copyButton),
    link,
    copyButton,
    show(source) {
      address = source?.url ?? ''
      dropAddress = source?.dropAddress ?? ''
      setAttribute(link, 'href', address || undefined)
      setText(link, address)
    },
  }
}
