/*
 * Builds the studio widget for the ending credits: a form over the open layout, the buttons that
 * start and stop a roll, and a sample. Edits in the form go through createLayoutForm into the
 * layout's credits, and Play may change the same settings before it rolls. A roll is asked for
 * over the bridge after the project was saved, once per format concerned. The mark onlyByPlay ties
 * the two paths together: Play sets it outside the ending project, and switching the credits on by
 * hand removes it.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { minutesAndSeconds } from '../../../base/core/minutes-and-seconds.ts'
import {
  createButton,
  createSliderField,
  createStatusLine,
  createTextField,
  createToggleField,
  element,
  onceAtATime,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withWidgetShown } from '../../../stream/overlay-projects/layout-items.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { createLayoutForm } from '../../../stream/overlay-projects/window/index.ts'
import {
  allowStart,
  type FeatureOff,
  type OnStream,
  type StudioWidget,
  type WidgetInspector,
} from '../../../stream/overlay-widgets/window/index.ts'
import { type CreditCategory, creditCategories } from '../../stream-reports/stream-recap.ts'
import type { creditsBridge } from '../bridge.ts'
import { waitsForPlay } from '../credits-roll.ts'
import { LONGEST_CLOSING, LONGEST_ROLL, normalizeCredits, SHORTEST_ROLL } from '../credits-settings.ts'
import { createCreditsSample } from './credits-sample.ts'

type Bridge = BridgeOf<typeof creditsBridge>

const texts = {
  changed: 'Credits updated · saving automatically…',
  play: 'Credits started for this project. If no supporter activity is recorded, the source stays blank.',
  unseen: 'Credits started for this project, which viewers don’t see now.',
  stop: 'Credits stopped. Your recap is unchanged.',
  failed: 'Credits could not be updated.',
  waits: 'This project is on stream all evening, so its credits wait until you press “Play credits”.',
} as const

const categoryNames: Readonly<Record<CreditCategory, string>> = {
  followers: 'Followers',
  subscriptions: 'Subscribers & members',
  gifts: 'Gifts',
  donations: 'Donations',
  raids: 'Raids',
}

/**
 * The form's flat view of the credits: one boolean per category, where the layout stores a list of
 * categories.
 */
interface Settings extends Record<CreditCategory, boolean> {
  enabled: boolean
  seconds: number
  closing: string
}

/** The project that is there for them. */
const ENDING = 'ending'

const lengthWords = (seconds: number) => (seconds < 60 ? `${seconds} s` : `${minutesAndSeconds(seconds * 1000)} min`)

export interface CreditsOptions {
  overlayOrigin: string
  isOff: FeatureOff
  onStream: Pick<OnStream, 'look' | 'unseen' | 'unseenProject'>
}

