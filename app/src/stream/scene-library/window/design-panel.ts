import {
  createButton,
  createChoiceField,
  createColourField,
  createOfferedField,
  createSegmentsField,
  createSelect,
  createSliderField,
  createStatusLine,
  createToggleField,
  element,
  type SettingsField,
  type SettingsFields,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import type { ProjectPreview } from '../../overlay-widgets/window/index.ts'
import { designCollection, streamDesignCollections } from '../../stream-design/design-collections.ts'
import {
  animatedCollections,
  normalizeStreamDesign,
  type StreamDesignSettings,
} from '../../stream-design/stream-design.ts'
import { type DesignSettings, editedDesign, settingsOf, withSceneOf } from '../design-settings.ts'
import { type DesignScope, designFields, saveDesign } from '../save-design.ts'
import { createAppLook } from './app-look.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { createLookSample } from './previews.ts'

const headings: Readonly<Record<DesignScope, string>> = {
  project: 'Customize theme',
  goal: 'Goal design',
  charity: 'Fundraiser design',
}

const moments = [
  { value: 'follow', label: 'Follow' },
  { value: 'subscription', label: 'Subscription' },
  { value: 'gift', label: 'Gift' },
  { value: 'raid', label: 'Raid' },
  { value: 'goal', label: 'Goal reached' },
] as const

const texts = {
  moved: 'Your account, project or orientation changed. Close this preview and open it again for the selected project.',
  saving: 'Saving design and overlay visibility…',
  reaction: 'Private seasonal reaction preview. Nothing was sent to viewers or changed in rewards.',
  celebration: 'Private celebration preview · your goal totals are unchanged.',
} as const

function createFields(): SettingsFields<DesignSettings> & { palette: ReturnType<typeof createOfferedField> } {
  const collections = streamDesignCollections.map(({ id, name }) => ({ value: id, label: name }))
  return {
    collection: createChoiceField('Theme', collections, { id: 'designCollection' }),
    extraLifeStyle: createSegmentsField('Character', [
      { value: 'hospital', label: 'Hospital' },
      { value: 'game-day', label: 'Game day' },
    ]),
    palette: createOfferedField('Colors', { id: 'designPalette' }),
    primary: createColourField('Main', { id: 'designPrimary' }),
    secondary: createColourField('Second', { id: 'designSecondary' }),
    font: createChoiceField(
      'Font',
      [
        { value: '', label: 'The look’s own' },
        { value: 'arial', label: 'Arial' },
        { value: 'verdana', label: 'Verdana' },
        { value: 'georgia', label: 'Georgia' },
        { value: 'trebuchet', label: 'Trebuchet' },
        { value: 'mono', label: 'Typewriter' },
      ],
      { id: 'designFont' },
    ),
    customText: createToggleField('Own text color', { id: 'designCustomText' }),
    textColor: createColourField('Text', { id: 'designTextColor' }),
    customBackground: createToggleField('Own panel color', { id: 'designCustomBackground' }),
    backgroundColor: createColourField('Panels', { id: 'designBackgroundColor' }),
    glow: createSliderField('Glow', { id: 'designGlow', least: 0, most: 100, step: 1, unit: '%' }),
    thickness: createSliderField('Frame', { id: 'designWidth', least: 1, most: 16, step: 1, unit: String }),
    motion: createToggleField('Moves gently', { id: 'designMotion' }),
    motionStyle: createChoiceField(
      'Movement',
      [
        { value: 'shimmer', label: 'The look’s own' },
        { value: 'trail', label: 'Running light' },
        { value: 'pulse', label: 'Pulse' },
      ],
      { id: 'designMotionStyle' },
    ),
    motionSpeed: createSliderField('One round', { id: 'designMotionSpeed', least: 2, most: 12, step: 1, unit: 's' }),
    celebrations: createToggleField('Celebrate goals', {
      id: 'designCelebrations',
      help: 'A short thank-you when a goal passes a quarter, a half, three quarters and its target.',
    }),
    parts: createChoiceField(
      'Dresses',
      [
        { value: 'all', label: 'Everything' },
        { value: 'frames', label: 'Camera and game frames' },
        { value: 'widgets', label: 'Widgets' },
      ],
      { id: 'designParts' },
    ),
  }
}

export interface DesignPanel {
  readonly root: HTMLElement
  readonly isOpen: boolean
  /** With a design that isn't saved yet, with what was put away here, or with what the open project has. */
  open(scope?: DesignScope, design?: StreamDesignSettings): void
  close(): void
  /** Makes room for something else. The selection waits until the same project is opened here again. */
  putAway(): void
}

export interface DesignPanelOptions extends Pick<SceneLibraryOptions, 'editing' | 'tryOn' | 'added' | 'toggled'> {
  preview: Pick<ProjectPreview, 'tell'>
  /** Leads back to where looks are found. */
  back(): void
}

/** Fine-tunes a design. The canvas wears it while it is edited, and nothing is saved before Apply. */
export function createDesignPanel({ editing, tryOn, added, toggled, preview, back }: DesignPanelOptions): DesignPanel {
  const fields = createFields()
  const names = Object.keys(fields) as (keyof DesignSettings)[]
  const field = (name: keyof DesignSettings) => fields[name] as SettingsField<unknown>
  const status = createStatusLine('designStatus')
  const kicker = element('p', { class: 'caption' })
  const title = element('h3', { id: 'streamDesignTitle', tabIndex: -1 })
  const sample = createLookSample('Community goal', '$625 of $1,000', 62.5)
  const appLook = createAppLook(status.say)
  const apply = createButton('Apply', 'primary', () => void finish(selection), { id: 'applyStreamDesign' })
  const reset = createButton('', 'secondary', () => void finish(undefined), { id: 'resetStreamDesign' })
  const kind = createSelect(moments, () => {}, { id: 'spookyPreviewKind', 'aria-label': 'What happens' })
  const react = createButton('Play', 'secondary', () => {
    preview.tell({ type: 'qiv-spooky-test', kind: kind.value })
    status.say(texts.reaction)
  })
  const reactions = element('div', { class: 'designTry' }, kind, react)
  const celebrate = createButton('Play a celebration', 'secondary', () => {
    preview.tell({
      type: 'qiv-goal-celebration-test',
      target: scope === 'charity' ? 'charity' : 'goal',
      milestone: 100,
    })
    status.say(texts.celebration)
  })
  // The switches before them say what they colour.
  for (const { root: own } of [fields.textColor, fields.backgroundColor]) own.classList.add('bareLabel')
  const row = (...of: (keyof DesignSettings)[]) =>
    element('div', { class: 'designRow' }, ...of.map((name) => field(name).root))
  const part = (heading: string, ...children: HTMLElement[]) =>
    element('section', { class: 'inspectorPart' }, element('h4', { text: heading }), ...children)
  const form = element(
    'div',
    { class: 'designForm' },
    part('Look', fields.collection.root, fields.extraLifeStyle.root, fields.palette.root, row('primary', 'secondary')),
    part(
      'Words and panels',
      fields.font.root,
      row('customText', 'textColor'),
      row('customBackground', 'backgroundColor'),
    ),
    part('Edges and light', fields.thickness.root, fields.glow.root),
    part('Movement', fields.motion.root, fields.motionStyle.root, fields.motionSpeed.root, reactions),
    part('Goals', fields.celebrations.root, celebrate),
    part('Where', fields.parts.root, appLook.root),
  )
  const root = element(
    'section',
    { id: 'streamDesignLibrary', class: 'card designPanel', 'aria-labelledby': title.id, hidden: true },
    element(
      'header',
      { class: 'cardHead' },
      element('div', {}, kicker, title),
      createButton('Back to looks', 'quiet', () => {
        close()
        back()
      }),
    ),
    element('div', { class: 'designSample' }, sample.root),
    form,
    status.root,
    element(
      'div',
      { class: 'actions' },
      apply,
      reset,
      createButton('Close', 'quiet', () => close()),
    ),
  )
  let scope: DesignScope = 'project'
  let selection = normalizeStreamDesign({ collection: 'neon-pulse' })!
  let opened = ''
  let applying = false
  let waiting: { place: string; scope: DesignScope; design: StreamDesignSettings } | undefined

  const place = () => JSON.stringify([editing.creator, editing.project.id, editing.project.canvasFormat])

  function showSelection(): void {
    sample.wear(normalizeStreamDesign({ ...selection, seasonalScene: false }))
    if (opened === place()) tryOn.start({ edit: () => designFields(scope, selection) })
  }

  function draw(): void {
    const { collection, textColor, backgroundColor, motion } = selection
    const { name, palettes } = designCollection(collection)!
    const entries = palettes.map((palette, at) => element('option', { value: String(at), text: palette.name }))
    fields.palette.offer([...entries, element('option', { value: 'custom', text: 'Custom colors' })])
    const settings = settingsOf(selection)
    for (const each of names) {
      field(each).write(settings[each])
      field(each).enable(!applying)
    }
    fields.textColor.enable(!applying && textColor !== undefined)
    fields.backgroundColor.enable(!applying && backgroundColor !== undefined)
    for (const moving of ['motionStyle', 'motionSpeed'] as const) field(moving).enable(!applying && motion)
    show(fields.extraLifeStyle.root, collection === 'extra-life')
    show(reactions, animatedCollections.includes(collection))
    setText(title, name)
    appLook.update(collection)
    for (const button of [apply, reset, celebrate, react]) setFlag(button, 'disabled', applying)
    setText(apply, applying ? 'Saving design…' : 'Apply')
  }

  function edit({ target }: Event): void {
    const name = names.find((each) => target instanceof Node && field(each).root.contains(target))
    if (!name) return
    const settings = Object.fromEntries(names.map((each) => [each, field(each).read()])) as unknown as DesignSettings
    const next = editedDesign(selection, name, settings)
    if (JSON.stringify(next) === JSON.stringify(selection)) return
    selection = next
    draw()
    showSelection()
  }
  form.addEventListener('input', edit)
  form.addEventListener('change', edit)

  /** Without a design, the project wears its plain theme again, and a widget what the project wears. */
  async function finish(design: StreamDesignSettings | undefined): Promise<void> {
    if (applying) return
    if (opened !== place() || !editing.ready) {
      status.say(texts.moved, 'waiting')
      return
    }
    const wanted =
      design && scope === 'project' ? withSceneOf(normalizeStreamDesign(editing.layout.design), design) : design
    applying = true
    draw()
    status.say(texts.saving)
    try {
      await saveDesign(editing, designFields(scope, wanted))
      applying = false
      close()
      added(design ? `${title.textContent} is applied.` : 'The design is off.')
    } catch (error) {
      applying = false
      draw()
      showSelection()
      status.say((error as Error).message, 'bad')
    }
  }

  function close(): void {
    if (root.hidden) return
    waiting = undefined
    tryOn.end()
    appLook.restore()
    sample.wear(undefined)
    show(root, false)
    toggled(false)
  }

  return {
    root,
    get isOpen() {
      return !root.hidden
    },
    open(wanted = 'project', given) {
      const { layout } = editing
      const kept = waiting?.place === place() && waiting.scope === wanted ? waiting.design : undefined
      const design = given ?? kept
      const own = wanted === 'project' ? undefined : normalizeStreamDesign(layout[`${wanted}Design`])
      scope = wanted
      selection =
        design ?? own ?? normalizeStreamDesign(layout.design) ?? normalizeStreamDesign({ collection: 'neon-pulse' })!
      opened = place()
      setText(kicker, `${headings[scope]} · ${formatNames[editing.project.canvasFormat]}`)
      setText(reset, scope === 'project' ? 'Take the look off' : 'Follow the project')
      setAttribute(root, 'data-scope', scope)
      show(fields.parts.root, scope === 'project')
      status.say('')
      show(root, true)
      toggled(true)
      draw()
      showSelection()
      root.scrollTop = 0
      title.focus({ preventScroll: true })
    },
    close,
    putAway() {
      const kept = !root.hidden && { place: opened, scope, design: selection }
      close()
      if (kept) waiting = kept
    },
  }
}
