/*
 * Checks what keeps a stream from starting, which button is offered for it, and how a refused
 * start is recognised. Most tests begin with one working setup and replace a part of it, so what
 * is found comes from that change. The input goes through broadcastReadyCheck, and its items are
 * compared by reason and fixes. Other tables cover the sound fixes and the way back from an error
 * sentence to a reason. The last test goes through broadcastReadiness, which joins the check with
 * the state of the studio.
 */
import { expect, test } from 'vitest'
import { noRoom } from '../../base/core/main/index.ts'
import { cameraLayer, songLayer } from '../../stream/overlay-projects/fake-layers.ts'
import { platformBitrateIssue, platformResolutionIssue, platformServerIssue } from '../destinations/platforms.ts'
import type { BroadcastRouteSummary } from '../destinations/routes.ts'
import { inventoryOf, projectsWith } from '../devices/fake-projects.ts'
import { unavailableSourceError } from '../devices/missing-source.ts'
import { applyBroadcastSoundFix, type BroadcastSoundFix } from '../devices/sound-fix.ts'
import { broadcastSoundConflictMessages } from '../devices/sound-rules.ts'
import { defaultBroadcastVideoSettings } from '../encoding/video-settings.ts'
import { desktopSoundUnavailableMessage } from '../shared/sound.ts'
import { broadcastReadiness } from './readiness.ts'
import { type BroadcastReadyInput, broadcastReadyCheck } from './ready-check.ts'
import type { BroadcastReadyFix } from './ready-item.ts'
import { broadcastStartFailure, broadcastStartMessage, graphicsRefusals } from './start-failure.ts'

/**
 * The ids are what the cases put into audioIds and deviceId; 'gone' is in none of them, so it
 * stands for an unplugged device. The display 'game' and the sound 'fullscreen' belong together in
 * the sound cases.
 */
const inventory = inventoryOf(
  { id: 'mic', kind: 'audio-input' },
  { id: 'desktop', kind: 'audio-input', role: 'desktop-sound' },
  { id: 'app', kind: 'audio-input', role: 'app-audio' },
  { id: 'fullscreen', kind: 'audio-input', role: 'fullscreen-audio' },
  { id: 'cam', kind: 'camera' },
  { id: 'screen', kind: 'display' },
  { id: 'game', kind: 'display', role: 'fullscreen' },
)

/**
 * A camera layer turned into a screen that the inventory knows, so withLayer({}) gives a scene
 * whose source is present.
 */
const layer = { ...cameraLayer, name: 'Screen', kind: 'display' as const, deviceId: 'screen' }
const withLayer = (changes: Partial<typeof layer>) =>
  projectsWith({ landscape: { captureLayers: [{ ...layer, ...changes }] } })

const withMedia = projectsWith({ landscape: { mediaLayers: [songLayer] } })

const route: BroadcastRouteSummary = {
  id: 'one',
  name: 'Main',
  canvas: 'landscape',
  enabled: true,
  platform: 'twitch',
  server: 'rtmps://host/app',
  bandwidthTest: false,
}
/**
 * Has a path after its host, so the server rule stays quiet unless a case takes the path away.
 */
const kick = { ...route, platform: 'kick', server: 'rtmps://host/app' } as const
const video = defaultBroadcastVideoSettings()
/**
 * Brings the video settings along because a case replaces live as a whole; with the routes alone,
 * they would be lost.
 */
const outputs = (...routes: BroadcastRouteSummary[]) => ({ live: { routes, video } })

/**
 * The first case changes nothing here and expects an empty list. Keep it free of mistakes, or each
 * case that spreads it would find one more item.
 */
const start: BroadcastReadyInput = {
  mode: 'landscape',
  sceneIds: ['live'],
  config: projectsWith(),
  audioIds: ['mic'],
  inventory,
  media: [],
  ...outputs(route),
}

/**
 * After the input come the expected items, each a reason followed by its fixes in the order of the
 * buttons. A case that ends with its input expects none.
 */
type Case = [mistake: string, input: Partial<BroadcastReadyInput>, ...found: [string, ...BroadcastReadyFix[]][]]

// Null for files, devices or routes means not read yet and must find nothing, unlike an empty or
// wrong list. Two outputs with the same server mistake give one item, not two.
test.each<Case>([
  ['none', {}],
  ['a camera is gone', { config: withLayer({ deviceId: 'gone' }) }, ['source-unavailable', 'review-source']],
  ['five sounds', { audioIds: ['a', 'b', 'c', 'd', 'e'] }, ['sound-limit', 'review-sound']],
  ['the same twice', { audioIds: ['desktop', 'app'] }, ['sound-duplicate', 'keep-desktop-sound', 'keep-app-audio']],
  ['a sound without its game', { audioIds: ['fullscreen'] }, ['sound-fullscreen', 'remove-fullscreen-audio']],
  [
    'desktop sound beside the game',
    { audioIds: ['desktop'], config: withLayer({ deviceId: 'game' }) },
    ['sound-fullscreen', 'use-fullscreen-audio'],
  ],
  ['a file is gone', { config: withMedia }, ['media-unavailable', 'edit-media']],
  ['files are not listed yet', { config: withMedia, media: null }],
  ['devices are not listed yet', { config: withLayer({ deviceId: 'gone' }), inventory: null }],
  ['no output', outputs({ ...route, enabled: false }), ['route-missing', 'output-settings']],
  ['outputs are not read yet', { live: { routes: null, video } }],
  [
    'an output of the other canvas',
    outputs({ ...route, canvas: 'portrait' }),
    ['route-orientation', 'choose-dual', 'output-settings'],
  ],
  [
    'two servers without their path',
    outputs({ ...kick, server: 'rtmps://a' }, { ...kick, id: 'two', server: 'rtmps://b' }),
    ['platform-server', 'output-settings'],
  ],
  [
    'too much for a platform',
    { live: { routes: [kick], video: { ...video, landscapeKbps: 8001 } } },
    ['platform-bitrate', 'output-settings'],
  ],
  [
    'a canvas that a platform refuses',
    { ...outputs({ ...kick, canvas: 'portrait' }), mode: 'dual' },
    ['platform-resolution', 'output-settings'],
  ],
])('what would stop a stream is listed with the button that mends it: %s', (_, input, ...found) => {
  const items = broadcastReadyCheck({ ...start, ...input })
  // An exact comparison, so an extra item, a missing button or another order fails as well.
  expect(items.map(({ reason, actions }) => [reason, ...actions.map(({ fix }) => fix)])).toEqual(found)
})

