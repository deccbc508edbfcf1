/** What is in place for a first recording or stream. The start buttons follow the same values. */
export interface BroadcastSetupFlags {
  /** Every canvas that is shown has a camera or a screen on it. */
  sourcesReady: boolean
  /** There is sound, or the creator said that none is wanted. */
  soundReady: boolean
  /** The encoder was tried on this computer. */
  runtimeReady: boolean
  /** An encoder and its settings are saved. */
  streamSetup: boolean
  /** An output is turned on for this canvas. */
  routeReady: boolean
  /** The creator has approved what is captured. */
  consent: boolean
}

export type BroadcastSetupStepId = 'sources' | 'sound' | 'encoder' | 'destination' | 'approve'

export const broadcastSetupStateLabels = {
  done: 'Done',
  next: 'Next',
  todo: 'To do',
  optional: 'Optional',
  live: 'Needed to go live',
} as const
export type BroadcastSetupStepState = keyof typeof broadcastSetupStateLabels

export interface BroadcastSetupStep {
  id: BroadcastSetupStepId
  label: string
  detail: string
  state: BroadcastSetupStepState
}

interface SetupStep extends Omit<BroadcastSetupStep, 'state'> {
  done: boolean
  /** How a step is told that isn't done and holds nothing up. */
  spare?: 'optional' | 'live'
}

function setupSteps(flags: BroadcastSetupFlags): SetupStep[] {
  const { sourcesReady, soundReady, runtimeReady, streamSetup, routeReady, consent } = flags
  const encoderMissing = streamSetup
    ? 'Encoder saved. Verify it before recording.'
    : 'Keep Automatic hardware detection unless you know your encoder, then select Verify and save video settings.'
  return [
    {
      id: 'sources',
      label: 'Add your sources',
      done: sourcesReady,
      spare: 'optional',
      detail: sourcesReady
        ? 'A display, camera or capture device is on this scene.'
        : 'Add a layer and choose your display, camera or capture device. A scene with graphics only can still record or go live.',
    },
    {
      id: 'sound',
      label: 'Set up sound',
      done: soundReady,
      detail: soundReady
        ? 'Sound is ready.'
        : 'Add a microphone or desktop audio in Audio Mixer, or confirm continuing without sound.',
    },
    {
      id: 'encoder',
      label: 'Verify your encoder',
      done: runtimeReady && streamSetup,
      detail: runtimeReady && streamSetup ? 'Encoder verified and saved.' : encoderMissing,
    },
    {
      id: 'destination',
      label: 'Add a stream destination',
      done: routeReady,
      spare: 'live',
      detail: routeReady
        ? 'Stream destination saved and turned on for this canvas.'
        : "Go live needs one. Add your platform's server and stream key, and turn it on for this canvas. Recording doesn't need one.",
    },
    {
      id: 'approve',
      label: 'Approve capture and start',
      done: consent,
      detail: consent
        ? 'Capture approved. Start recording or Go live when ready.'
        : 'Tick the capture approval at the bottom of Broadcast Studio, then start.',
    },
  ]
}

/** The way to a first recording or stream, with the step that comes next. */
export function broadcastSetupSteps(flags: BroadcastSetupFlags): BroadcastSetupStep[] {
  const steps = setupSteps(flags)
  const next = steps.find(({ done, spare }) => !done && !spare)
  return steps.map((step) => {
    const { id, label, detail, done, spare } = step
    const waiting = spare ?? (step === next ? 'next' : 'todo')
    return { id, label, detail, state: done ? 'done' : waiting }
  })
}
