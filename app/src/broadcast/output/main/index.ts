/*
 * Builds the parts that turn a broadcast plan into an output, links them to live, devices and the
 * overlay server, and answers the bridge requests about them. A plan is prepared first and its
 * graphics next; `open` then makes a canvas source of it, for live, the preview or whoever holds
 * the returned object. What arrives later, such as the recording state and the request hooks, sits
 * in variables that the closures read when they are called.
 */
import { join } from 'node:path'
import type { Core, OverlaySource } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { overlayPage } from '../../../base/overlay-server/main/index.ts'
import { PAGE_FILES } from '../../../base/overlay-server/page-data.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { BroadcastDestinations } from '../../destinations/main/index.ts'
import { type BroadcastDevices, BroadcastPlans, BroadcastSourcePreview } from '../../devices/main/index.ts'
import type { BroadcastEncoding } from '../../encoding/main/index.ts'
import type { BroadcastLive } from '../../live/main/index.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import { type Broadcaster, followMainPage } from '../../shared/main/index.ts'
import type { BroadcastRecordingState } from '../../shared/recording-state.ts'
import { outputBridge } from '../bridge.ts'
import { HANDSHAKE_RUN } from '../graphics-messages.ts'
import { graphicsPlanes, isRunId } from '../prepared-graphics.ts'
import { FrozenBroadcastGraphics } from './frozen-graphics.ts'
import { openBroadcastOutput } from './open-output.ts'
import { BroadcastOutputRequests } from './output-requests.ts'
import { OUTPUT_PAGE } from './output-surface.ts'
import { serveOutsidePictures } from './outside-pictures.ts'
import { PreparedOutputs } from './prepared-outputs.ts'
import { BroadcastProgramMonitor } from './program-monitor.ts'
import { readOutputStatus } from './read-status.ts'
import { answerSceneRequests } from './scene-requests.ts'

