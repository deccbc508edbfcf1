/*
 * Draws the settings card for chat on stream: the form for its look and place, the address of its
 * browser source and a sample. The card keeps no settings of its own; a refresh asks the context
 * for the current state and passes it to the form, the address and the sample. Edits go out
 * through the change callback, and the owner calls refresh when something has changed. Until a
 * paired creator's project is ready, a fresh look stands in and the fields are locked.
 */
import './chat-widget-ui.css'
import type { PlatformId } from '../../../../base/core/platforms.ts'
import {
  allowUnless,
  createButton,
  createCard,
  createNumberField,
  createSettingsForm,
  createToggleField,
  element,
  setText,
  show,
} from '../../../../base/page-tools/window/index.ts'
import { FROM_THE_NEXT } from '../../../../stream/overlay-projects/on-air.ts'
import {
  canvasSizes,
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
} from '../../../../stream/overlay-projects/widget-placement.ts'
import { formatNames } from '../../../../stream/overlay-widgets/browser-source.ts'
import type { OverlayBrowserOutput } from '../../../../stream/overlay-widgets/project-outputs.ts'
import { createFormatChoice, createSourceAddress } from '../../../../stream/overlay-widgets/window/index.ts'
import type { ChatWidgetChanges, ChatWidgetSettings } from '../../chat-widget-settings.ts'
import { createChatSample } from './chat-sample.ts'
import { createThemeField } from './theme-field.ts'

/** The layout whose chat the card shows and changes. */
export interface ChatWidgetContext extends ChatWidgetSettings {
  /**
   * Part of what tells one drawing's subject from the next: when it changes, an open sample
   * closes.
   */
  creatorId: string
  paired: boolean
  /** The project has loaded for this creator. */
  ready: boolean
  loadFailed: boolean
  /** The assistant's own stream runs, and goes on as it began. */
  onAir: boolean
  /** Why viewers don't see what is shown here; empty while they do. */
  unseen: string
  project: string
  projectId: string
  format: OverlayStudioCanvasFormat
  /**
   * Used by the sample alone; the form offers no field for it.
   */
  accent: string
  source: OverlayBrowserOutput
}

export interface ChatWidgetUiOptions {
  overlayOrigin: string
  /** Whose chat the sample shows first. */
  samplePlatform(): PlatformId
  /**
   * Asked again at each refresh and when a save is reported, so it has to give the state of that
   * moment and not a stored copy.
   */
  context(): ChatWidgetContext
  /** Settles once the change is saved. */
  change(change: Partial<ChatWidgetChanges>): Promise<void>
  chooseFormat(format: OverlayStudioCanvasFormat): void
  retry(): void
  copy(text: string): Promise<unknown>
}

export interface ChatWidgetUi {
  readonly root: HTMLElement
  refresh(): void
}

/** The look of a fresh layout, while there is none to show. */
const fresh = {
  enabled: false,
  theme: 'qiv-purple',
  accent: '#a855f7',
  placement: defaultOverlayWidgetPlacement('chat', 'landscape'),
} as const satisfies Partial<ChatWidgetContext>

const texts = {
  failed: 'Could not load the selected project. Retry loading; private samples are still available.',
  loading: 'Loading the selected project…',
  unpaired: 'Connect this computer to customize. Private samples are available now.',
  locked: 'Chat is locked. Unlock it in the canvas to change position or opacity.',
  off: 'Chat is off for this project. Turn on Show live chat before adding its browser source.',
  hideNow: ' To hide chat now, switch Live chat off in the Feature Library.',
  saving: 'Chat settings changed. Saving automatically…',
  copied: 'Browser-source URL copied. Use the dimensions below.',
  notCopied: 'Could not copy automatically. Select and copy the browser-source URL above.',
}

const usage =
  'Add a “Browser” source to your scene and paste the address, or drag it there. It stays empty until somebody writes.'

/**
 * The fields that belong to the box on the canvas. The same list lays them out and locks them, so
 * a field added here gets both.
 */
const boxFields = ['opacity', 'widthPercent', 'xPercent', 'yPercent'] as const

/**
 * Two decimals at most, and turning the text back into a number drops trailing zeros: 33.3333
 * becomes 33.33, and 45.00 becomes 45.
 */
const rounded = (value: number) => Number(value.toFixed(2))

function projectLine({ paired, ready, loadFailed, project, format }: ChatWidgetContext): string {
  // Pairing is checked first, because without it neither a loaded project nor a failed load
  // matters to the creator.
  if (!paired) return texts.unpaired
  if (ready) return `${project} · ${formatNames[format]}`
  return loadFailed ? texts.failed : texts.loading
}

