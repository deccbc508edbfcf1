/*
 * Draws the card that sets how chat looks on stream and gives out the address of its browser
 * source. Each refresh reads the context anew and redraws the controls from it, with a fresh look
 * standing in while no project is usable. Edits go the other way: a control passes its change to
 * the caller, waits for the save, reports the outcome and refreshes again. A scope string made of
 * creator, pairing, project and format ties messages and samples to the layout they were about.
 */
import './chat-widget-ui.css'
import { friendlyBridgeError } from '../../../core/bridge-error.ts'
import { type BrowserSource, formatNames } from '../../../overlay-studio/browser-source.ts'
import { type OverlayStudioTheme, overlayStudioThemes } from '../../../overlay-studio/overlay-studio-config.ts'
import {
  type CanvasFormat,
  canvasFormats,
  canvasSizes,
  defaultOverlayWidgetPlacement,
} from '../../../overlay-studio/widget-placement.ts'
import { createSourceAddress } from '../../../overlay-studio/window/index.ts'
import {
  createButton,
  createCard,
  createField,
  createSegments,
  createSelect,
  createStatusLine,
  createSwitch,
  element,
  setAttribute,
  setFlag,
  setText,
  setValue,
  show,
} from '../../../page-tools/window/index.ts'
import type { ChatWidgetChanges, ChatWidgetSettings } from '../../chat-widget-settings.ts'
import { createChatSample } from './chat-sample.ts'

/** The layout whose chat the card shows and changes. */
export interface ChatWidgetContext extends ChatWidgetSettings {
  creatorId: string
  paired: boolean
  /** The project has loaded for this creator. */
  ready: boolean
  loadFailed: boolean
  project: string
  projectId: string
  format: CanvasFormat
  accent: string
  source: BrowserSource
}

export interface ChatWidgetUiOptions {
  overlayOrigin: string
  context(): ChatWidgetContext
  /** Settles once the change is saved. */
  change(change: Partial<ChatWidgetChanges>): Promise<void>
  chooseFormat(format: CanvasFormat): void
  retry(): void
  copy(text: string): Promise<unknown>
}

export interface ChatWidgetUi {
  readonly root: HTMLElement
  refresh(): void
}

/**
 * Typed as a full record, so a theme added to the list without a name here fails to compile.
 */
const themeNames: Readonly<Record<OverlayStudioTheme, string>> = {
  'brand-match': 'Match my brand',
  'qiv-purple': 'QIV Purple',
  'clean-dark': 'Clean dark',
  neon: 'Neon',
  glass: 'Glass',
  'bold-broadcast': 'Bold broadcast',
  'soft-gradient': 'Soft gradient',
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
  saving: 'Chat settings changed. Saving automatically…',
  copied: 'Browser-source URL copied. Use the dimensions below.',
  notCopied: 'Could not copy automatically. Select and copy the browser-source URL above.',
}

const usage =
  'Add a “Browser” source to your scene and paste the address, or drag it there. It stays empty until somebody writes.'

/**
 * The keys double as the names of the changes sent on saving, and their order is the order of the
 * fields on the card. The upper bound is 100 for each of them.
 */
const numberFields = {
  opacity: { label: 'Opacity %', id: 'chatWidgetOpacity', least: 0 },
  widthPercent: { label: 'Width %', id: 'chatWidgetWidth', least: 8 },
  xPercent: { label: 'From left %', id: 'chatWidgetX', least: 0 },
  yPercent: { label: 'From top %', id: 'chatWidgetY', least: 0 },
} as const
type NumberField = keyof typeof numberFields

/**
 * The order matters: a missing pairing outranks the rest, and a loaded project shows its name even
 * if a failure is also marked.
 */
function projectLine({ paired, ready, loadFailed, project, format }: ChatWidgetContext): string {
  if (!paired) return texts.unpaired
  if (ready) return `${project} · ${formatNames[format]}`
  return loadFailed ? texts.failed : texts.loading
}

