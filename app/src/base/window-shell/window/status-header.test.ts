/*
 * Draws the header into a fresh document for one made-up snapshot at a time, then reads back by
 * element id what stands there. A hidden element, or one within a hidden parent, counts as not
 * shown, so the cases check visibility and words together. The service, stream and trouble lines
 * come first, then the version, the update and the leftover session. Troubles come from two sides
 * here: from fields of the snapshot and from sources that a feature provides.
 */
import { expect, test, vi } from 'vitest'
import { Listeners } from '../../core/listeners.ts'
import { type BridgeStatus, quietStatus } from '../../core/status.ts'
import { createStatusHeader } from './status-header.ts'
import type { Trouble } from './troubles.ts'

/**
 * Empties the body before it draws, and the helpers look an id up at the moment they are called.
 * So a header has to be read before the next one is drawn: afterwards its `shown` would tell of
 * the newer one.
 */
function drawn(status: Partial<BridgeStatus>, assistantRunning = false, ...troubles: Trouble[]) {
  document.body.innerHTML = '<header></header>'
  const current = { ...quietStatus(), ...status }
  const header = createStatusHeader(document.querySelector('header')!, () => ({ current, assistantRunning }), {
    changed: new Listeners<void>(),
  })
  header.provide({ installUpdate: vi.fn(), endSession: vi.fn() })
  // Providing a source draws nothing by itself, so the sources must be in place before the
  // snapshot is rendered.
  for (const trouble of troubles) header.provideTrouble(() => trouble)
  header.renderPersistentStatus(current)
  const element = (id: string) => document.getElementById(id)!
  return {
    /** The element's text, or nothing while it isn't shown. */
    shown: (id: string) => (element(id).closest('[hidden]') ? undefined : element(id).textContent),
    // Tells the green state by its class alone, whether or not the element is on screen.
    good: (id: string) => element(id).classList.contains('good'),
  }
}

/**
 * Installed and latest version are equal, so a case that spreads this has no update to offer
 * unless it says so.
 */
const paired = { paired: true, serverOnline: true, installedVersion: '1.0.0', latestVersion: '1.0.0' }

// Being online decides first. Only without it does pairing choose between the two other wordings:
// the same `serverOnline: false` reads "Unavailable" on a paired computer and "Connect this
// computer" on another.
test.each<[string, Partial<BridgeStatus>, string, boolean]>([
  ['online', paired, 'Online', true],
  ['paired, but out of reach', { ...paired, serverOnline: false }, 'Unavailable', false],
  ['not paired', {}, 'Connect this computer', false],
])('says how the service stands: %s', (_, status, text, good) => {
  const header = drawn(status)
  expect([header.shown('headerServiceStatus'), header.good('headerServiceStatus')]).toEqual([text, good])
})

// The assistant runs in all three drawings, so the missing green comes from the trouble alone. The
// third, without trouble, proves it: the line is hidden and the stream's word is green again.
test('names trouble for as long as it lasts, and shows no green for a session that suffers from it', () => {
  const reading = { ...paired, detail: 'Your overlay is ready.' }
  const gone = 'Twitch no longer lets QIV read your chat.'
  const chat = { sentence: gone, loses: 'chat' } as const
  const header = drawn(reading, true, chat)
  expect([header.shown('headerTrouble'), header.good('headerStreamStatus')]).toEqual([gone, false])
  const overlayTrouble = "Your overlays can't be shown because another program uses port 17841."
  // The snapshot's own trouble outranks the lost chat that a feature reports, so the line changes
  // although the chat's trouble is still there.
  expect(drawn({ ...reading, overlayTrouble }, true, chat).shown('headerTrouble')).toBe(overlayTrouble)
  const well = drawn(reading, true)
  expect([well.shown('headerTrouble'), well.good('headerStreamStatus')]).toEqual([undefined, true])
})

// The ranking from gravest down is stream, overlays, chat. Swapping the two sources must not
// change what is told.
test('tells the worst trouble first, in whatever order features bring theirs, and leaves what the page says to the page', () => {
  const chat = { sentence: 'Twitch chat is missing.', loses: 'chat' } as const
  const stream = { sentence: 'Viewers see nothing.', loses: 'stream' } as const
  const overlayTrouble = 'Your overlays can’t be shown.'
  const told = (...troubles: Trouble[]) =>
    drawn({ ...paired, overlayTrouble }, true, ...troubles).shown('headerTrouble')
  expect(told(chat, stream)).toBe(stream.sentence)
  expect(told(stream, chat)).toBe(stream.sentence)
  // The page already shows the stream's trouble, so the line passes over it and takes the next
  // gravest, which is the overlays' and not the chat's.
  expect(told(chat, { ...stream, onPage: true })).toBe(overlayTrouble)
})

