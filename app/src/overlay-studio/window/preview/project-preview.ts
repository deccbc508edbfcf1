import { createButton, createSwitch, element, setFlag, setState, show } from '../../../page-tools/window/index.ts'
import type { Editing } from '../../editing.ts'
import type { PreviewMessages, PreviewStatus, ProjectDraft } from '../../preview-messages.ts'
import { studioState } from '../../studio-state.ts'
import type { CanvasFormat } from '../../widget-placement.ts'
import { createPreviewFrame } from './preview-frame.ts'
import { previewWords } from './preview-words.ts'

export interface ProjectPreviewOptions {
  overlayOrigin: string
  editing: Editing
  /** What is shown; without it, the open project in its open format. */
  choose?(): { project?: string; format?: CanvasFormat; sample?: boolean }
  /** Fields of the draft that only the caller knows, such as the sponsor that is being edited. */
  extra?(): ProjectDraft
  /** Hears how the preview stands, which widgets it shows and how large they are. */
  heard?(status: PreviewStatus): void
}

export interface ProjectPreview {
  readonly root: HTMLElement
  readonly ready: boolean
  /** Plays a sample that nobody else sees or hears. Answers false while the preview isn't ready. */
  test(test: PreviewMessages['qiv-project-test']): boolean
  nextSponsor(): void
  /** Looks anew at what `choose` and `extra` say. */
  refresh(): void
}

/** A project as the stream will show it, following every edit before it is saved. Nothing of it reaches the stream. */
export function createProjectPreview(options: ProjectPreviewOptions): ProjectPreview {
  const { overlayOrigin, editing, choose, extra, heard } = options
  const words = element('p', { class: 'statusLine', role: 'status' })
  const retry = createButton('Retry preview', 'secondary', () => frame.retry(), { hidden: true })
  const play = createSwitch('Play videos', (active) => frame.tell({ type: 'qiv-scene-media-preview-active', active }))
  play.input.checked = true
  let ready = false

  const frame = createPreviewFrame(overlayOrigin, (status) => {
    ready = status.state === 'ready'
    setState(words, status.state === 'error' ? 'bad' : 'quiet', previewWords(status))
    show(retry, status.state === 'error')
    setFlag(play.input, 'disabled', !ready)
    heard?.(status)
  })

  function refresh(): void {
    const { config, project: open } = editing
    if (!editing.ready) return
    const { project = open.id, format = open.canvasFormat, sample } = choose?.() ?? {}
    const draft = { ...studioState(config, project, format), mediaActive: play.input.checked, ...extra?.() }
    show(
      play.root,
      draft.assets.some(({ mediaType }) => mediaType === 'video'),
    )
    frame.show({ project, format, sample, draft })
  }
  editing.onChange(refresh)
  refresh()

  return {
    root: element(
      'div',
      { class: 'projectPreview' },
      frame.root,
      element('div', { class: 'previewFoot' }, words, retry, play.root),
    ),
    get ready() {
      return ready
    },
    test(test) {
      if (ready) frame.tell({ type: 'qiv-project-test', ...test })
      return ready
    },
    nextSponsor: () => frame.tell({ type: 'qiv-sponsor-next' }),
    refresh,
  }
}
