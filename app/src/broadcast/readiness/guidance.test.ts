/*
 * Checks what a creator is told before a broadcast starts: the states of the setup steps, the
 * sentence beside the start buttons and the message after a failed setup. The cases start from
 * shared sets of flags and change only what they are about.
 */
import { expect, test } from 'vitest'
import { encodingBridge } from '../encoding/bridge.ts'
import { broadcastSetupError, broadcastSetupStages } from '../shared/setup-error.ts'
import { broadcastSetupMessage } from './setup-message.ts'
import { broadcastSetupSteps } from './setup-steps.ts'
import { type BroadcastStartState, broadcastStartGuidance } from './start-guidance.ts'

const ready = {
  sourcesReady: true,
  soundReady: true,
  runtimeReady: true,
  streamSetup: true,
  routeReady: true,
  consent: true,
}
const nothing = {
  sourcesReady: false,
  soundReady: false,
  runtimeReady: false,
  streamSetup: false,
  routeReady: false,
  consent: false,
}

// The states stand in the order of the steps. With an untried encoder the third is next; when only
// the route is missing, none is next and the fourth says live.
test.each([
  ['nothing is there', nothing, ['optional', 'next', 'todo', 'live', 'todo']],
  ['the encoder is saved, but untried', { ...ready, runtimeReady: false }, ['done', 'done', 'next', 'done', 'done']],
  ['only what streams need is missing', { ...ready, routeReady: false }, ['done', 'done', 'done', 'live', 'done']],
  ['all is there', ready, ['done', 'done', 'done', 'done', 'done']],
])('the steps name one next thing: %s', (_, flags, states) => {
  expect(broadcastSetupSteps(flags).map(({ state }) => state)).toEqual(states)
})

const state: BroadcastStartState = { ...ready, mode: 'landscape', liveActive: false, recordActive: false, busy: false }
const approve = 'Approve capture of the selected display, camera and sound below.'

// Each row gives the changes to a state where all is ready, then the summary and where to repair
// it. Going live and recording can lack different things, and then both are named. While a
// recording runs the summary is empty, even if nothing is ready.
test.each<[string, Partial<BroadcastStartState>, string, string | null]>([
  ['nothing', {}, '', null],
  [
    'everything',
    nothing,
    'Before recording or going live, choose, save and verify your encoder in Output settings.',
    'output-settings',
  ],
  [
    'sound',
    { soundReady: false, consent: false },
    'Add an Audio Mixer source, or confirm continuing without selected sound.',
    null,
  ],
  ['approval', { consent: false }, approve, 'consent'],
  [
    'an output and approval',
    { routeReady: false, consent: false },
    `Go live: Enable a destination for this canvas in Output settings. Recording: ${approve}`,
    'output-settings',
  ],
  ['a canvas to record', { mode: 'dual' }, 'Recording: Recording currently needs the Landscape canvas.', null],
  ['a stop', { ...nothing, recordActive: true }, '', null],
])('beside the start buttons stands what is missing: %s', (_, missing, summary, repair) => {
  expect(broadcastStartGuidance({ ...state, ...missing })).toMatchObject({ summary, repair })
})

/**
 * Imitates how Electron words an error that comes back from a remote call, with the channel in it.
 */
const wrapped = (error: Error, channel = 'any') =>
  new Error(`Error invoking remote method '${channel}': Error: ${error.message}`)

test('a setup that failed is told in one of our own sentences, whatever the error says', () => {
  const told = broadcastSetupStages.map((stage) => broadcastSetupMessage(wrapped(broadcastSetupError(stage))))
  // Two stages with the same sentence would make the set smaller than the list.
  expect(new Set(told).size).toBe(broadcastSetupStages.length)
  const general = broadcastSetupMessage(broadcastSetupError('configuration'))
  // An unknown stage, a bare text and null all have to end in the general sentence, so the address
  // in this error isn't shown.
  const key = new Error('[QIV_BROADCAST_SETUP:unknown] rtmp://host/app live_123')
  for (const unknown of [key, 'text', null]) expect(broadcastSetupMessage(unknown)).toBe(general)

  const timeout = new Error('[QIV_BROADCAST_LOCAL:1:generated-probe:process-timeout]')
  const { channel } = encodingBridge.configureBroadcastOutput
  // The timeout is told only when the error names the channel that configures the output; from
  // another channel the same error gives the general sentence.
  expect(broadcastSetupMessage(wrapped(timeout, channel))).toContain('timed out')
  expect(broadcastSetupMessage(wrapped(timeout))).toBe(general)
})
