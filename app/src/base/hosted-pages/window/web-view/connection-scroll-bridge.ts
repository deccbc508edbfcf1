import {
  readScrollMessage,
  type ScrolledPanel,
  type ScrollMessage,
  scrolledTo,
  scrollMarker,
} from '../../connection-scroll.ts'
import { onOrigin } from '../../control-center-paths.ts'
import connectionScrollScript from '../hosted/connection-scroll-page.ts?script'
import { executeRemoteControlScript } from './run-in-page.ts'
import { type ControlWebview, listen, shownAddress } from './web-view.ts'

export interface ConnectionScroll {
  /** How tall the hosted page says it is; nothing while it scrolls by itself. */
  readonly height: number | undefined
  /** Later messages scroll this element. */
  setPanel(panel: HTMLElement): void
  setEnabled(enabled: boolean): void
}

/** Scrolls the panel around a hosted page that gives up its own scroll bar. */
export function connectionScroll(
  view: ControlWebview,
  firstPanel: HTMLElement,
  origin: string,
  resize: () => void,
): ConnectionScroll {
  let panel = firstPanel
  let enabled = false
  let height: number | undefined
  /** New for every install: lines of an earlier document or install arrive late and must not count. */
  let token = ''
  /** The token of the page from which the navigation under way began. */
  let leaving = ''

  function setHeight(next: number | undefined): void {
    height = next
    resize()
  }

  function install(): void {
    leaving = ''
    token = enabled ? `${scrollMarker}${crypto.randomUUID()}:` : ''
    setHeight(undefined)
    if (!onOrigin(shownAddress(view), origin)) return
    void executeRemoteControlScript(view, connectionScrollScript, 'installConnectionScroll', token)
  }

  function measure(): ScrolledPanel {
    return {
      scrollTop: panel.scrollTop,
      visibleHeight: panel.clientHeight,
      scrollHeight: panel.scrollHeight,
      pageOffset: view.getBoundingClientRect().top - panel.getBoundingClientRect().top,
    }
  }

  function obey(message: ScrollMessage): void {
    if (message.type === 'height') setHeight(message.value)
    else if (message.type === 'fallback') setHeight(undefined)
    else panel.scrollTop = scrolledTo(message, measure())
  }

  listen(view, 'dom-ready', install)
  listen(view, 'did-start-navigation', ({ isMainFrame, isInPlace }) => {
    if (!isMainFrame || isInPlace) return
    leaving ||= token
    token = ''
  })
  listen(view, 'did-stop-loading', () => {
    // No other page came: the link opened in the browser, say, and this page scrolls on as tall as it was.
    token ||= leaving
    leaving = ''
  })
  listen(view, 'console-message', ({ message }) => {
    const said = readScrollMessage(message, token)
    if (said && onOrigin(shownAddress(view), origin)) obey(said)
  })

  return {
    get height() {
      return height
    },
    setPanel(next) {
      panel = next
    },
    setEnabled(next) {
      if (next === enabled) return
      enabled = next
      install()
    },
  }
}
