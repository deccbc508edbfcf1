/*
 * Checks which notice a given status leads to: its wording, whether it shows, and what it offers
 * to do. Each case passes only what differs from a common status in which an update is asked for,
 * nothing is put away and no session runs. The expected texts repeat the wording of the view,
 * typographic apostrophes included, so a change there has to be made here too.
 */
import { expect, test } from 'vitest'
import { quietStatus } from '../core/status.ts'
import { type RequiredUpdateContext, type RequiredUpdateStatus, requiredUpdateView } from './required-update.ts'

/**
 * Overrides are spread last and win over the defaults, here a minimum of 0.98.13 and a latest
 * version of 1.0.0.
 */
function view(status: Partial<RequiredUpdateStatus>, context: Partial<RequiredUpdateContext> = {}) {
  const known = { ...quietStatus(), upgradeRequired: true, minimumSupportedVersion: '0.98.13', latestVersion: '1.0.0' }
  return requiredUpdateView({ ...known, ...status }, { streaming: false, dismissedKey: '', ...context })
}

/**
 * The outer spaces are deliberate: the view has to trim them. Any text left after that turns the
 * recommendation into an enforced notice.
 */
const refused = { upgradeRequiredMessage: ' Please update. ' }

test('names the version that is needed, in the words of the service once it insists', () => {
  expect(view({})).toMatchObject({
    enforced: false,
    message: 'Update QIV Tavrin to version 0.98.13 or newer to keep everything working. Your settings are safe.',
  })
  // A minimum that doesn't read as a version is dropped from both key and message, so its markup
  // never reaches the creator.
  expect(view({ minimumSupportedVersion: '<b>1</b>' })).toMatchObject({
    key: 'recommended:',
    message: 'Update QIV Tavrin to the newest version to keep everything working. Your settings are safe.',
  })
  expect(view(refused)).toMatchObject({ enforced: true, message: 'Please update.' })
})

// Only an exact key match hides the notice. A minimum of 0.99.0 gives "recommended:0.99.0" and a
// refusal gives "enforced:0.98.13", so neither matches the key that was put away.
test.each<[string, Partial<RequiredUpdateStatus>, Partial<RequiredUpdateContext>, boolean]>([
  ['not asked for', { upgradeRequired: false }, {}, false],
  ['put away', {}, { dismissedKey: 'recommended:0.98.13' }, false],
  [
    'put away, then a newer minimum',
    { minimumSupportedVersion: '0.99.0' },
    { dismissedKey: 'recommended:0.98.13' },
    true,
  ],
  ['put away, then insisted on', refused, { dismissedKey: 'recommended:0.98.13' }, true],
])('%s', (_, status, context, visible) => {
  expect(view(status, context).visible).toBe(visible)
})

test.each<[string, Partial<RequiredUpdateStatus>, object]>([
  ['an update is there', { updateAvailable: true }, { showInstall: true, installLabel: 'Update now', hint: '' }],
  ['no update is there', {}, { showInstall: false, hint: expect.stringMatching(/^Automatic update isn’t/) }],
  ['no update is known', { latestVersion: '' }, { showInstall: false, hint: '' }],
  [
    'it is being installed',
    { updateInProgress: true, updateStatus: 'Downloading…' },
    { showInstall: true, installBusy: true, installLabel: 'Downloading…', hint: '' },
  ],
])('what to do when %s', (_, status, expected) => {
  expect(view(status)).toMatchObject(expected)
})

// A session, a live platform or an active platform is enough by itself. An update is available in
// every case, so only being live can hold the button back.
test.each<[Partial<RequiredUpdateStatus>, boolean]>([
  [{}, true],
  [{ livePlatforms: ['kick'] }, false],
  [{ activePlatforms: ['twitch'] }, false],
])('never offers to install while the creator is live: %j, session %s', (status, streaming) => {
  expect(view({ updateAvailable: true, ...status }, { streaming })).toMatchObject({
    showInstall: false,
    liveNote: expect.stringMatching(/^You’re live/),
    hint: '',
  })
})
