/*
 * Lets the creator try out the credits in a frame within the window, with sample names from one
 * platform or all. Opening it packs the configuration being edited into the frame's address, and
 * the page plays from that alone, without polling. Closing takes the address away, which ends the
 * roll.
 */
import './credits-sample.css'
import { type PlatformId, previewPlatformChoices } from '../../../base/core/platforms.ts'
import {
  createButton,
  createChoiceField,
  createStatusLine,
  element,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { canvasSizes } from '../../../stream/overlay-projects/widget-placement.ts'
import { CREDITS_PAGE } from '../../../stream/overlay-widgets/browser-source.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'

const texts = {
  shown:
    'Private illustrative sample from these settings. Preview does not save the project, record supporters or start live credits. Provider access is not tested.',
  close: 'Close the sample',
}

export interface CreditsSample {
  readonly root: HTMLElement
  update(): void
}

/** Lets the creator see their credits roll, without anybody else seeing them. */
export function createCreditsSample(editing: Editing, overlayOrigin: string): CreditsSample {
  const platform = createChoiceField<PlatformId | ''>(
    'Sample viewers from',
    [{ value: '', label: 'All platforms' }, ...previewPlatformChoices],
    { id: 'creditsSamplePlatform' },
  )
  const frame = element('iframe', { id: 'creditsPreview', title: 'Sample of your ending credits', tabIndex: -1 })
  const screen = element('div', { class: 'creditsSample', hidden: true }, frame)
  const button = createButton('Preview', 'secondary', () => (screen.hidden ? open() : close()), {
    id: 'previewCredits',
  })
  const line = createStatusLine()
  // An open sample starts over with the new choice; a closed one stays closed.
  platform.root.addEventListener('change', () => screen.hidden || open())

  function open(): void {
    const { id, canvasFormat } = editing.project
    const { width, height } = canvasSizes[canvasFormat]
    // `sample` is sent even when empty, because its presence alone tells the page not to poll.
    const query = new URLSearchParams({ format: canvasFormat, preview: '1', sample: platform.read() })
    // Without widgets, the page takes the default placement for the credits.
    const shown = { ...studioState(editing.config, id, canvasFormat), assets: [], widgets: [] }
    // Behind the hash, so the browser does not send it with the request.
    const words = encodeURIComponent(JSON.stringify({ config: shown }))
    frame.src = `${overlayOrigin}${CREDITS_PAGE}${encodeURIComponent(id)}?${query}#${words}`
    show(screen, true)
    screen.style.aspectRatio = `${width} / ${height}`
    // Only after the screen is shown, as a hidden one has no width. A canvas of 1920 pixels in a
    // screen of 480 is scaled by 0.25.
    Object.assign(frame.style, {
      width: `${width}px`,
      height: `${height}px`,
      transform: `scale(${screen.clientWidth / width})`,
    })
    button.textContent = texts.close
    line.say(texts.shown)
  }

  function close(): void {
    // Nobody sees it any more, so it ends.
    frame.removeAttribute('src')
    show(screen, false)
    button.textContent = 'Preview'
    line.say('')
  }

  return {
    root: element(
      'div',
      { class: 'creditsSampleFields' },
      platform.root,
      element('div', { class: 'actions' }, button),
      screen,
      line.root,
    ),
    // To be called whenever the project becomes ready or stops being so.
    update: () => setFlag(button, 'disabled', !editing.ready),
  }
}
