import './design-review.css'
import { createButton, createField, createStatusLine, element } from '../../../base/page-tools/window/index.ts'
import type { StreamDesignSettings } from '../../stream-design/stream-design.ts'
import { draftHalloweenDesign } from '../halloween-request.ts'

export interface HalloweenPanelOptions {
  /** The design that a request refines. */
  current(): StreamDesignSettings | undefined
  /** Shows the draft. Saving it is the caller's. */
  drafted(design: StreamDesignSettings): void
}

export interface HalloweenPanel {
  readonly root: HTMLElement
  /** Forgets what was written. */
  dispose(): void
}

const LONGEST_REQUEST = 300

/** Lets a creator describe a Halloween look in a few words. */
export function createHalloweenDesignRequestPanel({ current, drafted }: HalloweenPanelOptions): HalloweenPanel {
  const status = createStatusLine()
  const input = element('input', {
    type: 'text',
    maxLength: LONGEST_REQUEST,
    placeholder: 'Purple and orange, fewer bats',
  })

  function ask(): void {
    const result = draftHalloweenDesign(input.value, current())
    if (!result.ok) {
      status.say(result.message, 'waiting')
      return
    }
    drafted(result.design)
    status.say(result.summary.join(' '))
    // The next words take the place of these.
    input.select()
  }
  input.addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !event.isComposing) ask()
  })
  const field = createField('Describe a look', input)
  field.append(element('div', { class: 'designWords' }, input, createButton('Try it', 'secondary', ask)))
  return {
    root: element('section', { class: 'designWish' }, field, status.root),
    dispose() {
      input.value = ''
      status.say('')
    },
  }
}