// Both sides bring the same sentence here. The two must become one trouble that keeps the
// feature's additions, its button as well as its `onPage`.
test('what the main process states is told once, with the press that a feature of the window adds', () => {
  const savingTrouble = 'This computer’s disk is full.'
  const mend = { action: 'Show the folder', mend: vi.fn() }
  const header = drawn({ ...paired, savingTrouble }, true, { sentence: savingTrouble, loses: 'saving', mend })
  // The button stands within the line, so the text read back is the sentence directly followed by
  // the button's label. A sentence told twice would show up here too.
  expect(header.shown('headerTrouble')).toBe(savingTrouble + mend.action)
  const saidThere = { sentence: savingTrouble, loses: 'saving', onPage: true } as const
  // The snapshot's copy carries no `onPage`. If the two were not joined, that copy would still be
  // told in the header.
  expect(drawn({ ...paired, savingTrouble }, true, saidThere).shown('headerTrouble')).toBeUndefined()
})

// All three wordings leave the line of state hidden, even the one for a check under way, as long
// as the versions are equal.
test('shows only the installed version while there is nothing to install', () => {
  for (const updateStatus of ['', 'Up to date', 'Checking for updates…']) {
    const { shown } = drawn({ ...paired, updateStatus })
    expect([shown('runningVersion'), shown('currentVersion'), shown('updateState')]).toEqual([
      '1.0.0',
      undefined,
      undefined,
    ])
  }
  expect(drawn({}).shown('runningVersion')).toBe('Unknown')
})

// The status is the same "Up to date" that stays hidden in the case above. The beta channel alone
// makes it visible, in other words.
test('says to whoever runs a beta that their channel has nothing newer', () => {
  const { shown } = drawn({ ...paired, updateStatus: 'Up to date', installedReleaseChannel: 'beta' })
  expect(shown('updateState')).toBe('No newer update in the selected channel')
})

// An empty latest version is shown as still being looked for, while the failed check keeps its own
// words beside it.
test('says that the newest version isn’t known yet', () => {
  const { shown } = drawn({ ...paired, latestVersion: '', updateStatus: 'Could not check for updates' })
  expect([shown('currentVersion'), shown('updateState')]).toEqual(['Checking…', 'Could not check for updates'])
})

test('offers an update, then shows its progress in one place', () => {
  const available = { ...paired, updateAvailable: true, latestVersion: '1.1.0', updateStatus: 'Update available' }
  // The notes must arrive as plain text. Had the tags been parsed as markup, the text read back
  // would be "Alerts start faster." without them.
  const offered = drawn({ ...available, updateReleaseNotes: 'Alerts start <b>faster</b>.' })
  expect(offered.shown('installHeaderUpdate')).toBe('Install 1.1.0')
  expect(offered.shown('updateNotesText')).toBe('Alerts start <b>faster</b>.')
  // `updateRoad` chooses the button's verb, and "none" takes the button away although an update is
  // available.
  expect(drawn({ ...available, updateRoad: 'download' }).shown('installHeaderUpdate')).toBe('Download 1.1.0')
  expect(drawn({ ...available, updateRoad: 'none' }).shown('installHeaderUpdate')).toBeUndefined()
  const running = drawn({
    ...available,
    updateInProgress: true,
    updateStatus: 'Downloading…',
    updateProgressPercent: 42,
  })
  expect(running.shown('headerUpdateProgressText')).toBe('Downloading…')
  // `updateAvailable` is still true while the update runs, so the button and the state have to
  // give way to the progress, or the same words would stand there twice.
  expect([running.shown('installHeaderUpdate'), running.shown('updateState')]).toEqual([undefined, undefined])
})

// A running assistant takes away the button that ends the session, but not the reason why the
// update failed.
test('offers to end a leftover session only while it is not running', () => {
  const blocked = { ...paired, updateFailureDetail: 'A stream session is open.', updateBlockedBySession: true }
  expect(drawn(blocked).shown('endLeftoverSession')).toBe('End session')
  expect(drawn(blocked, true).shown('endLeftoverSession')).toBeUndefined()
  expect(drawn(blocked, true).shown('updateFailure')).toBe('A stream session is open.')
})