function createInspector(
  editing: Editing,
  { creditsControl }: Bridge,
  { overlayOrigin, isOff, onStream }: CreditsOptions,
): WidgetInspector {
  // Object.fromEntries forgets the exact keys, so the cast gives them back for the form's fields.
  const categories = Object.fromEntries(
    creditCategories.map((category) => [category, createToggleField(categoryNames[category])]),
  ) as Record<CreditCategory, ReturnType<typeof createToggleField>>
  const fields = {
    enabled: createToggleField('Credits on stream', { id: 'creditsEnabled' }),
    seconds: createSliderField('Length', {
      id: 'creditsSeconds',
      least: SHORTEST_ROLL,
      most: LONGEST_ROLL,
      step: 5,
      unit: lengthWords,
    }),
    closing: createTextField('Last words', {
      id: 'creditsClosing',
      maxLength: LONGEST_CLOSING,
      help: 'Viewers read them at the end. Make them your own before the first roll.',
    }),
    ...categories,
  }
  const update = createLayoutForm<Settings>(editing, {
    fields,
    // Turns the stored list into switches: a list with just 'gifts' gives gifts true and the other
    // categories false.
    read({ credits }) {
      const { enabled, seconds, closing, categories: named } = normalizeCredits(credits)
      const chosen = Object.fromEntries(creditCategories.map((category) => [category, named.includes(category)]))
      return { enabled, seconds, closing, ...(chosen as Record<CreditCategory, boolean>) }
    },
    // The edits hold just what was changed, so whatever is missing is taken from the normalized
    // settings.
    write(edits, layout) {
      const before = normalizeCredits(layout.credits)
      const { enabled = before.enabled, seconds = before.seconds, closing = before.closing } = edits
      // An edit to false must survive, hence ?? and not ||. Filtering creditCategories also keeps
      // the stored list in that fixed order, whatever order the switches were used in.
      const named = creditCategories.filter((category) => edits[category] ?? before.categories.includes(category))
      // Who switches them on here wants them whenever the project comes on air.
      const onlyByPlay = edits.enabled === undefined && before.onlyByPlay
      // Spreading false adds nothing, so the key is absent when the mark doesn't apply.
      const credits = { enabled, seconds, closing, categories: named, ...(onlyByPlay && { onlyByPlay }) }
      // Switching on also gives the widget its place in the layout. Any other edit, switching off
      // included, returns the credits alone and leaves the placement as it is.
      return edits.enabled ? { ...withWidgetShown(layout, 'credits', true), credits } : { credits }
    },
    changed: texts.changed,
  })
  const status = createStatusLine('creditsStatus')

  // Saves the project and then asks for the action in the formats concerned. Play first makes sure
  // that the open format shows the credits; Stop changes no settings.
  async function control(action: 'play' | 'stop'): Promise<void> {
    if (action === 'play') {
      // Outside the ending project, credits that Play enables are marked, so that the next stream
      // doesn't begin with them.
      const onlyByPlay = editing.project.id !== ENDING
      const credits = {
        ...normalizeCredits(editing.layout.credits),
        enabled: true,
        ...(onlyByPlay && { onlyByPlay }),
      }
      // Credits that already show are left as they were set, so Play doesn't mark those that the
      // creator switched on for good.
      if (!showsWidget(editing.layout, 'credits')) {
        editing.change((open) => ({ ...withWidgetShown(open, 'credits', true), credits }))
      }
    }
    // Taken before the save is awaited, so opening another project or format meanwhile doesn't
    // redirect the roll.
    const { id: project, canvasFormat: open, formatLayouts } = editing.project
    // The open format is included even if it shows no credits, and the others join if they show
    // them. With landscape open and credits there alone, the list is just landscape.
    const formats = canvasFormats.filter((format) => format === open || showsWidget(formatLayouts[format], 'credits'))
    // What went wrong stands beside the button that saves.
    if (!(await editing.save())) return
    try {
      // The formats are asked one after another. The first failure ends the loop, so later formats
      // aren't asked and the error is told below.
      for (const format of formats) await creditsControl({ project, format, action })
      const isSeen = onStream.look('credits', ({ id }) => id === project) === 'seen'
      // Stop reads the same whether or not viewers see the project. A roll they don't see still
      // counts as started, but is told as waiting, with the reason from unseenProject first and
      // the one from unseen if it has none.
      if (action === 'stop' || isSeen) status.say(texts[action], 'good')
      else status.say(`${texts.unseen} ${onStream.unseenProject() || onStream.unseen('credits')}`, 'waiting')
    } catch (error) {
      status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
  }
  const play = createButton('Play credits', 'primary', () => onceAtATime(play, () => control('play')), {
    id: 'playCredits',
  })
  const stop = createButton('Stop', 'secondary', () => onceAtATime(stop, () => control('stop')), { id: 'stopCredits' })

  const sample = createCreditsSample(editing, overlayOrigin)
  // Whoever presses Play has passed the words that end the roll.
  const { closing, enabled, ...others } = fields
  const waits = element('p', { class: 'help', text: texts.waits })

  // The last words and the buttons come first, the switch and the remaining fields after them.
  return {
    root: element(
      'div',
      {},
      closing.root,
      element('div', { class: 'actions' }, play, stop),
      status.root,
      enabled.root,
      waits,
      ...Object.values(others).map(({ root }) => root),
      sample.root,
    ),
    update() {
      // This is the form's update from createLayoutForm, not the method around it, so nothing
      // calls itself here.
      update()
      show(waits, waitsForPlay(editing.project.id, normalizeCredits(editing.layout.credits)))
      sample.update()
      // The reason given here becomes the button's title while the feature is off. Stop gets no
      // such reason, so switching the feature off doesn't by itself hold it back.
      allowStart(play, editing, isOff('credits') ? 'Enable Ending Credits first.' : '')
      allowStart(stop, editing)
    },
  }
}

export function creditsStudioWidget(bridge: Bridge, options: CreditsOptions): StudioWidget {
  return {
    label: 'Ending credits',
    help: 'Names everybody who followed, gave and raided, as a film does at its end.',
    modules: ['credits'],
    shape: 16 / 9,
    inspector: (editing) => createInspector(editing, bridge, options),
  }
}
