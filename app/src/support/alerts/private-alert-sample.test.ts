/*
 * Checks that a private preview plays the edited alert and not one of the many others that would
 * fit its sample. Nearly everything here plays the sound 'other', so an address with 'own' can
 * only come from the draft. The names in the rules are those that samples use for gifts and
 * viewers, which makes the competition as hard as it can be.
 */
import { expect, test } from 'vitest'
import { supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { addAlertEvents, alertCards } from './alert-cards.ts'
import { generalAlertId, type LocalAlertAsset, type LocalAlertRule } from './local-alert-config.ts'
import { privateAlertSample } from './private-alert-sample.ts'

/**
 * The kind has to be 'sound', or the sample wouldn't find the asset and its address would be
 * empty.
 */
const assetOf = (id: string): LocalAlertAsset =>
  ({ id, kind: 'sound', name: id, fileName: id, mimeType: 'audio/wav' }) as LocalAlertAsset
const assets = ['own', 'other'].map(assetOf)
const other = { soundAssetId: 'other', volume: 0.8, durationSeconds: 6 }

/** A creator who has every alert that there is, and some for names that samples bear. */
const rules: LocalAlertRule[] = [
  ...alertCards({ rules: [], assets })
    .filter(({ platform }) => platform === 'all')
    .map(({ eventType }) => ({ id: generalAlertId(eventType), platform: 'all', eventType, detail: '', ...other })),
  ...supportedSourcePlatforms.flatMap((platform) =>
    addAlertEvents[platform].flatMap(({ eventType, detail = '' }) =>
      ['', 'Rose', 'Bits', 'Sample viewer'].map((name) => ({
        id: `${platform} ${eventType} ${detail || name}`,
        platform,
        eventType,
        detail: detail || name,
        ...other,
      })),
    ),
  ),
]

test('a preview plays the alert that is being edited, whichever others fit the sample as well', () => {
  const wrong = rules.filter((rule) => {
    // The draft keeps its id, so the saved rule with the sound 'other' counts as the same alert
    // and is left out.
    const draft = { ...rule, soundAssetId: 'own' }
    return privateAlertSample(draft, { rules, assets }).alert.soundUrl !== '/asset/own'
  })
  // Comparing ids instead of a count makes a failure name the alerts that lost.
  expect(wrong.map(({ id }) => id)).toEqual([])
})

test('a preview plays what the alert takes from a more general one', () => {
  // The id ends in a space because this rule has neither a detail nor a name. Without its own
  // sound, the draft has to take 'other' from a more general alert.
  const { soundAssetId: _, ...silent } = rules.find(({ id }) => id === 'twitch follow ')!
  const { alert, guidance } = privateAlertSample(silent as LocalAlertRule, { rules, assets })
  expect([alert.soundUrl, guidance]).toEqual(['/asset/other', expect.not.stringContaining('No sound')])
})

test('a preview names what happened, and nobody', () => {
  const rule = rules.find(({ id }) => id === 'tiktok gift ')!
  const { alert } = privateAlertSample(rule, { rules, assets })
  // The sample event does have a sender, which is dropped before the alert is handed over; only
  // the title says 'Sample viewer'.
  expect(alert).not.toHaveProperty('senderName')
  expect(alert.title).toBe('Sample viewer · Gift')
})

test('a preview of a reward’s alert is a redemption, which takes nothing from gifts', () => {
  // Only the volume and length are borrowed. The new id matches no saved rule, so none is left out
  // as being the draft itself.
  const { id, volume, durationSeconds } = rules[0]!
  const reward = {
    id: `${id} reward`,
    platform: 'twitch',
    eventType: 'channel-points',
    detail: 'Hydrate',
    volume,
    durationSeconds,
  }
  const { alert } = privateAlertSample(reward, { rules, assets })
  // An empty address means that the reward stays silent, although general alerts with the sound
  // 'other' were on offer.
  expect([alert.title, alert.soundUrl]).toEqual(['Sample viewer · Channel Points', ''])
})
