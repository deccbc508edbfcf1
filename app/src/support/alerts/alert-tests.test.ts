/*
 * Checks that the event picked for testing the default alert really resolves to that alert,
 * however many more specific alerts stand beside it.
 */
import { expect, test } from 'vitest'
import { alertCards } from './alert-cards.ts'
import { testOf } from './alert-tests.ts'
import { normalizeLocalAlertConfig } from './local-alert-config.ts'
import { testAlertEvent } from './local-test-alerts.ts'
import { resolveLocalAlertRule } from './resolve-alert-rule.ts'

/**
 * Taken from the cards of an empty configuration, so this case leaves `testOf` no kind to borrow
 * and it must use its unknown event.
 */
const everyKind = alertCards(normalizeLocalAlertConfig({}))
  .filter(({ platform }) => platform === 'all')
  .map(({ eventType }) => eventType)

test.each<[string, string[]]>([
  ['alone', ['all']],
  ['beside a gift alert', ['all', 'follow', 'subscription', 'gift']],
  ['beside an alert for every kind of event', everyKind],
])('a test plays the default alert %s', (_, families) => {
  // Each sound is named after its family, so the sound that comes out tells which rule won.
  const rules = families.map((family) => ({ id: `general-${family}`, eventType: family, soundAssetId: family }))
  const config = normalizeLocalAlertConfig({ rules })
  const event = testAlertEvent(testOf({ platform: 'all', eventType: 'all', detail: '' }, config), '1', 0)
  expect(resolveLocalAlertRule(event, config.rules)?.soundAssetId).toBe('all')
})
