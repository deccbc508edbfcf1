/*
 * Builds the form for a design and turns every touch into one full set of settings. The fields are
 * keyed by setting name, and reading, writing and enabling all go through those names. Edits leave
 * through `edited`, and the owner answers by calling `draw` with the resulting selection, which
 * writes every field again and decides which are shown or open. The form itself keeps no design.
 */
import {
  createButton,
  createChoiceField,
  createColourField,
  createOfferedField,
  createSegmentsField,
  createSelect,
  createSliderField,
  createToggleField,
  element,
  type SettingsField,
  type SettingsFields,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import { designGlows } from '../../stream-design/apply-stream-design.ts'
import { designCollection, streamDesignCollections } from '../../stream-design/design-collections.ts'
import { animatedCollections, type StreamDesignSettings } from '../../stream-design/stream-design.ts'
import { type DesignSettings, settingsOf } from '../design-settings.ts'

const moments = [
  { value: 'follow', label: 'Follow' },
  { value: 'subscription', label: 'Subscription' },
  { value: 'gift', label: 'Gift' },
  { value: 'bits', label: 'Paid message' },
  { value: 'raid', label: 'Raid' },
  { value: 'goal', label: 'Goal reached' },
] as const

/**
 * The keys have to be the names of the settings, since the form walks over them to read and write.
 * A new setting needs a field here, and a place in one of the parts below to be seen.
 */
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
    extraLifeReactions: createToggleField('Answer what happens', {
      id: 'extraLifeEventReactions',
      help: 'Hearts rise from your fundraiser and your frames.',
    }),
    extraLifeCelebrationMotion: createToggleField('Balloons for donations and gifts', {
      id: 'extraLifeScreenCelebrations',
    }),
    extraLifeArtwork: createToggleField('Artwork on frames', { id: 'extraLifeEdgeArtwork' }),
    extraLifeThemedAlerts: createToggleField('Sign on alerts', { id: 'extraLifeThemedAlerts' }),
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

/** What an Extra Life design answers in its own way. */
const reactions = [
  { value: 'donation', label: 'Donation' },
  { value: 'gift', label: 'Gift' },
  { value: 'milestone', label: 'Goal reached' },
  { value: 'community', label: 'Community moment' },
  { value: 'winner', label: 'Giveaway winner' },
] as const

/**
 * The form performs none of these itself: it reports what was pressed or touched, and the owner
 * plays, saves or redraws. `app` and `own` are elements made elsewhere that are merely given a
 * place.
 */
export interface DesignFormOptions {
  /** Plays a moment of the stream, for the creator alone. */
  play(moment: string): void
  /** Plays a reaction of the Extra Life design, for the creator alone. */
  react(kind: string): void
  celebrate(): void
  /** Turns everything on that an Extra Life design can do. */
  makeReactive(): void
  /** Hears which setting was touched. */
  edited(name: keyof DesignSettings, settings: DesignSettings): void
  /** Lets this app wear the design. */
  app: HTMLElement
  /** What other features have for the collection. */
  own: HTMLElement
}

/**
 * The heading comes first, then the children in the order given.
 */
function createPart(heading: string, ...children: HTMLElement[]): HTMLElement {
  return element('section', { class: 'inspectorPart' }, element('h4', { text: heading }), ...children)
}

/** Everything that can be set of a design. */
export function createDesignForm(options: DesignFormOptions) {
  const { play, react, celebrate, makeReactive, edited, app, own } = options
  const fields = createFields()
  // Taken from the fields themselves, so reading, writing and the search for a touched field cover
  // the same settings.
  const names = Object.keys(fields) as (keyof DesignSettings)[]
  // The fields hold values of different types. Treating each as unknown lets one loop serve them
  // all.
  const field = (name: keyof DesignSettings) => fields[name] as SettingsField<unknown>
  // Collects the buttons that act on the design, so that `draw` can close them together while a
  // save is running.
  const buttons: HTMLButtonElement[] = []
  function createDeed(label: string, press: () => void): HTMLElement {
    const button = createButton(label, 'secondary', press)
    buttons.push(button)
    return button
  }
  // Pairs a choice with a Play button. The value is read at the press, so choosing alone plays
  // nothing, and the select needs no handler of its own.
  function createTrial(choices: Parameters<typeof createSelect>[0], id: string, tryIt: (kind: string) => void) {
    const kind = createSelect(choices, () => {}, { id, 'aria-label': 'What happens' })
    return element(
      'div',
      { class: 'designTry' },
      kind,
      createDeed('Play', () => tryIt(kind.value)),
    )
  }
  // Kept in a variable because `draw` hides it for collections that don't move.
  const trial = createTrial(moments, 'spookyPreviewKind', play)
  // The switches before them say what they colour.
  for (const { root: own } of [fields.textColor, fields.backgroundColor]) own.classList.add('bareLabel')
  // Puts fields side by side in the order named, such as the switch for an own text color and the
  // color it opens.
  const row = (...of: (keyof DesignSettings)[]) =>
    element('div', { class: 'designRow' }, ...of.map((name) => field(name).root))
  const charity = createPart(
    'Charity stream',
    fields.extraLifeReactions.root,
    fields.extraLifeCelebrationMotion.root,
    fields.extraLifeArtwork.root,
    fields.extraLifeThemedAlerts.root,
    createTrial(reactions, 'extraLifeReactionKind', react),
    createDeed('Turn all of it on', makeReactive),
  )
  // Kept apart because the owner hides it when a single widget is being dressed.
  const where = createPart('Where', fields.parts.root)
  const root = element(
    'div',
    { class: 'designForm' },
    createPart(
      'Look',
      fields.collection.root,
      fields.extraLifeStyle.root,
      fields.palette.root,
      row('primary', 'secondary'),
    ),
    createPart(
      'Words and panels',
      fields.font.root,
      row('customText', 'textColor'),
      row('customBackground', 'backgroundColor'),
    ),
    createPart('Edges and light', fields.thickness.root, fields.glow.root),
    createPart('Movement', fields.motion.root, fields.motionStyle.root, fields.motionSpeed.root, trial),
    charity,
    own,
    createPart('Goals', fields.celebrations.root, createDeed('Play a celebration', celebrate)),
    where,
    createPart('This app', app),
  )

  function edit({ target }: Event): void {
    // Finds the field whose element holds the target. The selects beside the Play buttons, and the
    // elements under `app` and `own`, lie in no field, so their events find no name and are
    // ignored.
    const name = names.find((each) => target instanceof Node && field(each).root.contains(target))
    if (name)
      edited(name, Object.fromEntries(names.map((each) => [each, field(each).read()])) as unknown as DesignSettings)
  }
  // Events bubble up from the controls, so one listener each serves the whole form. One touch can
  // raise both input and change and so report the same settings twice; the owner has to bear that.
  root.addEventListener('input', edit)
  root.addEventListener('change', edit)

  return {
    root,
    /** Only a whole project can be dressed in parts. */
    showParts: (shown: boolean) => show(where, shown),
    // Has to run after every change of the selection. `open` is false while a save is running,
    // which closes every field and button. The collection has to be a known one, since its
    // palettes are read without a check.
    draw(selection: StreamDesignSettings, open: boolean): void {
      const { collection, textColor, backgroundColor, motion } = selection
      // The value of a palette is its position as text: "0" for the first, "1" for the second.
      // "custom" stands after them for colors that match none.
      const entries = designCollection(collection)!.palettes.map((palette, at) =>
        element('option', { value: String(at), text: palette.name }),
      )
      // Comes before the values are written, because a select can't take a value that it has no
      // option for.
      fields.palette.offer([...entries, element('option', { value: 'custom', text: 'Custom colors' })])
      const settings = settingsOf(selection)
      for (const name of names) {
        field(name).write(settings[name])
        // Opens or closes everything alike first. The lines after the loop then narrow that down,
        // so they can't move above it.
        field(name).enable(open)
      }
      // A color can be set only once its switch has given the design one. With `open` true and no
      // text color, the field stays closed.
      fields.textColor.enable(open && textColor !== undefined)
      fields.backgroundColor.enable(open && backgroundColor !== undefined)
      for (const name of ['motionStyle', 'motionSpeed'] as const) field(name).enable(open && motion)
      // Settings that mean nothing for the collection are hidden instead of closed. Their fields
      // are still written above and read with the others on an edit.
      show(fields.glow.root, designGlows(selection))
      show(fields.extraLifeStyle.root, collection === 'extra-life')
      show(charity, collection === 'extra-life')
      show(trial, animatedCollections.includes(collection))
      for (const button of buttons) setFlag(button, 'disabled', !open)
    },
  }
}