/** How chat looks on stream, and where its browser source is found. */
export function createChatWidgetUi(options: ChatWidgetUiOptions): ChatWidgetUi {
  const { overlayOrigin, context, change, chooseFormat, retry, copy } = options
  /** Whose settings stand on the card: whatever was said about others is no longer true. */
  let scope = ''
  const feedback = createStatusLine()
  const sample = createChatSample(overlayOrigin)
  const project = element('p', { id: 'chatWidgetProject', class: 'help' })
  const retryButton = createButton('Retry loading', 'secondary', retry, { id: 'retryChatWidget' })
  const format = createSegments(
    'Format',
    canvasFormats.map((value) => ({ value, label: formatNames[value] })),
    chooseFormat,
  )
  const enabled = createSwitch('Show live chat', (on) => void edit({ enabled: on }))
  enabled.input.id = 'chatWidgetEnabled'
  enabled.input.dataset.needsPairing = ''
  const theme = createSelect(
    overlayStudioThemes.map((value) => ({ value, label: themeNames[value] })),
    (value) => void edit({ theme: value }),
    { id: 'chatWidgetTheme', 'data-needs-pairing': '' },
  )
  const lock = element('p', { id: 'chatWidgetLock', class: 'help', text: texts.locked })
  const address = createSourceAddress({
    copy,
    outcome: (copied) => feedback.say(copied ? texts.copied : texts.notCopied, copied ? 'good' : 'quiet'),
  })
  address.link.id = 'chatWidgetUrl'
  address.copyButton.id = 'copyChatWidgetUrl'
  const dimensions = element('p', { id: 'chatWidgetDimensions', class: 'caption' })

  function createNumber(field: NumberField): HTMLInputElement {
    const { id, least } = numberFields[field]
    return element('input', {
      id,
      type: 'number',
      min: String(least),
      max: '100',
      step: 'any',
      required: true,
      // Saves on the change event, thus once a value is committed rather than at each keystroke.
      onchange: ({ currentTarget }) => void editNumber(field, currentTarget as HTMLInputElement),
    })
  }
  // Keeps each input beside its field name, so that drawing can find the matching placement value
  // later.
  const numbers = Object.keys(numberFields).map((name) => {
    const field = name as NumberField
    return { field, input: createNumber(field) }
  })

  const root = createCard(
    { id: 'chatWidgetCard', title: 'Chat on your stream', findBy: 'OBS, browser source, overlay, widget' },
    project,
    retryButton,
    format.root,
    enabled.root,
    element(
      'div',
      { class: 'chatWidgetSource' },
      element('strong', { text: 'In your streaming software' }),
      address.root,
      feedback.root,
      dimensions,
      element('p', { class: 'caption', text: usage }),
    ),
    createField('Look', theme),
    sample.root,
    element(
      'div',
      { class: 'chatWidgetBox', 'data-needs-pairing': '' },
      ...numbers.map(({ field, input }) => createField(numberFields[field].label, input)),
      element('p', { class: 'caption', text: 'Left and top are measured to the middle of the chat box.' }),
    ),
    lock,
  )

  // Shared by the switch, the theme list and the number fields. It does nothing unless a project
  // is loaded for a paired creator, since there would be no layout to change.
  async function edit(changed: Partial<ChatWidgetChanges>): Promise<void> {
    const { paired, ready } = context()
    if (!paired || !ready) return
    // Remembers which layout the edit was for. If the creator moves from landscape to another
    // format before the save settles, the scope differs and the late message is dropped instead of
    // appearing under the wrong layout.
    const edited = scope
    const say: typeof feedback.say = (...said) => edited === scope && feedback.say(...said)
    say(texts.saving)
    try {
      await change(changed)
      // Reads the context again after the save, so changing the theme while chat is off reports
      // that it is off, not that the stream shows it.
      if (context().enabled) say('Saved. Your stream shows it now.', 'good')
      else say(texts.off)
    } catch (error) {
      say(friendlyBridgeError(error, 'Your chat settings could not be saved. They are unchanged.'), 'bad')
    }
    // Runs after success and failure alike; a switch or theme that could not be saved returns to
    // the value the context still holds.
    refresh()
  }

  // Checks the lock at the time of the edit, because it may have been set since the field was last
  // drawn. An emptied field fails the validity check through its required mark, which keeps NaN
  // out of the saved placement.
  async function editNumber(field: NumberField, input: HTMLInputElement): Promise<void> {
    if (context().placement.locked) return refresh()
    if (!input.checkValidity()) return feedback.say(input.validationMessage, 'bad')
    // Opacity is stored as a fraction and shown as a percentage, so 55 is sent as 0.55; the other
    // fields are percentages on both sides.
    await edit({ [field]: field === 'opacity' ? input.valueAsNumber / 100 : input.valueAsNumber })
  }

  /** Answers whether the card shows another layout than before. */
  function followScope({ creatorId, paired, projectId, format }: ChatWidgetContext): boolean {
    // Written as JSON so that neighbouring parts cannot run together: the pairs "a", "bc" and
    // "ab", "c" stay different. The empty starting scope equals no such text, so the first refresh
    // always counts as a move.
    const next = JSON.stringify([creatorId, paired, projectId, format])
    if (next === scope) return false
    scope = next
    feedback.say('')
    // An open sample belongs to the layout being left, so it is closed along with the old message.
    sample.close()
    return true
  }

  function drawNumbers({ placement }: ChatWidgetContext, usable: boolean, moved: boolean): void {
    for (const { field, input } of numbers) {
      // The product can carry a rounding tail: 0.55 * 100 gives 55.00000000000001, which the
      // two-decimal rounding below turns back into 55.
      const value = field === 'opacity' ? placement.opacity * 100 : placement[field]
      // Whatever is being typed stays.
      if (moved || document.activeElement !== input) setValue(input, String(Number(value.toFixed(2))))
      setFlag(input, 'disabled', !usable || placement.locked)
    }
    show(lock, placement.locked)
  }

  function drawSource({ enabled, format, source }: ChatWidgetContext, usable: boolean): void {
    const { width, height } = canvasSizes[format]
    const missing = enabled ? 'The browser-source link is not ready yet.' : 'Enable Live Chat first.'
    const ready = usable && enabled
    // The address is shown for a loaded project even while chat is off, but copying waits until
    // chat is on; the button's title then gives the reason.
    address.show(usable ? source : undefined)
    setFlag(address.copyButton, 'disabled', !ready)
    setAttribute(address.copyButton, 'title', ready ? undefined : missing)
    setText(dimensions, `Browser source: ${width} × ${height} (${formatNames[format]}).`)
  }

  function refresh(): void {
    const given = context()
    const usable = given.paired && given.ready
    // Without a usable project, the look and placement come from the fresh layout, while creator,
    // project and format stay as given.
    const shown = usable ? given : { ...given, ...fresh }
    // Must run before the numbers are drawn: on a move even the focused field is overwritten, as
    // its draft was meant for another layout.
    const moved = followScope(shown)
    setText(project, projectLine(shown))
    show(retryButton, shown.paired && shown.loadFailed)
    format.choose(shown.format)
    enabled.input.checked = shown.enabled
    theme.value = shown.theme
    for (const control of [enabled.input, theme]) setFlag(control, 'disabled', !usable)
    drawNumbers(shown, usable, moved)
    drawSource(shown, usable)
    // Fills the line only when it is hidden, so this standing hint does not push out the outcome
    // of a save or a copy.
    if (usable && !shown.enabled && feedback.root.hidden) feedback.say(texts.off)
    sample.update(shown)
  }

  // The first draw has to wait until here, since it uses the controls and the number inputs
  // created above.
  refresh()
  return { root, refresh }
}
