/*
 * Tries out the checks that a start has to pass and gathers what they refuse as list entries.
 * broadcastReadyCheck plans the chosen scenes, then hands one ReadyItems collector to the
 * composition and sound checks, which need the inventory, and to the output check, which needs the
 * live part. A refusal, thrown or written here, goes through broadcastStartFailure and then
 * readyItem, so its wording decides the reason. The last two functions shape what such a check is
 * fed: the scope for a joining canvas, and the failure of an earlier start.
 */
import type { BroadcastMediaAsset } from '../../stream/overlay-projects/media-layer.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { broadcastPlatformDestinationIssue, validateBroadcastPlatformProfiles } from '../destinations/platforms.ts'
import type { BroadcastRouteSummary } from '../destinations/routes.ts'
import {
  type BroadcastCanvasMode,
  type BroadcastPlan,
  type BroadcastPlanScene,
  planScene,
} from '../devices/broadcast-plan.ts'
import { prepareBroadcastCompositionInput } from '../devices/composition-input.ts'
import { type BroadcastDeviceInventory, findDevice } from '../devices/device-inventory.ts'
import { MOST_SOUNDS } from '../devices/mixer.ts'
import { broadcastSoundConflictMessages, broadcastSoundConflicts } from '../devices/sound-rules.ts'
import type { BroadcastVideoSettings } from '../encoding/video-settings.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import type { BroadcastLiveState } from '../shared/live-state.ts'
import type { BroadcastLivePhase } from '../shared/live-words.ts'
import { type BroadcastReadyItem, readyItem } from './ready-item.ts'
import { shownCaptures } from './shown-captures.ts'
import { type BroadcastStartFailure, broadcastStartFailure } from './start-failure.ts'

/** What a start would use. Lists that aren't known yet are null, and nothing is said about them. */
export interface BroadcastReadyInput {
  mode: BroadcastCanvasMode
  sceneIds: readonly string[]
  config: OverlayStudioConfig
  audioIds: readonly string[]
  inventory?: BroadcastDeviceInventory | null
  media?: readonly BroadcastMediaAsset[] | null
  /** What a real start has failed of. */
  previous?: BroadcastStartFailure | null
  live?: {
    routes: readonly BroadcastRouteSummary[] | null
    /** The only one that is started. */
    canvas?: BroadcastCanvas
    video: BroadcastVideoSettings | null
  }
}

type Scope = Pick<BroadcastReadyInput, 'sceneIds' | 'audioIds' | 'inventory' | 'media'>

/** The checks' own error, or nothing: each says the first thing that it finds. */
function errorOf(check: () => unknown): unknown {
  // The thrown value comes back unchanged, because broadcastStartFailure still has to read its
  // text and, for a missing source, the error itself.
  try {
    check()
    return undefined
  } catch (error) {
    return error
  }
}

class ReadyItems {
  readonly list: BroadcastReadyItem[] = []

  add(item: BroadcastReadyItem | null): void {
    // Two entries are the same when reason and message agree, so two outputs with the same
    // platform fault give one entry. The first one stays, with its actions.
    const same = (known: BroadcastReadyItem) => known.reason === item?.reason && known.message === item.message
    if (item && !this.list.some(same)) this.list.push(item)
  }

  refuse(sentence: string): void {
    // The sentence is only a key: it must contain a fragment that start-failure.ts knows, and the
    // creator reads the message kept there for that reason. A sentence without a match becomes
    // "unknown", for which readyItem returns null, and the entry vanishes silently.
    this.add(readyItem(broadcastStartFailure('prepare-graphics', new Error(sentence))))
  }
}

/** What keeps this start from working, as far as it can be seen before anything is opened. */
export function broadcastReadyCheck(input: BroadcastReadyInput): BroadcastReadyItem[] {
  const { sceneIds, config, mode, audioIds, inventory, live } = input
  const saved = sceneIds.map((id) => config.scenes.find((scene) => scene.id === id))
  // Ids without a saved scene drop out here without an entry of their own.
  const scenes = saved.filter((scene) => scene !== undefined).map((scene) => planScene(scene, mode))
  const items = new ReadyItems()
  // The set counts an id that is chosen twice as one sound.
  if (new Set(audioIds).size > MOST_SOUNDS) items.refuse('Choose up to four distinct audio inputs.')
  if (inventory) {
    checkComposition(items, input, scenes, inventory)
    checkSound(items, input, scenes, inventory)
  }
  if (live) checkOutputs(items, mode, live)
  return items.list
}

