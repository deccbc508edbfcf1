import { createSwitch, element, setClass, setFlag, setState, show } from '../../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../../base/window-shell/window/index.ts'
import { samplePlatform } from '../../../../chat/chat-readers/chat-platforms.ts'
import type { Editing } from '../../../overlay-projects/editing.ts'
import type { OverlayStudioConfig } from '../../../overlay-projects/overlay-studio-config.ts'
import { layoutFieldsOf } from '../../../overlay-projects/project-fields.ts'
import type { OverlayStudioCanvasFormat } from '../../../overlay-projects/widget-placement.ts'
import type { PreviewMessages, PreviewStatus, ProjectDraft } from '../../preview-messages.ts'
import { studioState } from '../../studio-state.ts'
import { createPreviewFrame, type PreviewFrame } from './preview-frame.ts'
import { createPreviewNotice } from './preview-notice.ts'
import { previewWords } from './preview-words.ts'

export interface ProjectPreviewOptions {
  shell: Pick<Shell, 'settings' | 'status'>
  editing: Editing
  /** What is shown; without it, the open project in its open format. */
  choose?(): { project?: string; format?: OverlayStudioCanvasFormat; sample?: boolean }
  /** The projects as they are shown, where that is more than what is being edited. */
  shown?(): OverlayStudioConfig
  /** Fields of the draft that only the caller knows, such as the sponsor that is being edited. */
  extra?(): ProjectDraft
  /** Hears how the preview stands, which widgets it shows and how large they are. */
  heard?(status: PreviewStatus): void
}

export interface ProjectPreview {
  /** The picture and, below it, its foot. Whoever needs room between the two places them alone. */
  readonly root: HTMLElement
  readonly picture: HTMLElement
  /** How the preview stands. */
  readonly foot: HTMLElement
  readonly ready: boolean
  /** A page of it didn't load, also not the second time. */
  readonly failed: boolean
  /** Loads it anew: what plays in it ends. */
  retry(): void
  /** Plays a sample that nobody else sees or hears. Answers false while the preview isn't ready. */
  test(test: PreviewMessages['qiv-project-test']): boolean
  nextSponsor(): void
  /** Lets the pages in it play something, for the creator alone. */
  tell: PreviewFrame['tell']
  /** Looks anew at what `choose` and `extra` say. */
  refresh(): void
}

/** A project as the stream will show it, following every edit before it is saved. Nothing of it reaches the stream. */
export function createProjectPreview(options: ProjectPreviewOptions): ProjectPreview {
  const { shell, editing, choose, shown = () => editing.config, extra, heard } = options
  const words = element('p', { class: 'statusLine', role: 'status' })
  const notice = createPreviewNotice(retryByHand)
  const play = createSwitch('Play videos', (active) => frame.tell({ type: 'qiv-scene-media-preview-active', active }))
  play.input.checked = true
  let state: PreviewStatus['state'] = 'loading'
  let drawn: OverlayStudioConfig | undefined

  function say(status: Pick<PreviewStatus, 'state' | 'layers'>): void {
    state = status.state
    setState(words, status.state === 'error' ? 'bad' : 'quiet', previewWords(status))
    setClass(words, 'srOnly', status.state !== 'ready')
    notice.say(status)
    setFlag(play.input, 'disabled', state !== 'ready')
  }
  const frame = createPreviewFrame(shell.settings.overlayOrigin, (status) => {
    say(status)
    heard?.(status)
  })

  const picture = element('div', { class: 'previewPicture', tabIndex: -1 }, frame.root, notice.root)

  function retryByHand(): void {
    // The button goes while the pages load.
    picture.focus({ preventScroll: true })
    if (editing.ready) frame.retry()
    else void editing.load()
  }

  function refresh(): void {
    const { config, project: open } = editing
    drawn = editing.ready ? config : undefined
    if (!drawn) {
      // Whatever was shown may be another creator's.
      frame.show(undefined)
      say({ state: editing.state.loadFailed ? 'error' : 'loading', layers: [] })
      return
    }
    const { project = open.id, format = open.canvasFormat, sample } = choose?.() ?? {}
    const videos = config.assets.filter(({ mediaType }) => mediaType === 'video')
    show(play.root, videos.length > 0)
    frame.show({ project, format, sample, draft: () => draftOf(project, format) })
  }

  function draftOf(project: string, format: OverlayStudioCanvasFormat): ProjectDraft {
    const state = studioState(shown(), project, format)
    // With `undefined` for what the layout has no more, so that it doesn't come back from what is saved.
    const told = { mediaActive: play.input.checked, samplePlatform: samplePlatform(shell.status.current) }
    return { ...layoutFieldsOf(state), ...state, ...told, ...extra?.() }
  }
  editing.onChange(() => {
    if (editing.config !== drawn || !editing.ready) refresh()
  })
  refresh()

  const foot = element('div', { class: 'previewFoot' }, words, play.root)
  return {
    root: element('div', { class: 'projectPreview' }, picture, foot),
    picture,
    foot,
    get ready() {
      return state === 'ready'
    },
    get failed() {
      return state === 'error'
    },
    retry: frame.retry,
    test(test) {
      if (state === 'ready') frame.tell({ type: 'qiv-project-test', ...test })
      return state === 'ready'
    },
    tell: frame.tell,
    nextSponsor: () => frame.tell({ type: 'qiv-sponsor-next' }),
    refresh,
  }
}