/** How chat looks on stream, and where its browser source is found. */
export function createChatWidgetUi(options: ChatWidgetUiOptions): ChatWidgetUi {
  const { overlayOrigin, context, change, chooseFormat, retry, copy } = options
  /** Whose chat the sample shows. */
  let scope = ''
  const sample = createChatSample(overlayOrigin, options.samplePlatform)
  const project = element('p', { id: 'chatWidgetProject', class: 'help' })
  const retryButton = createButton('Retry loading', 'secondary', retry, { id: 'retryChatWidget' })
  const format = createFormatChoice(chooseFormat)
  // Any step is allowed, so that a fractional value such as 33.33 still counts as valid.
  const percent = (label: string, id: string, least = 0) =>
    createNumberField(label, { id, least, most: 100, step: 'any' })
  const fields = {
    enabled: createToggleField('Show live chat', { id: 'chatWidgetEnabled' }),
    theme: createThemeField('chatWidgetTheme'),
    opacity: percent('Opacity %', 'chatWidgetOpacity'),
    widthPercent: percent('Width %', 'chatWidgetWidth', 8),
    xPercent: percent('From left %', 'chatWidgetX'),
    yPercent: percent('From top %', 'chatWidgetY'),
  }
  const form = createSettingsForm<ChatWidgetChanges>({
    fields,
    texts: {
      unpaired: '',
      saving: texts.saving,
      saved({ enabled }) {
        const { onAir, unseen } = context()
        // While chat is shown, the reason viewers can't see it yet takes the place of the good
        // news.
        if (enabled) return `Saved. ${unseen || 'Your stream shows it now.'}`
        // Switching chat off in the middle of a stream doesn't reach that stream, so the creator
        // is told so and how to hide chat at once. Otherwise nothing is said here.
        return onAir ? `Saved. ${FROM_THE_NEXT}${texts.hideNow}` : ''
      },
      notSaved: 'Your chat settings could not be saved. They are unchanged.',
      // Before the project is ready the form shows chat as off only because of the fresh look, so
      // the line about chat being off must wait.
      standing: ({ enabled }) => (enabled || !context().ready ? '' : texts.off),
    },
    // The form shows opacity in percent, like the rest.
    async save(_settings, _creator, edits) {
      // Only edited fields are passed on, with 50 percent becoming 0.5. Comparing with undefined
      // keeps an opacity of 0, and leaving the key out keeps an untouched one from being
      // overwritten.
      await change({ ...edits, ...(edits.opacity !== undefined && { opacity: edits.opacity / 100 }) })
    },
  })
  const lock = element('p', { id: 'chatWidgetLock', class: 'help', text: texts.locked })
  const address = createSourceAddress({
    copy,
    outcome: (copied) => form.say(copied ? texts.copied : texts.notCopied, copied ? 'good' : 'quiet'),
  })
  address.link.id = 'chatWidgetUrl'
  address.copyButton.id = 'copyChatWidgetUrl'
  const dimensions = element('p', { id: 'chatWidgetDimensions', class: 'caption' })

  const root = createCard(
    { id: 'chatWidgetCard', title: 'Chat on your stream', findBy: 'OBS, browser source, overlay, widget' },
    project,
    retryButton,
    format.root,
    fields.enabled.root,
    element(
      'div',
      { class: 'chatWidgetSource' },
      element('strong', { text: 'In your streaming software' }),
      address.root,
      dimensions,
      element('p', { class: 'caption', text: usage }),
    ),
    fields.theme.root,
    sample.root,
    element(
      'div',
      { class: 'chatWidgetBox' },
      ...boxFields.map((field) => fields[field].root),
      element('p', { class: 'caption', text: 'Left and top are measured to the middle of the chat box.' }),
    ),
    lock,
    form.foot,
  )

  function drawForm(shown: ChatWidgetContext, usable: boolean): void {
    const { creatorId, paired, projectId, format, enabled, theme, placement } = shown
    const { opacity, widthPercent, xPercent, yPercent } = placement
    // Names what is being edited. A change of pairing, project or format gives the form a new
    // subject, while a new value in the same layout does not.
    const subject = JSON.stringify([paired, projectId, format])
    // A sample opened for one creator, project or format doesn't stay open for another. Redraws
    // with the same scope leave it alone.
    if (scope !== creatorId + subject) sample.close()
    scope = creatorId + subject
    // Three cases for the locks: with nothing usable all the fields are locked, with a box locked
    // on the canvas only its four fields are, and otherwise none. A locked box can therefore still
    // be switched off or given another theme.
    form.update({
      creator: paired ? creatorId : '',
      subject,
      settings: {
        enabled,
        theme,
        opacity: rounded(opacity * 100),
        widthPercent: rounded(widthPercent),
        xPercent: rounded(xPercent),
        yPercent: rounded(yPercent),
      },
      locked: usable ? (placement.locked ? boxFields : []) : ['enabled', 'theme', ...boxFields],
    })
    show(lock, placement.locked)
  }

  function drawSource({ enabled, format, source }: ChatWidgetContext, usable: boolean): void {
    const { width, height } = canvasSizes[format]
    const missing = enabled ? 'The browser-source link is not ready yet.' : 'Enable Live Chat first.'
    // Without a usable project no address is given out, though the dimensions below still follow
    // the chosen format.
    address.show(usable ? source : undefined)
    // An empty reason allows the button. Any other text blocks it and explains why, so chat that
    // is off can't be copied by mistake.
    allowUnless(address.copyButton, usable && enabled ? '' : missing)
    setText(dimensions, `Browser source: ${width} × ${height} (${formatNames[format]}).`)
  }

  function refresh(): void {
    const given = context()
    const usable = given.paired && given.ready
    // The fresh look goes on top of the given state, so it replaces switch, theme, accent and
    // placement but keeps project, format, pairing and load state for the lines that explain what
    // is missing.
    const shown = usable ? given : { ...given, ...fresh }
    setText(project, projectLine(shown))
    show(retryButton, shown.paired && shown.loadFailed)
    format.choose(shown.format)
    drawForm(shown, usable)
    drawSource(shown, usable)
    sample.update(shown)
  }

  // Fills the card before it is handed out, so the context must already be able to answer while
  // the card is being made.
  refresh()
  return { root, refresh }
}
