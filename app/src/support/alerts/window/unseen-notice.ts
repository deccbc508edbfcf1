import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { ProjectEditor, Unseen } from '../../../stream/project-editor/window/index.ts'
import { alertTrouble } from '../alert-trouble.ts'

const ROUTE = 'alert-studio'

/** Says where alerts are set up that viewers see none, with the press that lets them. */
export function createUnseenNotice(
  { tools }: Pick<Studio, 'tools'>,
  editor: Pick<ProjectEditor, 'unseen'>,
): HTMLElement {
  const { shell, onStream } = tools
  const { frame, navigation, status } = shell

  /** The Alerts page has the addresses, and says what to do with them. */
  function showSources(): string {
    if (navigation.route !== ROUTE) navigation.openSidebarRoute(ROUTE)
    navigation.focusFoundControl('#alertSources button.primary')
    return ''
  }
  function unseenNow(): Unseen | undefined {
    // That has a notice of its own.
    if (status.current && alertTrouble(status.current)) return undefined
    const unseen = editor.unseen('alert')
    return unseen?.sight === 'no source' ? { ...unseen, action: 'Show me how', mend: showSources } : unseen
  }

  const reason = element('p')
  const mend = createButton('', 'secondary', () => {
    const done = unseenNow()?.mend?.()
    if (done) frame.announce(done)
  })
  const root = element('section', { class: 'card noticeCard', 'aria-label': 'On your stream' }, reason, mend)
  function draw(): void {
    const { sentence = '', action = '' } = unseenNow() ?? {}
    setText(reason, sentence)
    setText(mend, action)
    // From the next stream on, viewers see them without a press.
    show(root, action !== '')
  }
  onStream.onChange(draw)
  status.draw(draw)
  draw()
  return root
}
