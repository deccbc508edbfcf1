/*
 * Shows the theme of the open design and lets its seasonal scene be set. `update` draws
 * everything: the theme, the effects, the notes on other scenes and the other format, and last the
 * form, which a design without a seasonal scene doesn't get. An edit goes the other way: `edited`
 * makes a new design and the words for it, and `editing.change` takes both. The design is read
 * anew with `designOf` for each of these steps, so no copy is kept that an undo could leave
 * behind.
 */
import {
  allowUnless,
  createButton,
  createToggleField,
  element,
  type SettingsField,
  setAttribute,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { otherFormat } from '../../overlay-projects/overlay-formats.ts'
import { createEditingForm } from '../../overlay-projects/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { bringsFundraiser } from '../../scene-library/worn-design.ts'
import { leftOutNote, sceneLevelNames } from '../../scenes/left-out-pieces.ts'
import { controlsOf, sceneParts } from '../../scenes/scene-effects.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../../stream-design/stream-design.ts'
import {
  designWithControl,
  designWithShowIn,
  designWithTwinkle,
  isSeasonal,
  missingThemeNote,
  otherFormatNote,
  type ShowIn,
  sceneEffectsOff,
  sceneEffectsOn,
  sceneLimitNote,
  sceneShowIn,
  sceneThemeName,
  showInLabels,
} from '../scene-look.ts'
import { fitsOthers, notWornNote, withThemeForAll } from '../theme-for-all.ts'
import type { EditorTools } from './editor-tools.ts'
import { hasGraphicsCard } from './graphics-card.ts'
import type { LookPlace } from './look-place.ts'
import { designOf } from './open-design.ts'
import { createShowInField, segments } from './show-in-field.ts'

const twinkles = { gentle: 'Gentle', steady: 'Steady', sparkle: 'Sparkle' } as const
type Part = (typeof sceneParts)[number]['control']

/**
 * The values of the form: a switch for each part, named by its control, and four fields for the
 * scene itself. `edited` tells the two sorts apart by name, so no control may share a name with
 * one of the four.
 */
interface SceneLook extends Record<Part, boolean> {
  scene: boolean
  showIn: ShowIn
  twinkle: keyof typeof twinkles
  level: keyof typeof sceneLevelNames
}

const NO_SCENE =
  'This theme has no scene decorations. Winter Holidays and New Year have lights, snow and more: use Change theme.'
const NOT_LOADED = 'Connect this computer and load a project first.'
/** The swatch of a project without a design. */
const plain = { primary: '#7c4ad6', secondary: '#2a1a3d' }
const CHOOSE_LIGHT =
  'This computer has no graphics card that draws the scene, so it takes time from your game. Choose Light.'
const FOR_ALL = 'Your scenes wear this theme now · saving…'
const NO_CHARITY = 'Turn on Charity first: this theme shows your fundraiser.'
const SCENE_OFF = 'The seasonal scene is off. Your choices are kept.'

/** The new design, and what is said of it. */
function edited(design: StreamDesignSettings, edits: Partial<SceneLook>): [StreamDesignSettings, string] {
  // Answers for one edit. The first branch that fits wins, and anything else in the same call is
  // dropped.
  const { scene, showIn, twinkle, level, ...parts } = edits
  // Compared with undefined because false is an edit too: it turns the scene off. The three below
  // are words and never empty, so a plain test does.
  if (scene !== undefined) {
    const words = scene ? 'Seasonal scene on' : 'Seasonal scene off. Its settings are kept'
    return [{ ...design, seasonalScene: scene }, words]
  }
  if (showIn) return [designWithShowIn(design, showIn), `Seasonal scene: ${showInLabels[showIn]}`]
  if (twinkle) return [designWithTwinkle(design, twinkle), `Lights: ${twinkles[twinkle]}`]
  if (level) return [{ ...design, seasonalLevel: level }, `Performance: ${sceneLevelNames[level]}`]
  // What is left are the switches of the parts. The `!` counts on one being there, so an empty
  // edit must not get this far.
  const [control, on] = Object.entries(parts)[0]!
  const name = sceneParts.find((part) => part.control === control)?.name
  return [designWithControl(design, control, on), `${name} ${on ? 'on' : 'off'}`]
}

/** The project's theme, and what its scene shows. */
export function createSceneSettings(editor: EditorTools, looks: LookPlace): StudioCard {
  const { editing, selection, shell, switches, widgets } = editor
  const swatch = element('span', { class: 'sceneSwatch', 'aria-hidden': 'true' })
  const theme = element('strong')
  const change = createButton('Change theme', 'secondary', () => looks.library.open('themes'), {
    id: 'sceneChangeTheme',
  })
  const more = createButton('More design options', 'quiet', () => looks.design.open())
  const effects = element('div', { class: 'sceneEffects' })
  const noEffects = element('p', { class: 'help', text: 'No effects yet, such as falling snow.' })
  const add = createButton('Add an effect', 'quiet', () => looks.library.open('effects'), { id: 'sceneAddEffect' })
  const note = element('p', { class: 'help' })
  const elsewhere = element('p', { class: 'help' })
  const notWorn = element('p', { class: 'help' })
  const openOther = createButton('', 'quiet', () => {
    const other = otherFormat(editing.config.canvasFormat)
    editing.open(editing.project.id, other)
    // The design is asked for after the other format was opened, not before. With one the focus
    // goes to the theme button, without one to a control outside this card.
    shell.navigation.focusFoundControl(designOf(editor) ? `#${change.id}` : '#addOtherOverlayFormatItems')
  })
  const otherScenes = element('p', { class: 'help' })
  const giveToAll = createButton(
    'Use in all scenes',
    'secondary',
    () => {
      // Read at the click, so the other scenes get the theme as it is then and not as it was last
      // drawn.
      const design = designOf(editor)
      if (design) editing.changeAll((config) => withThemeForAll(config, design), FOR_ALL)
    },
    { id: 'themeForAllScenes' },
  )
  const limit = element('p', { class: 'help', id: 'seasonalLimitNote' })
  const leftOut = element('p', { class: 'help' })
  const advice = element('p', { class: 'help', text: CHOOSE_LIGHT })
  // `Object.fromEntries` forgets which names it was given, and the cast brings them back.
  const parts = Object.fromEntries(sceneParts.map(({ control, name }) => [control, createToggleField(name)])) as Record<
    Part,
    SettingsField<boolean>
  >
  // The names have to be those of `SceneLook`, as the form reads and edits by them.
  const fields = {
    scene: createToggleField('Seasonal scene'),
    showIn: createShowInField(),
    ...parts,
    twinkle: segments('Lights', twinkles),
    level: segments('Performance', sceneLevelNames),
  }
  const updateFields = createEditingForm<SceneLook>(editing, {
    fields,
    // Without a design the form still gets a full set of values: everything off, in both formats,
    // gentle and balanced. A control that the design doesn't mention counts as off.
    read() {
      const design = designOf(editor)
      const controls = design ? controlsOf(design) : {}
      return {
        ...(Object.fromEntries(Object.keys(parts).map((name) => [name, controls[name] === true])) as Record<
          Part,
          boolean
        >),
        scene: design?.seasonalScene === true,
        showIn: design ? sceneShowIn(design) : 'both',
        twinkle: design?.seasonalTwinkle ?? 'gentle',
        level: design?.seasonalLevel ?? 'balanced',
      }
    },
    edit(edits, gesture) {
      const design = designOf(editor)
      // The form is drawn for a seasonal design alone, and an edit that comes when there is none
      // changes nothing.
      if (!isSeasonal(design)) return
      const [next, words] = edited(design, edits)
      // `edited` makes a new object even when the value is the same, so the contents are compared.
      // Without this, choosing what is already chosen would be saved as a change.
      if (JSON.stringify(next) === JSON.stringify(design)) return
      editing.change(() => ({ design: next }), `${words} · saving…`, gesture)
    },
    // The parts can be changed only while the scene is on. The scene's own switch has to stay
    // open, or nobody could turn it on again.
    isOpen: (name) => !(name in parts) || designOf(editor)?.seasonalScene === true,
  })
  const seasonal = element(
    'div',
    { class: 'itemPart' },
    fields.scene.root,
    fields.showIn.root,
    elsewhere,
    ...Object.values(parts).map(({ root }) => root),
    fields.twinkle.root,
    fields.level.root,
    advice,
    limit,
  )
  const root = element(
    'div',
    { class: 'itemPart' },
    element('div', { class: 'sceneTheme' }, swatch, theme, change, more),
    otherScenes,
    giveToAll,
    notWorn,
    openOther,
    noEffects,
    effects,
    add,
    seasonal,
    leftOut,
    note,
  )
  // The ids of the effects that have a button now, joined to one string.
  let drawn = ''

  function drawEffects(design: StreamDesignSettings | undefined): void {
    const on = sceneEffectsOn(design)
    show(noEffects, on.length === 0)
    // Offered while the scene has no effect, even if the theme has none to add, and otherwise as
    // long as one is left.
    show(add, on.length === 0 || sceneEffectsOff(design).length > 0)
    allowUnless(add, editing.ready ? '' : NOT_LOADED)
    const ids = on.map(({ id }) => id).join()
    // The same effects keep their buttons. New ones on each update would take the focus from the
    // one in use.
    if (ids === drawn) return
    drawn = ids
    const buttons = on.map(({ id, name }) =>
      createButton(`${name} · Adjust →`, 'secondary', () => selection.select(`effect:${id}`), {
        'aria-label': `Adjust ${name}`,
      }),
    )
    effects.replaceChildren(...buttons)
  }

  /** A theme belongs to one format, and whoever streams in the other one wonders where it is. */
  function compareFormats(design: StreamDesignSettings | undefined): void {
    const { canvasFormat } = editing.config
    const other = otherFormat(canvasFormat)
    // The design of the other format comes from the project, as `editing.config` is about the open
    // one.
    const worn = normalizeStreamDesign(editing.project.formatLayouts[other].design)
    setText(notWorn, design ? otherFormatNote(design, other, worn) : missingThemeNote(canvasFormat, worn))
    setText(openOther, `Open ${formatNames[other]}`)
    show(notWorn, notWorn.textContent !== '')
    // Without a theme here the note may still show, but no button goes with it.
    show(openOther, design !== undefined && notWorn.textContent !== '')
  }

  function update(): void {
    const design = designOf(editor)
    const { canvasFormat } = editing.config
    const name = sceneThemeName(design)
    setText(theme, name)
    // A project without a design has no colours of its own.
    const { primary, secondary } = design ?? plain
    swatch.style.background = `linear-gradient(135deg, ${primary}, ${secondary})`
    drawEffects(design)
    setText(otherScenes, design ? notWornNote(editing.config, design) : '')
    show(otherScenes, otherScenes.textContent !== '')
    show(giveToAll, design !== undefined && fitsOthers(editing.config, design))
    // The theme shows a fundraiser, but the charity widget isn't offered. The button then says
    // what to turn on first.
    const waitsForCharity = bringsFundraiser('project', design) && !widgets.offered(switches.list).includes('charity')
    allowUnless(giveToAll, waitsForCharity ? NO_CHARITY : '', !editing.ready)
    compareFormats(design)
    setText(leftOut, leftOutNote(editing.layout))
    show(leftOut, leftOut.textContent !== '')
    const scene = isSeasonal(design)
    show(seasonal, scene)
    setText(note, scene ? SCENE_OFF : NO_SCENE)
    // Shown in two cases: the theme has no scene, or its scene is switched off. The line above
    // picks the words for each.
    show(note, !scene || !design.seasonalScene)
    // Everything below reads settings that only a seasonal design has. Its form is hidden by now.
    if (!scene) return
    for (const part of sceneParts) {
      const { root: field } = parts[part.control]
      // A theme shows the switches of its own collection. Those of the others stay hidden but keep
      // their fields.
      show(field, part.design === design.collection)
      setAttribute(field, 'title', design.seasonalScene ? undefined : 'Turn on the seasonal scene first.')
    }
    show(fields.twinkle.root, design.seasonalScene === true && controlsOf(design).lights === true)
    // True when the scene is limited to one format and that isn't the open one. With `both` it is
    // false in either.
    const away = sceneShowIn(design) !== 'both' && sceneShowIn(design) !== canvasFormat
    setText(elsewhere, `${name} is off in ${formatNames[canvasFormat]}. Your widgets and pieces still show.`)
    show(elsewhere, away)
    // The graphics card is asked about last, and only if the scene is on and not yet at Light.
    show(advice, design.seasonalScene === true && design.seasonalLevel !== 'light' && !hasGraphicsCard())
    setText(limit, sceneLimitNote(design))
    show(limit, limit.textContent !== '')
    // Fills the fields from `read`, and is reached for a seasonal design alone.
    updateFields()
  }

  return { root, update }
}
