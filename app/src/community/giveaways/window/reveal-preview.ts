import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { widgetSwitches } from '../../../stream/overlay-projects/layout-record.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { createPreviewFrame } from '../../../stream/overlay-widgets/window/index.ts'
import type { GiveawayRevealStyle } from '../giveaway-reveal.ts'

export interface RevealPreview {
  readonly root: HTMLElement
  /** Plays a sample in place of whatever plays. */
  play(style: GiveawayRevealStyle): void
  clear(): void
}

/** As large as the frame lets it be with the pointer above a wheel, so that its words can be read in the window. */
const CLOSE_UP = { xPercent: 50, yPercent: 52, widthPercent: 50, opacity: 1 }

/** The stream's own giveaways page with nothing but the reveal, in the look of the creator's open project. */
export function createRevealPreview(overlayOrigin: string, editing: Editing): RevealPreview {
  let waiting: GiveawayRevealStyle | undefined
  let state = ''
  const frame = createPreviewFrame(overlayOrigin, (status) => {
    state = status.state
    tell()
  })

  function tell(): void {
    if (state !== 'ready' || !waiting) return
    frame.tell({ type: 'qiv-project-test', kind: 'wheel', revealStyle: waiting })
    waiting = undefined
  }

  function draft() {
    const { config, project, ready } = editing
    const shown = studioState(config, ready ? project.id : '', 'landscape')
    return {
      ...shown,
      ...Object.fromEntries(Object.values(widgetSwitches).map((name) => [name, false])),
      ...{ hiddenWidgetIds: [], assets: [], hasSponsors: false, hideCaptureGuides: true },
      widgets: [{ ...defaultOverlayWidgetPlacement('wheel', 'landscape'), ...CLOSE_UP }],
    }
  }

  return {
    root: frame.root,
    play(style) {
      waiting = style
      if (state === 'error') frame.retry()
      else frame.show({ project: editing.ready ? editing.project.id : 'live', format: 'landscape', draft })
      tell()
    },
    clear() {
      waiting = undefined
      state = ''
      frame.show(undefined)
    },
  }
}