test('desktop sound that Windows refused stays listed until it is off or a screen brings it along', () => {
  // This reason is left to the check: broadcastReadiness does not add it by itself, so the check
  // has to decide when it no longer applies.
  const previous = { stage: 'start-request', reason: 'sound-display' } as const
  const reasons = (input: Partial<BroadcastReadyInput>) =>
    broadcastReadyCheck({ ...start, previous, ...input }).map(({ reason }) => reason)
  expect(reasons({ audioIds: ['desktop'] })).toEqual(['sound-display'])
  expect(reasons({ audioIds: ['mic'] })).toEqual([])
  // The same sound as in the first expectation, but now the scene shows a connected screen, and
  // that alone clears the item.
  expect(reasons({ audioIds: ['desktop'], config: withLayer({}) })).toEqual([])
})

// Null means that the fix has nothing to work on, as when app audio should stay but was never
// chosen. A microphone that is already chosen is not added twice: desktop and mic become just mic.
test.each<[BroadcastSoundFix, string[], string[] | null]>([
  ['keep-desktop-sound', ['mic', 'desktop', 'app'], ['mic', 'desktop']],
  ['keep-app-audio', ['mic', 'desktop', 'app'], ['mic', 'app']],
  ['keep-app-audio', ['mic'], null],
  ['remove-fullscreen-audio', ['mic', 'fullscreen'], ['mic']],
  ['use-fullscreen-audio', ['desktop'], ['fullscreen']],
  ['use-microphone', ['desktop'], ['mic']],
  ['use-microphone', ['desktop', 'mic'], ['mic']],
])('%s makes %j into %j', (fix, chosen, left) => {
  expect(applyBroadcastSoundFix(fix, chosen, inventory)).toEqual(left)
})

/**
 * Its sentence has to carry all four of these values, since the test expects the same object back
 * as the source of the failure.
 */
const portraitLayer = { kind: 'camera', sceneIndex: 1, canvas: 'portrait', index: 0 } as const

// Sentences are taken from the modules that write them, so a new wording is tested too. The last
// row matches no known sentence and holds an address, which must end as 'unknown'.
test.each([
  ['source-unavailable', unavailableSourceError(portraitLayer).message],
  ['sound-duplicate', broadcastSoundConflictMessages['sound-duplicate']],
  ['sound-display', desktopSoundUnavailableMessage],
  ['platform-bitrate', platformBitrateIssue],
  ['platform-resolution', platformResolutionIssue],
  ['platform-server', platformServerIssue],
  ['disk-full', noRoom],
  ['file-unavailable', graphicsRefusals['file-unavailable']],
  ['unknown', 'rtmp://host/app/live_123'],
])('a refused start is known by its sentence: %s', (reason, sentence) => {
  // The prefix is what Electron puts before an error that crosses from its main process, so a
  // sentence must be found inside a longer message.
  const failure = broadcastStartFailure('start-request', new Error(`Error invoking remote method 'x': ${sentence}`))
  // For the other reasons this is false, and spreading false adds no field, so the failure must
  // then have no source.
  const source = reason === 'source-unavailable' && { source: portraitLayer }
  expect(failure).toEqual({ stage: 'start-request', reason, ...source })
  // Holds for each row, but matters for the last one: the address in the error must not reach the
  // creator.
  expect(broadcastStartMessage(failure)).not.toContain('rtmp')
})

test('the steps, the buttons and the list stand on one record, and a second canvas needs only its outputs', () => {
  const status = { runtimeReady: true, encoder: 'h264_mf', routes: [route], videoSettings: video }
  // The check does not report this reason for the state here; broadcastReadiness adds it from the
  // failure, with its own buttons.
  const failure = { stage: 'prepare-graphics', reason: 'source-placement' } as const
  const state = { ...start, sceneId: 'live', status, soundReady: true, consent: false, busy: false, failure }
  const known = broadcastReadiness(state)
  // The base project shows no camera or screen, hence sourcesReady is false, and a status without
  // live counts as not live.
  expect(known).toMatchObject({ sourcesReady: false, streamSetup: true, routeReady: true, liveActive: false })
  expect(known.items[0]?.actions.map(({ fix }) => fix)).toEqual(['edit-scene', 'recheck'])

  const live = { ...status, live: { phase: 'live' } } as const
  // One canvas is already live and portrait would join it. The doubled desktop and app sound and
  // the earlier failure would otherwise be listed, but here they must not be. What remains is that
  // the one route is for landscape, so portrait has no output.
  const second = { ...state, mode: 'dual', canvas: 'portrait', status: live, audioIds: ['desktop', 'app'] } as const
  expect(broadcastReadiness(second).items.map(({ reason }) => reason)).toEqual(['route-missing'])
})
