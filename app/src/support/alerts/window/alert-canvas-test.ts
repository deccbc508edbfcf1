/*
 * Offers a choice of alert and sample platform, and turns them into a sample when the test is
 * played. The chosen card leads to a target, the target to the saved rule, and that rule with the
 * config to the alert and its words. The desk is asked for at each use and not kept.
 */
import { type PlatformId, previewPlatformChoices } from '../../../base/core/platforms.ts'
import { createField, createSelect, element } from '../../../base/page-tools/window/index.ts'
import type { WidgetTest } from '../../../stream/overlay-widgets/window/index.ts'
import { quickStart, quickTargetFor, savedAlert } from '../alert-draft.ts'
import { normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { privateAlertSample } from '../private-alert-sample.ts'
import { type AlertChoice, createAlertChoice } from './alert-choice.ts'
import type { AlertDesk } from './alert-desk.ts'

/** Plays one of the creator's alerts on the canvas, as it is saved, with its sound and picture. */
export function createAlertCanvasTest(desk: () => AlertDesk): WidgetTest {
  let choice: AlertChoice | undefined
  const platform = createSelect(previewPlatformChoices, () => {})
  return {
    name: 'alert box',
    createOptions() {
      choice = createAlertChoice(desk(), 'Sample follower alert')
      platform.value = desk().samplePlatform()
      return element(
        'div',
        { class: 'testOptions' },
        createField('Alert to test', choice.root),
        createField('Sample platform', platform),
      )
    },
    async sample() {
      const { book, overview } = desk()
      const config = book.config ?? normalizeLocalAlertConfig(undefined)
      // Without options on show, or with their first entry chosen, there is no card and the follow
      // alert stands in.
      const card = choice?.card ?? overview.cards.find(({ eventType }) => eventType === 'follow')
      if (!card) return {}
      const target = quickTargetFor(card)
      // A card for which nothing is saved yet plays with the quick start's settings.
      const rule = savedAlert(target, config.rules) ?? quickStart(target)
      const { alert, guidance } = privateAlertSample(rule, config, { platform: platform.value as PlatformId })
      return { alert, words: guidance }
    },
  }
}