/** What later parts of the broadcaster are given. */
export interface BroadcastOutputs {
  /** Streams, previews and recordings are made of the same plans. */
  readonly plans: BroadcastPlans
  /** Opens what was prepared for a plan. It is on air from the start of its sound. */
  open(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
  provideRecording(state: () => BroadcastRecordingState): void
  /** Answers the pages of a prepared run; nothing for one that isn't held any more. */
  frozenSource(run: string): OverlaySource | undefined
  /** Fits an overlay page into the window of a prepared run. */
  preparedPage(page: string, run: string, path: string): string
}

interface OutputParts {
  devices: BroadcastDevices
  encoding: BroadcastEncoding
  destinations: BroadcastDestinations
  live: BroadcastLive
  projects: OverlayProjectStore
  alerts: Alerts
}

export function startOutput(core: Core, broadcaster: Broadcaster, parts: OutputParts): BroadcastOutputs {
  const { devices, encoding, live, projects, alerts } = parts
  const { owner, activity } = broadcaster
  const frozen = new FrozenBroadcastGraphics({
    // A function rather than a value, since the authority in force can change while the app runs.
    authority: () => owner.authority,
    directory: join(core.profile.userData, 'broadcast-prepared'),
  })
  const plans = new BroadcastPlans({ owner, loadProjects: (creatorId) => projects.load(creatorId) })
  const outputs = new PreparedOutputs({ plans, core, broadcaster, projects, alerts, devices, frozen })
  const monitor = new BroadcastProgramMonitor()
  // `provideRecording` has to fill this before the first plan or status request, because both
  // handlers call it without a check.
  let recording: (() => BroadcastRecordingState) | undefined
  let requests: BroadcastOutputRequests | undefined
  // The device that ended the last output, kept for the status. Opening the next output clears it,
  // as `inputEnded` is then called with nothing.
  let endedInput: string | undefined

  // Live and the preview share this one way in, so both get their output and its lifetime from the
  // prepared outputs.
  const open = (planId: string, signal: AbortSignal) =>
    outputs.open(planId, signal, (output, use) =>
      openBroadcastOutput(
        {
          core,
          broadcaster,
          devices,
          monitor,
          requests() {
            // Made at the first opening and kept for all later ones. The shell keeps one listener
            // per request event of a session, so a second instance would push out the hooks of the
            // first, and the pages bound there would lose their runs.
            requests ??= new BroadcastOutputRequests({
              session: devices.session(),
              origin: core.overlayOrigin,
              // Only a throw counts here, so the result is dropped.
              check: (run) => void frozen.info(run),
            })
            return requests
          },
          // The settings of `live.ready` come first; those of the creator in force are read only
          // when it has none.
          videoSettings: async () =>
            live.ready?.videoSettings ?? encoding.videoSettings(owner.authority.creatorId).get(),
          inputEnded(device) {
            endedInput = device
          },
        },
        output,
        use,
      ),
    )
  // Live and devices exist before the outputs do, so they are handed these functions afterwards.
  live.provideOutputs({ planOf: (planId) => outputs.planOf(planId), open })
  devices.provideLiveMixer((mixer) => monitor.mix(owner.authority, mixer))

  const preview = new BroadcastSourcePreview({ authority: () => owner.authority, open })
  activity.provide('preview', () => preview.active)
  owner.changed.add(() => preview.enforceAccess())
  core.quit.beforeQuitClose('preview', { needed: () => preview.active, close: () => preview.stop() })
  core.quit.beforeQuitClose('prepared graphics', {
    needed: () => frozen.needsClose,
    // A copy that can't be deleted now goes at the next start.
    close: () => outputs.releaseAll().catch(() => {}),
  })
  // The preview runs on an opened output, so it stops before the prepared runs are released.
  const followPage = followMainPage(core, async () => {
    await preview.stop()
    await outputs.releaseAll()
  })

  // A request without a run has no prepared output to show, and gets a 404.
  core.server.get(OUTPUT_PAGE, ({ source }) =>
    source.run
      ? overlayPage({ title: 'QIV Broadcast Output', script: 'broadcast-output-page', data: null })
      : { status: 404 },
  )
  serveOutsidePictures(core.server)
  answerSceneRequests({ core, broadcaster, projects, alerts, monitor })
  const { bridge } = core
  // Answers the recording state with the new plan's id added. The page sends that id back as
  // `planId` to prepare the graphics or start a preview.
  bridge.handle(outputBridge.prepareBroadcast, async (choice) => {
    const { id } = await plans.prepare(choice)
    return { ...recording!(), preparedPlanId: id }
  })
  bridge.handle(outputBridge.prepareBroadcastGraphics, async (asked) => {
    owner.sender()
    const { planId, audioIds = [] } = record(asked)
    if (typeof planId !== 'string') throw new Error('Prepare output in Tavrin.')
    followPage()
    return outputs.prepare(planId, audioIds as string[])
  })
  bridge.handle(outputBridge.releaseBroadcastGraphics, async (run) => {
    owner.sender()
    if (typeof run !== 'string') throw new Error('Close prepared output in Tavrin.')
    // Called for its throw: a run that isn't held is answered with an error instead of `closed:
    // true`.
    frozen.info(run)
    await outputs.release(run)
    return { closed: true }
  })
  // `endedInput` is copied at each request, so the status has the value of that moment.
  bridge.handle(outputBridge.broadcastOutputStatus, () =>
    readOutputStatus({ ...parts, core, broadcaster, preview, recording: () => recording!(), endedInput }),
  )
  bridge.handle(outputBridge.broadcastProgramFrame, () => monitor.read(owner.sender()))
  bridge.handle(outputBridge.startBroadcastPreview, async (asked) => {
    owner.sender()
    const { planId, consent } = record(asked)
    // Checked before the plan is looked at: a preview can't start beside a live output or a
    // recording, nor while one is being set up.
    if (activity.settingUp || activity.runs('live', 'recording'))
      throw new Error('Stop output before starting a private preview.')
    // Consent counts only as the boolean itself; a string such as 'true' is taken as no consent.
    return preview.start(String(planId ?? ''), consent === true)
  })
  bridge.handle(outputBridge.stopBroadcastPreview, () => {
    owner.sender()
    return preview.stop()
  })

  return {
    plans,
    open,
    provideRecording(state) {
      recording = state
    },
    frozenSource(run) {
      try {
        // Callers get undefined in place of an exception, whatever its cause.
        return frozen.source(run)
      } catch {
        return undefined
      }
    },
    // Only paths that begin with one of the graphics planes get the script; other pages come back
    // as they were.
    preparedPage: (page, run, path) => (isPlane(path) ? withGraphicsHandshake(page, run) : page),
  }
}

/** Pages within an overlay page are part of it: they need no script of their own. */
function isPlane(path: string): boolean {
  return Object.values(graphicsPlanes).some((plane) => path.startsWith(plane))
}

/** The page with the script that fits it into the output's window, before any script of its own. */
function withGraphicsHandshake(page: string, run: string): string {
  // The run is written into an HTML attribute without escaping, so anything that isn't a run
  // identifier is refused first.
  if (!isRunId(run)) throw new Error('Invalid prepared graphics identifier.')
  const script = `<script src="${PAGE_FILES}graphics-handshake-page.js" ${HANDSHAKE_RUN}="${run}"></script>`
  // The replacement is a function because `$&` and the like in a string would be expanded. Only
  // the first `</head>` is replaced, and a page that has none stays as it is.
  return page.replace('</head>', () => `${script}</head>`)
}
