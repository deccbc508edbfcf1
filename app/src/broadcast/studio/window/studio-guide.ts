/*
 * Turns a setup step, or the fix offered for a readiness item, into a move through the studio: it
 * opens a tab or the settings and then calls the part that deals with the matter. It holds nothing
 * but its options and reads the studio state anew for each fix. Sound and sources take the same
 * path whether they come as a step or as a fix.
 */
import { broadcastPlatformDestinationIssue } from '../../destinations/platforms.ts'
import type { BroadcastRouteSummary } from '../../destinations/routes.ts'
import { type BroadcastCanvasMode, canvasesOf } from '../../devices/broadcast-plan.ts'
import type { BroadcastMixerPanel } from '../../devices/window/index.ts'
import type { BroadcastReadyAction, BroadcastReadyItem } from '../../readiness/ready-item.ts'
import type { BroadcastSetupStepId } from '../../readiness/setup-steps.ts'
import type { BroadcastStartReason } from '../../readiness/start-failure.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import type { SceneStore } from './scene-store.ts'
import type { StudioTab } from './studio-layout.ts'
import type { StudioState } from './studio-state.ts'

export interface StudioGuideOptions {
  studio: StudioState
  scenes: Pick<SceneStore, 'visit'>
  inputs: ReadyInputs
  sound: Pick<BroadcastMixerPanel, 'reviewSources' | 'fixSound'>
  openTab(tab: StudioTab): void
  /** At that output, or at whatever is to do next. */
  openSettings(output?: string): void
  editScene(): void
  chooseSources(): void
  /** Leads to the source at that place among the scene's. */
  reviewSource(place: number): void
  arrange(): void
  approve(): void
}

/**
 * Tells whether an output is one that a given reason complains about, seen from the current canvas
 * mode.
 */
type IsAtFault = (output: BroadcastRouteSummary, mode: BroadcastCanvasMode) => boolean

/** Of several outputs, the one that a reason is about. */
const isAtFault: Partial<Record<BroadcastStartReason, IsAtFault>> = {
  'route-orientation': ({ canvas }, mode) => canvas !== mode,
  'route-duplicate': ({ sameStreamAs }) => sameStreamAs !== undefined,
  'platform-server': ({ platform, server }) => broadcastPlatformDestinationIssue(platform, server) !== null,
  'platform-resolution': ({ platform, canvas }) => platform === 'kick' && canvas === 'portrait',
}

/** Leads a creator to whatever they have to do next. */
export class StudioGuide {
  readonly #options: StudioGuideOptions

  constructor(options: StudioGuideOptions) {
    this.#options = options
  }

  goTo(step: BroadcastSetupStepId): void {
    const { sound, openTab, openSettings, chooseSources, approve } = this.#options
    // Both steps are settled in the settings, so no tab is opened for them.
    if (step === 'encoder' || step === 'destination') {
      openSettings()
      return
    }
    openTab(step === 'sound' ? 'sound' : 'picture')
    if (step === 'sound') void sound.reviewSources()
    else if (step === 'sources') chooseSources()
    else approve()
  }

  async fix({ source, reason }: BroadcastReadyItem, { fix }: BroadcastReadyAction): Promise<void> {
    const { studio, sound, openTab, openSettings, editScene, arrange } = this.#options
    // A click is dropped while something is being done or saved, or before the studio's data is
    // there.
    if (studio.now.busy || studio.now.savingScene || !studio.now.data) return
    switch (fix) {
      case 'recheck':
        return this.#checkAgain()
      case 'review-source':
        return this.#review(source)
      case 'review-sound':
        return this.goTo('sound')
      case 'add-screen-capture':
        return this.goTo('sources')
      case 'edit-scene':
        return editScene()
      case 'edit-media':
        openTab('picture')
        return arrange()
      case 'output-settings':
        return openSettings(this.#outputAtFault(reason))
      case 'choose-dual':
        return studio.chooseMode('dual')
      // What is left are fixes to the sound. If the microphone can't be put right directly, the
      // creator is led to the sound sources; the other fixes end here.
      default:
        openTab('sound')
        if (!(await sound.fixSound(fix)) && fix === 'use-microphone') await sound.reviewSources()
    }
  }

  #outputAtFault(reason: BroadcastStartReason): string | undefined {
    const { status, mode } = this.#options.studio.now
    // The first enabled output that fits. For route-orientation in landscape mode that is the
    // first one on portrait. A reason without an entry gives undefined, and the settings then open
    // at whatever is next.
    return status?.routes?.find((output) => output.enabled && isAtFault[reason]?.(output, mode))?.id
  }

  #checkAgain(): Promise<void> {
    const { studio, inputs } = this.#options
    // Cleared before the refresh, so that an old failure and its notice don't outlast the new
    // check.
    studio.set({ failure: undefined, notice: '' })
    return inputs.refresh()
  }

  #review(source: BroadcastReadyItem['source']): void {
    const { studio, scenes, sound, openTab, reviewSource } = this.#options
    const { failure, preparedSceneIds, mode, data } = studio.now
    // Withdrawn before any of the returns below, so reviewing a source costs the approval even if
    // the source can't be found.
    studio.set({ consent: false })
    if (source?.kind === 'audio-input') {
      openTab('sound')
      void sound.reviewSources(source.index)
      return
    }
    // A start that failed was about the scenes that it prepared, whatever is chosen now.
    const sceneIds = source && source === failure?.source ? preparedSceneIds : studio.startSceneIds
    // The index counts within the list picked above: 1 in a list of "a" and "b" means "b". Past
    // its end there is no project, which leads to the message below.
    const project = source && sceneIds[source.sceneIndex]
    const canvas = canvasesOf(mode).find((each) => each === source?.canvas)
    if (!project || !canvas || !data?.config.scenes.some(({ id }) => id === project)) {
      studio.say('Scene selection changed. Prepare again to review the current source.')
      return
    }
    openTab('picture')
    // The scene and canvas are chosen first, because the source's index counts among the sources
    // of that scene.
    scenes.visit({ project, editCanvas: canvas })
    reviewSource(source.index)
  }
}
