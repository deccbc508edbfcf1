import { createSelect } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import { quickAddPlatforms } from '../../support-feed/support-value.ts'

/** From which platform subs are added by hand. Until the creator chooses, it is the first one that they stream on. */
export function createSubSource(status: Pick<StatusView, 'draw'>, label?: string): HTMLSelectElement {
  let isChosen = false
  const select = createSelect(
    quickAddPlatforms.map(({ platform, label: name }) => ({ value: platform, label: name })),
    () => {
      isChosen = true
    },
    { 'aria-label': label },
  )
  status.draw((snapshot) => {
    const [first] = platformsTurnedOn(snapshot)
    if (first && !isChosen) select.value = first
  })
  return select
}