function checkComposition(
  items: ReadyItems,
  { mode, audioIds, media }: BroadcastReadyInput,
  scenes: BroadcastPlanScene[],
  inventory: BroadcastDeviceInventory,
): void {
  if (scenes.length === 0) return
  const names = { id: 'ready-check', creatorId: 'ready-check' }
  // The ids are mere placeholders, and satisfies checks the plan against everything but its
  // snapshot, which a dry run doesn't have.
  const plan = { version: 1, ...names, mode, scenes, assets: [] } satisfies Omit<BroadcastPlan, 'snapshot'>
  const error = errorOf(() => prepareBroadcastCompositionInput(plan, inventory, audioIds, media ?? []))
  if (!error) return
  // Only the first thing that the preparation throws is known here, so a second fault shows up
  // once the first is mended.
  const failure = broadcastStartFailure('prepare-graphics', error)
  // Without their list, all files would seem to be gone.
  if (failure.reason !== 'media-unavailable' || media) items.add(readyItem(failure))
}

function checkSound(
  items: ReadyItems,
  { audioIds, previous }: BroadcastReadyInput,
  scenes: readonly BroadcastPlanScene[],
  inventory: BroadcastDeviceInventory,
): void {
  const layers = scenes.flatMap(({ canvases }) => canvases.flatMap(({ scene }) => shownCaptures(scene)))
  const screens = layers.filter(({ kind }) => kind === 'display')
  // One role for each shown screen layer, undefined when the inventory doesn't know the device.
  // The length still counts that layer, which matters for stillRefused below.
  const displays = screens.map(({ deviceId }) => findDevice(inventory, 'display', deviceId)?.role)
  const audio = audioIds.map((id) => findDevice(inventory, 'audio-input', id)?.role)
  for (const conflict of broadcastSoundConflicts({ audio, displays })) {
    const error = new Error(broadcastSoundConflictMessages[conflict])
    // The conflict goes along because "fullscreen-audio-layer" gets its own message and fixes in
    // readyItem, which the reason alone couldn't tell.
    items.add(readyItem(broadcastStartFailure('prepare-graphics', error), conflict))
  }
  // Only a real start can tell this. A screen in the scene brings the sound along.
  const stillRefused = audio.includes('desktop-sound') && displays.length === 0
  // The earlier failure leaves the list as soon as desktop sound is deselected or a screen is
  // shown.
  if (previous?.reason === 'sound-display' && stillRefused) items.add(readyItem(previous))
}

function checkOutputs(
  items: ReadyItems,
  mode: BroadcastCanvasMode,
  { routes, canvas, video }: NonNullable<BroadcastReadyInput['live']>,
): void {
  if (!routes) return
  // Without a canvas, each enabled route counts as started.
  const started = routes.filter((route) => route.enabled && (!canvas || route.canvas === canvas))
  if (started.length === 0) items.refuse('Enable at least one destination for this canvas.')
  if (mode !== 'dual' && started.some((route) => route.canvas !== mode)) {
    items.refuse('Select Dual canvas to use outputs with different orientations.')
  }
  const ids = new Set(started.map(({ id }) => id))
  // A shared endpoint matters only when both outputs start. If B names A in sameStreamAs and A is
  // turned off, B alone is no duplicate.
  if (started.some(({ sameStreamAs }) => sameStreamAs !== undefined && ids.has(sameStreamAs))) {
    items.refuse('Use a distinct stream endpoint for each output.')
  }
  for (const { platform, server } of started) {
    const issue = broadcastPlatformDestinationIssue(platform, server)
    if (issue) items.refuse(issue)
  }
  // Without video settings the profile check is skipped and error is null, so nothing is added.
  const error = video && errorOf(() => validateBroadcastPlatformProfiles(started, video))
  if (error) items.add(readyItem(broadcastStartFailure('prepare-graphics', error)))
}

/** A canvas that joins a running stream shares its scenes, sounds and files: only its outputs are new. */
export function broadcastReadyScope({
  canvas,
  livePhase,
  sceneIds,
  audioIds,
  inventory,
  media,
}: Scope & { canvas?: BroadcastCanvas | undefined; livePhase?: BroadcastLivePhase | undefined }): Scope & {
  additional: boolean
} {
  if (canvas && livePhase === 'live') {
    // Empty lists and a null inventory make broadcastReadyCheck pass over scenes and sounds, which
    // leaves checkOutputs.
    return { additional: true, sceneIds: [], audioIds: [], inventory: null, media: null }
  }
  return { additional: false, sceneIds: [...sceneIds], audioIds: [...audioIds], inventory, media }
}

/** What only a real start finds out: a broken file, or a Windows that doesn't hand out the desktop's sound. */
export function broadcastLiveStartFailure({
  phase,
  diagnostic,
}: Pick<BroadcastLiveState, 'phase' | 'diagnostic'>): BroadcastStartFailure | null {
  // This is false in any phase but "failed" and undefined without a start reason; both end as
  // null. No source is passed on, so for a missing source readyItem offers "recheck" instead of
  // "review-source".
  const reason = phase === 'failed' && diagnostic?.startReason
  return reason ? { stage: 'start-request', reason } : null
}
