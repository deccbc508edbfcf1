import { element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { widgetSwitches } from '../../../stream/overlay-projects/layout-record.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import type { PreviewMessages } from '../../../stream/overlay-widgets/preview-messages.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { createPreviewFrame } from '../../../stream/overlay-widgets/window/index.ts'

/** So large that its words can be read in the window. */
const closeUp = {
  landscape: { xPercent: 50, yPercent: 47, widthPercent: 62, opacity: 1 },
  portrait: { xPercent: 50, yPercent: 40, widthPercent: 92, opacity: 1 },
} as const

const words = {
  still: 'Preview plays the alert here, for you alone, as it is set now.',
  loading: 'Getting the preview ready…',
  error: 'The private preview could not load. Try again.',
} as const

export interface AlertPreview {
  readonly root: HTMLElement
  /** Gets ready, and shows where the alert will play. */
  open(): void
  /** Plays as soon as the preview is ready. What was asked for last takes the place of whatever still waits. */
  play(test: Omit<PreviewMessages['qiv-project-test'], 'kind'>): void
  /** Forgets what still waits, and takes away what plays. */
  clear(): void
}

/** The stream's own alert page with nothing but the alert, in the look and the format of the creator's open project. */
export function createAlertPreview(overlayOrigin: string, editing: Editing): AlertPreview {
  let waiting: PreviewMessages['qiv-project-test'] | undefined
  let state = ''
  const note = element('p', { class: 'help', text: words.still })
  const frame = createPreviewFrame(overlayOrigin, (status) => {
    state = status.state
    if (state === 'ready' && waiting) tell()
    else if (waiting) setText(note, state === 'error' ? words.error : words.loading)
  })

  function tell(): void {
    if (waiting) frame.tell({ type: 'qiv-project-test', ...waiting })
    waiting = undefined
    show(note, false)
  }

  function draft() {
    const { config, project, ready } = editing
    const { theme, accentColor, widgets, design } = studioState(config, ready ? project.id : '', project.canvasFormat)
    const usual = defaultOverlayWidgetPlacement('alert', project.canvasFormat)
    const placed = widgets.find(({ id }) => id === 'alert') ?? usual
    return {
      ...Object.fromEntries(Object.values(widgetSwitches).map((name) => [name, false])),
      theme,
      accentColor,
      design,
      hiddenWidgetIds: [],
      assets: [],
      hasSponsors: false,
      hideCaptureGuides: true,
      widgets: [{ ...placed, ...closeUp[project.canvasFormat] }],
    }
  }

  function open(): void {
    const { id, canvasFormat: format } = editing.project
    frame.show({ project: editing.ready ? id : 'live', format, draft, only: 'alerts' })
  }

  return {
    root: element('div', { class: 'alertStage' }, frame.root, note),
    open,
    play(test) {
      waiting = { kind: 'alert', ...test }
      show(note, true)
      setText(note, words.loading)
      if (state === 'error') frame.retry()
      else open()
      if (state === 'ready') tell()
    },
    clear() {
      waiting = undefined
      state = ''
      frame.show(undefined)
      setText(note, words.still)
      show(note, true)
    },
  }
}
