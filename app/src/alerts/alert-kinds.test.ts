/*
 * Checks two promises of the general alerts against real configurations: the default alert's test
 * button ends at the default alert, and a kind's new alert starts from what played in its place.
 * The first check runs the whole path from request through event to resolved rule.
 */
import { expect, test } from 'vitest'
import type { AlertFamily } from './alert-family.ts'
import { generalAlertKinds, generalRuleInput, testOf } from './alert-kinds.ts'
import { normalizeLocalAlertConfig } from './local-alert-config.ts'
import { testAlertEvent } from './local-test-alerts.ts'
import { resolveLocalAlertRule } from './resolve-alert-rule.ts'

const everyKind = generalAlertKinds.map(({ family }) => family)

test.each<[string, AlertFamily[]]>([
  ['alone', ['all']],
  ['beside a gift alert', ['all', 'follow', 'subscription', 'gift']],
  ['beside an alert for every kind of event', everyKind],
])('the test of the default alert plays it %s', (_, families) => {
  // Each sound is named after its family, so the expected 'all' proves which rule won.
  const rules = families.map((family) => ({ id: `general-${family}`, eventType: family, soundAssetId: family }))
  const config = normalizeLocalAlertConfig({ rules })
  // Alone, the default is tried with a follow; in the second case follow and subscription are
  // taken and gifted-sub is skipped, which leaves membership; with every kind taken it is the
  // unknown 'event'.
  const event = testAlertEvent(testOf(config, 'all'), '1', 0)
  expect(resolveLocalAlertRule(event, config.rules)?.soundAssetId).toBe('all')
})

test('an alert that gets a setting of its own stays as loud and as long as before', () => {
  const config = normalizeLocalAlertConfig({
    rules: [
      { id: 'general-all', volume: 0.2, durationSeconds: 9 },
      { id: 'general-gift', volume: 0.5, durationSeconds: 4 },
    ],
  })
  expect(generalRuleInput(config, 'raid')).toMatchObject({ volume: 0.2, durationSeconds: 9 })
  // Gifted subs borrow from the gift alert before the default one, hence 0.5 and 4.
  expect(generalRuleInput(config, 'gifted-sub')).toMatchObject({ volume: 0.5, durationSeconds: 4 })
  expect(generalRuleInput(config, 'gift')).toMatchObject({ volume: 0.5, durationSeconds: 4 })
})
