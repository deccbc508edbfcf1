/*
 * Builds the form for one item of the open layout, be it a widget or a picture, and sends its
 * edits to `Editing`. The form holds just the item's key and looks the item up afresh each time,
 * so there is no copy to go stale. `settingsOf` turns the item into form values and `fieldsOf`
 * turns edits back into item fields, while `change` is the one way out, for fields and color
 * matching alike. `select` has to name an item before anything shows.
 */
import { boundedNumber } from '../../../base/core/normalize.ts'
import {
  createButton,
  createChoiceField,
  createColourField,
  createNumberField,
  createSelect,
  createSliderField,
  createStatusLine,
  createSwitch,
  createToggleField,
  element,
  type SettingsField,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../editing.ts'
import { type ItemKey, isAsset, type LayoutItem, layoutItem, sponsorFields, withItemFields } from '../layout-items.ts'
import type { ProjectLayout } from '../layout-record.ts'
import {
  type ItemColours,
  normalizeOverlayBorder,
  type OverlayBorder,
  type OverlayFont,
  overlayFontOptions,
} from '../overlay-item-style.ts'
import { usedSettings } from '../used-settings.ts'
import { widgetLimits } from '../widget-limits.ts'
import { createBorderFields } from './border-fields.ts'
import { pickScreenColour } from './colour-match.ts'
import { createEditingForm } from './layout-form.ts'

/**
 * The keys are the item's field names, also used to recognize color edits; the values are the
 * words for the status line.
 */
const paints = { textColor: 'text', panelColor: 'panel', accentColor: 'accent' } as const
const paintNames: Readonly<Record<Paint, string>> = {
  textColor: 'Text color',
  panelColor: 'Panel color',
  accentColor: 'Accent color',
}
type Paint = keyof typeof paints

/**
 * Values as the form shows them, not as an item stores them: opacity runs to 100, an empty color
 * or the font 'inherit' means following the project, and the border is one value.
 */
interface ItemSettings {
  border: OverlayBorder
  xPercent: number
  yPercent: number
  widthPercent: number
  /** In percent. */
  opacity: number
  locked: boolean
  plane: 'backdrop' | 'foreground'
  zIndex: number
  sponsor: boolean
  fontPreset: OverlayFont
  textColor: string
  panelColor: string
  accentColor: string
}

const texts = {
  border: 'Border updated · saving automatically…',
  look: 'Item font and colors updated · saving automatically…',
} as const

/**
 * Only the first edited name decides: `textColor` gives the words for the look, while `xPercent`
 * gives none and leaves the message to `changeAll`.
 */
function wordsFor(edits: Partial<ItemSettings>): string | undefined {
  const [name = ''] = Object.keys(edits)
  if (name.startsWith('border')) return texts.border
  return name === 'fontPreset' || name in paints ? texts.look : undefined
}

/** A color of the item's own, which begins with what it has on stream; off, it follows the project. */
function createOwnColourField(label: string, shown: () => string): SettingsField<string> {
  const colour = createColourField(`${label} color`)
  const own = createSwitch(`Own ${label} color`, draw)
  // Before anybody reads the field.
  own.input.addEventListener('input', () => own.input.checked && colour.write(shown()))
  function draw(): void {
    show(colour.root, own.input.checked)
  }
  return {
    root: element('div', { class: 'ownColour' }, own.root, colour.root),
    control: own.input,
    // The empty string stands for "no color of its own", whatever the hidden color field still
    // holds.
    read: () => (own.input.checked ? colour.read() : ''),
    write(value) {
      own.input.checked = value !== ''
      // An empty value leaves the color field alone, as it isn't a color that the field could
      // show.
      if (value) colour.write(value)
      draw()
    },
    enable(enabled) {
      setFlag(own.input, 'disabled', !enabled)
      colour.enable(enabled)
    },
  }
}

function createBorderField(): SettingsField<OverlayBorder> {
  // The callback does nothing because the group is passed on as a single field, which is read and
  // written as a whole.
  const fields = createBorderFields(() => {})
  const root = element('fieldset', { class: 'itemBorder' }, fields.root)
  return {
    root,
    control: root,
    read: fields.read,
    write: fields.write,
    // A disabled fieldset disables all the controls inside it, so the four fields need no handling
    // one by one.
    enable: (enabled) => setFlag(root, 'disabled', !enabled),
  }
}

/**
 * Dragging can leave long fractions: 33.33333 becomes 33.33, and 50 stays 50 because `Number`
 * drops the zeros that `toFixed` adds.
 */
const rounded = (value: number) => Number(value.toFixed(2))

function settingsOf(item: LayoutItem): ItemSettings {
  // Widgets have no plane, order or sponsor flag, so the fallbacks below fill those settings for
  // them.
  const media = isAsset(item) ? item : undefined
  return {
    border: normalizeOverlayBorder(item),
    xPercent: rounded(item.xPercent),
    yPercent: rounded(item.yPercent),
    widthPercent: rounded(item.widthPercent),
    opacity: Math.round(item.opacity * 100),
    locked: item.locked,
    plane: media?.plane ?? 'foreground',
    zIndex: media?.zIndex ?? 1,
    sponsor: media?.sponsor ?? false,
    fontPreset: item.fontPreset ?? 'inherit',
    textColor: item.textColor ?? '',
    panelColor: item.panelColor ?? '',
    accentColor: item.accentColor ?? '',
  }
}

/** The item's fields with these edits. Those that follow the project again are named, and empty. */
function fieldsOf(edits: Partial<ItemSettings>, item: LayoutItem): Partial<LayoutItem> {
  // These four need converting and are taken out; the rest keep their names and values. The colors
  // are still in `others`, so their converted entries must be spread last to replace an empty
  // string with `undefined`.
  const { border, opacity, fontPreset, widthPercent, ...others } = edits
  // A picture can't fade below 0.05, while a widget may reach 0: 3 percent becomes 0.05 for a
  // picture and 0.03 for a widget. Width has such a floor too, 2 for pictures and 8 for widgets.
  const least = isAsset(item) ? 0.05 : 0
  // Only edited colors get an entry, so changing one doesn't clear the other two.
  const own = Object.keys(paints).filter((name) => name in edits) as Paint[]
  return {
    ...others,
    ...border,
    ...(opacity !== undefined && { opacity: boundedNumber(opacity / 100, least, 1, 1) }),
    ...(widthPercent !== undefined && {
      widthPercent: Math.max(widthPercent, isAsset(item) ? 2 : widgetLimits.width.least),
    }),
    ...('fontPreset' in edits && { fontPreset: fontPreset === 'inherit' ? undefined : fontPreset }),
    ...Object.fromEntries(own.map((name) => [name, edits[name] || undefined])),
  } as Partial<LayoutItem>
}

export interface ItemForm {
  /** Holds both parts, unless somebody places them apart. */
  readonly root: HTMLElement
  readonly place: HTMLElement
  readonly style: HTMLElement
  /**
   * Switches the form to another item, or hides it when the key is undefined or leads to no item.
   */
  select(key: ItemKey | undefined): void
  update(): void
}

const matching = {
  unavailable: 'Screen color matching is unavailable on this device. Use the color field to enter a hex color instead.',
  canceled: 'Color match canceled or unavailable. Existing colors were kept.',
} as const

/**
 * Place, border, typeface and colors of one item in the open layout, for whatever page shows it. `shownColours` says what
 * the item wears as long as it has no colors of its own.
 */
export function createItemForm(
  editing: Editing,
  shownColours: (layout: ProjectLayout, accentColor: string, item?: LayoutItem) => ItemColours,
): ItemForm {
  let key: ItemKey | undefined
  const item = () => layoutItem(editing.config, key)
  // Returns a function, so the color is worked out when an own color is switched on, from the item
  // selected at that moment.
  const shownOf = (paint: Paint) => () => shownColours(editing.layout, editing.config.accentColor, item())[paint]
  // With the step 'any', fractions such as 33.33 are valid input.
  const percent = (label: string) => createNumberField(label, { least: 0, most: 100, step: 'any' })
  const fields = {
    xPercent: percent('From left %'),
    yPercent: percent('From top %'),
    widthPercent: createSliderField('Width', { ...widgetLimits.width, step: 1, unit: '%' }),
    opacity: createSliderField('Opacity', { ...widgetLimits.opacity, step: 5, unit: '%' }),
    locked: createToggleField('Lock item'),
    plane: createChoiceField('Layer', [
      { value: 'foreground', label: 'Among the widgets' },
      { value: 'backdrop', label: 'Behind everything' },
    ]),
    zIndex: createNumberField('Order (higher is in front)', { least: 1, most: 100 }),
    sponsor: createToggleField('Sponsor banner', { help: 'Stands in your layout’s place for sponsors.' }),
    border: createBorderField(),
    fontPreset: createChoiceField<OverlayFont>(
      'Font',
      Object.entries(overlayFontOptions).map(([value, { label }]) => ({ value: value as OverlayFont, label })),
    ),
    textColor: createOwnColourField('text', shownOf('textColor')),
    panelColor: createOwnColourField('panel', shownOf('panelColor')),
    accentColor: createOwnColourField('accent', shownOf('accentColor')),
  }

  function change(edits: Partial<ItemSettings>, words?: string, gesture?: object): void {
    const edited = item()
    // A locked item takes no edits except those that include `locked` itself; otherwise it could
    // never be unlocked.
    if (!key || !edited || (edited.locked && !('locked' in edits))) return
    // The callback below works with this constant, so a later `select` can't point the edit at
    // another item.
    const own = key
    // Turning the sponsor switch on or off brings further fields with it, spread last so that they
    // win over the edited ones.
    const more = edits.sponsor === undefined ? {} : sponsorFields(editing.config, edits.sponsor)
    const wanted = { ...fieldsOf(edits, edited), ...more }
    editing.changeAll((config) => withItemFields(config, own, wanted), words, gesture)
  }

  const updateFields = createEditingForm<ItemSettings>(editing, {
    fields,
    read() {
      const shown = item()
      return shown && settingsOf(shown)
    },
    edit: (edits, gesture) => change(edits, wordsFor(edits), gesture),
    // On a locked item just the lock switch stays usable, in line with the check in `change`.
    isOpen: (name) => name === 'locked' || !item()?.locked,
  })

  const target = createSelect<Paint>(
    Object.entries(paintNames).map(([value, label]) => ({ value: value as Paint, label })),
    () => {},
    { 'aria-label': 'Color to match' },
  )
  const status = createStatusLine()
  const match = createButton('Match a color on the screen', 'secondary', async () => {
    // Read before the wait, so choosing another entry while the picker is open doesn't change
    // which color is set.
    const paint = target.value as Paint
    try {
      const colour = await pickScreenColour()
      // No color means that the system has no picker; a pick that is called off throws and ends in
      // the `catch`.
      if (!colour) return status.say(matching.unavailable)
      change({ [paint]: colour }, texts.look)
      status.say(`Matched ${colour} to this item's ${paints[paint]} color.`, 'good')
    } catch {
      status.say(matching.canceled)
    }
  })

  const media = element('div', { class: 'fieldRow' }, fields.plane.root, fields.zIndex.root)
  const letters = element(
    'div',
    { class: 'itemPart' },
    element('h4', { text: 'Font and colors' }),
    fields.fontPreset.root,
    fields.textColor.root,
    fields.panelColor.root,
    fields.accentColor.root,
    element('div', { class: 'colourMatch' }, target, match),
    status.root,
  )
  const box = element(
    'div',
    { class: 'itemPart' },
    fields.widthPercent.root,
    fields.opacity.root,
    element('div', { class: 'fieldRow narrow' }, fields.xPercent.root, fields.yPercent.root),
    media,
  )
  const place = element('div', { class: 'itemPart' }, box, fields.locked.root, fields.sponsor.root)
  const style = element('div', { class: 'itemPart' }, fields.border.root, letters)
  const root = element('div', { class: 'itemForm', hidden: true }, place, style)

  // Fits the form to the kind of item. A sponsor picture loses the whole box for place and size
  // but keeps its sponsor switch, so that it can be turned back. A camera widget keeps its box and
  // loses font and colors.
  function update(): void {
    const shown = item()
    show(root, shown !== undefined)
    if (!shown) return
    const picture = isAsset(shown)
    const used = usedSettings(shown)
    show(box, used.place)
    show(media, picture && used.place)
    show(fields.sponsor.root, picture)
    show(letters, used.letters)
    // The button isn't among `fields`, so `updateFields` doesn't reach it and the lock has to be
    // applied here.
    setFlag(match, 'disabled', shown.locked)
    updateFields()
  }

  return {
    root,
    place,
    style,
    select(next) {
      // Compared before `key` is replaced: a message about the last item goes away, while
      // selecting the same one again keeps it.
      if (next !== key) status.say('')
      key = next
      update()
    },
    update,
  }
}
