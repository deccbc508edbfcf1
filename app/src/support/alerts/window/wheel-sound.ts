/*
 * Shows the points wheel's current sound and opens the shared alert editor to change it. The book
 * supplies the configuration: the summary is redrawn at each change, and the button stays disabled
 * until there is something to edit.
 */
import { createButton, element, setFlag, setText } from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import { mediaSummary } from '../alert-cards.ts'
import type { QuickTarget } from '../alert-draft.ts'
import { generalAlertId } from '../local-alert-config.ts'
import type { AlertDesk } from './alert-desk.ts'

/**
 * Describes the wheel as an alert for all platforms, which is the form the editor opens. Its
 * `ruleId` also finds the saved rule in `draw`.
 */
const target: QuickTarget = {
  key: 'points-wheel',
  title: 'Points wheel',
  eyebrow: 'EVERY PLATFORM',
  builtIn: true,
  platform: 'all',
  eventType: 'points-wheel',
  detail: '',
  ruleId: generalAlertId('points-wheel'),
}

const texts = {
  loading: 'Loading wheel sound…',
  failed: 'Could not load the wheel sound. Refresh editor to retry; your saved sound is kept.',
} as const

/** What the points wheel sounds like. It has no other part of an alert, and so no card among them. */
export function createWheelSound({ book, editor }: AlertDesk): StudioCard {
  const summary = element('p', { class: 'help' })
  const slot = element('div', { class: 'alertEditorSlot' })
  const choose = createButton('Choose sound', 'secondary', () => editor.open(target, slot))
  const root = element(
    'section',
    { class: 'wheelSound', 'aria-label': 'Points wheel sound' },
    element(
      'div',
      { class: 'row' },
      element('div', {}, element('strong', { text: 'Points wheel sound' }), summary),
      choose,
    ),
    slot,
  )

  function draw(): void {
    setFlag(choose, 'disabled', !book.config)
    if (!book.config) {
      setText(summary, book.failed ? texts.failed : texts.loading)
      return
    }
    const { rules, assets } = book.config
    const rule = rules.find(({ id }) => id === target.ruleId)
    // The picture is blanked in a copy, so the summary leaves it out and the saved rule is
    // untouched.
    const sound = rule && { ...rule, visualAssetId: '' }
    // Only the part before the first “ · ” is shown. Without a saved rule, the words for the
    // built-in sound are passed as the fallback.
    setText(summary, mediaSummary(sound, assets, 'The wheel’s built-in sound').split(' · ')[0] ?? '')
  }
  book.changed.add(draw)
  void book.load()
  draw()
  // An update loads again only after a failure, so ordinary updates cause no extra requests.
  return { root, update: () => book.failed && void book.load() }
}
