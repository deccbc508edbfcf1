import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { widgetSwitches } from '../../../stream/overlay-projects/layout-record.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { PreviewMessages } from '../../../stream/overlay-widgets/preview-messages.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { createPreviewFrame } from '../../../stream/overlay-widgets/window/index.ts'
import type { GiveawayRevealStyle } from '../giveaway-reveal.ts'

export interface RevealPreview {
  readonly root: HTMLElement
  /** Plays a sample in place of whatever plays. */
  play(style: GiveawayRevealStyle): void
  /** Plays a whole giveaway that so many pretend viewers enter. */
  playCrowd(style: GiveawayRevealStyle, entrants: number, spinSeconds: unknown): void
  clear(): void
}

/** As large as the frame lets it be with the pointer above a wheel, so that its words can be read in the window. */
const closeUp = {
  landscape: { xPercent: 50, yPercent: 52, widthPercent: 50, opacity: 1 },
  portrait: { xPercent: 50, yPercent: 45, widthPercent: 88, opacity: 1 },
} as const

/** The stream's own giveaways page with nothing but the reveal, in the look and the format of the creator's open project. */
export function createRevealPreview(overlayOrigin: string, editing: Editing): RevealPreview {
  let waiting: PreviewMessages['qiv-project-test'] | undefined
  let state = ''
  const frame = createPreviewFrame(overlayOrigin, (status) => {
    state = status.state
    tell()
  })

  function tell(): void {
    if (state !== 'ready' || !waiting) return
    frame.tell({ type: 'qiv-project-test', ...waiting })
    waiting = undefined
  }

  function draft() {
    const { config, project, ready } = editing
    const shown = studioState(config, ready ? project.id : '', project.canvasFormat)
    return {
      ...shown,
      ...Object.fromEntries(Object.values(widgetSwitches).map((name) => [name, false])),
      ...{ hiddenWidgetIds: [], assets: [], hasSponsors: false, hideCaptureGuides: true },
      widgets: [
        { ...defaultOverlayWidgetPlacement('wheel', project.canvasFormat), ...closeUp[project.canvasFormat] },
        defaultOverlayWidgetPlacement('entry', project.canvasFormat),
      ],
    }
  }

  function test(message: PreviewMessages['qiv-project-test']): void {
    waiting = message
    if (state === 'error') frame.retry()
    else {
      const { id, canvasFormat: format } = editing.project
      frame.show({ project: editing.ready ? id : 'live', format, draft })
    }
    tell()
  }

  return {
    root: frame.root,
    play: (revealStyle) => test({ kind: 'wheel', revealStyle }),
    playCrowd(revealStyle, entrants, spinSeconds) {
      test({ kind: 'crowd', revealStyle, entrants, ...(typeof spinSeconds === 'number' && { seconds: spinSeconds }) })
    },
    clear() {
      waiting = undefined
      state = ''
      frame.show(undefined)
    },
  }
}
