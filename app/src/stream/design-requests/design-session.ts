/*
 * Turns prompts into a draft of one project's design and hands that draft to `save` when it is
 * applied. `generate` starts from idle or review and stacks the old draft before taking the new
 * one, so a later prompt can take it back. `apply` needs a draft that differs from the project,
 * and calls `preserve` before `save`. The baseline copied at construction is the fixed point:
 * reading, generating and applying throw once the open context no longer equals it. Answers that
 * come after a cancel or close are told apart by a request number.
 */
import { type DesignWidgetId, designWidgetIds } from '../overlay-projects/overlay-design-proposal.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { DesignQuestion } from './design-clarification.ts'
import {
  createOverlayDesignGenerator,
  type OverlayDesignContext,
  type OverlayDesignGenerator,
  type OverlayDesignProvider,
} from './design-generator.ts'
import { exactOverlayTheme } from './exact-theme.ts'
import { takesBack } from './undo-words.ts'

/**
 * From 'applied' and 'uncertain' only `close` leads on, and nothing leads out of 'closed'.
 */
export type DesignPhase = 'idle' | 'generating' | 'review' | 'applying' | 'applied' | 'uncertain' | 'closed'

type Designer =
  | { provider: OverlayDesignProvider }
  /** For designers with limits and sentences of their own. */
  | { createGenerator(current: () => OverlayDesignContext): OverlayDesignGenerator }

export type OverlayDesignSessionOptions = Designer & {
  /** What is open now, with its fields always in the same order. */
  current(): OverlayDesignContext
  /** Why nobody would see the items that a request has changed; nothing when they do. */
  unseen?(items: readonly DesignWidgetId[], scene: OverlayStudioScene): string | undefined
  /** Keeps a copy of the saved project. Answers true once that is sure. */
  preserve(baseline: OverlayDesignContext): Promise<boolean | undefined>
  /** Saves the draft as the project. Fails unless that is sure. */
  save(draft: OverlayStudioScene, baseline: OverlayDesignContext): Promise<void>
}

export interface OverlayDesignSession {
  read(): { phase: DesignPhase; changed: boolean; scene: OverlayStudioScene }
  generate(prompt: string): Promise<void>
  cancel(): void
  apply(): Promise<void>
  close(): void
}

const texts = {
  moved: 'Your account, access or project changed. Open a new design review.',
  busy: 'Finish the current design request first.',
  nothing:
    'This request made no changes to the preview. The settings may already match, or the request may be unsupported.',
  original: 'This is your current design, so there is no change to take back.',
  notChanged: 'Preview a changed design before applying.',
  noRecovery: 'Recovery was not confirmed. The design was not applied.',
  unconfirmed: 'Design save unconfirmed. Check the project before trying again; a recovery copy was saved.',
  saving: 'Wait for the design save to finish.',
} as const

/**
 * Whole words in either case: "webcam" counts as the camera, "cameraman" doesn't.
 */
const names: readonly (readonly [DesignWidgetId, RegExp])[] = designWidgetIds.map((id) => [
  id,
  new RegExp(`\\b${id === 'camera' ? '(?:camera|webcam)' : id}\\b`, 'i'),
])
const WHOLE_PROJECT = /\b(?:theme|layout|scene)\b/i

/** Why there is no use in asking for this. */
function refusal(prompt: string, { widgets, theme, design }: OverlayStudioScene): string | undefined {
  const named = names.filter(([, name]) => name.test(prompt)).map(([id]) => id)
  const [only] = named
  // With no item named, the one thing refused is a plain request for the theme in use. Where the
  // scene has a `design` of its own, even that goes through, as choosing the theme can still
  // change something.
  if (!only) {
    const isOn = !design && exactOverlayTheme(prompt) === theme
    return isOn ? `The preview already uses ${theme}. Choose a different theme to change it.` : undefined
  }
  // A second named item lets the request through, since that one may still be changed. So do the
  // words in WHOLE_PROJECT, which reach beyond the locked item.
  const locked = named.length === 1 && widgets.some((widget) => widget.id === only && widget.locked)
  if (!locked || WHOLE_PROJECT.test(prompt)) return undefined
  return `The ${only} is locked. Unlock it in Project Editor before requesting changes.`
}

/**
 * One private review of one project. Every request refines the draft of the one before; the project itself changes only
 * with `apply`, once a copy of it is kept.
 */
class DesignSession implements OverlayDesignSession {
  readonly #options: OverlayDesignSessionOptions
  readonly #baseline: OverlayDesignContext
  /**
   * Context and baseline are compared as JSON text, so the same fields in another order would
   * count as a change.
   */
  readonly #baselineText: string
  readonly #projectText: string
  readonly #generator: OverlayDesignGenerator
  #draft: OverlayStudioScene
  /** What the draft was before each request. */
  readonly #earlier: OverlayStudioScene[] = []
  #phase: DesignPhase = 'idle'
  /** Rises whenever another request, or none, owns the draft. */
  #request = 0

  constructor(options: OverlayDesignSessionOptions) {
    this.#options = options
    this.#baseline = structuredClone(options.current())
    this.#baselineText = JSON.stringify(this.#baseline)
    this.#projectText = JSON.stringify(this.#baseline.scene)
    this.#draft = structuredClone(this.#baseline.scene)
    // The generator gets the draft in place of the saved scene, which is how a second request
    // builds on the first. It is a clone, so the generator can't alter the draft, and `#check`
    // runs each time the generator asks.
    const current = () => ({ ...this.#check(), scene: structuredClone(this.#draft) })
    this.#generator =
      'provider' in options
        ? createOverlayDesignGenerator({ current, provider: options.provider })
        : options.createGenerator(current)
  }

  read(): ReturnType<OverlayDesignSession['read']> {
    this.#check()
    return { phase: this.#phase, changed: this.#changed, scene: structuredClone(this.#draft) }
  }

  async generate(prompt: string): Promise<void> {
    if (this.#phase !== 'idle' && this.#phase !== 'review') throw new Error(texts.busy)
    this.#check()
    // Only sessions with a `provider` treat such words as undo; other generators receive them as a
    // prompt. This comes before `refusal`, so a locked item can't stop a creator from taking a
    // change back.
    const takenBack = 'provider' in this.#options && takesBack(prompt)
    if (takenBack) return this.#takeBack(takenBack)
    const refused = refusal(prompt, this.#draft)
    if (refused) throw new Error(refused)
    this.#request += 1
    // Remembered to spot a late answer. If request 1 is cancelled, the counter goes to 2, and the
    // answer to 1 then finds 1 against 2 and leaves the draft alone.
    const request = this.#request
    this.#phase = 'generating'
    try {
      const result = await this.#generator.generate(prompt)
      if (request !== this.#request) return
      // The project may have changed during the wait, so the check before the request isn't
      // enough.
      this.#check()
      const { scene, themeChanged, changedWidgetIds } = result.read()
      if (!themeChanged && changedWidgetIds.length === 0) throw new Error(texts.nothing)
      const unseen = !themeChanged && this.#options.unseen?.(changedWidgetIds, scene)
      if (unseen) throw new Error(unseen)
      // Reached only when every check has passed, so a failed request leaves nothing to take back.
      // The old draft can be kept without a copy because drafts are replaced, not edited.
      this.#earlier.push(this.#draft)
      this.#draft = scene
      this.#phase = 'review'
    } catch (error) {
      // A request that lost its turn must not touch the phase, which by now belongs to a newer
      // request or a closed session. Its error still reaches the caller.
      if (request === this.#request) this.#rest()
      throw error
    }
  }

  #takeBack(which: 'last' | 'all'): void {
    // With [A, B] stacked, 'last' removes and returns B and leaves [A], while 'all' empties the
    // stack and returns A, the oldest. An empty stack gives undefined, which becomes a question to
    // the creator.
    const [before] = this.#earlier.splice(which === 'all' ? 0 : -1)
    if (!before) throw new DesignQuestion(texts.original)
    this.#draft = before
    this.#rest()
  }

  cancel(): void {
    if (this.#phase !== 'generating') return
    // Raised before the generator is told, so whatever the stopped request still delivers is
    // already out of date.
    this.#request += 1
    this.#generator.cancel()
    this.#rest()
  }

  async apply(): Promise<void> {
    // The phase alone isn't enough: a request can lead the draft back to exactly what the project
    // holds and still end in 'review'.
    if (this.#phase !== 'review' || !this.#changed) throw new Error(texts.notChanged)
    this.#check()
    // Set before the first wait, so a second `apply`, a `generate` or a `close` is turned away
    // meanwhile.
    this.#phase = 'applying'
    try {
      const kept = await this.#options.preserve(structuredClone(this.#baseline))
      if (kept !== true) throw new Error(texts.noRecovery)
      // The project may have moved while the copy was made. Nothing has been saved at this point,
      // so a failure here simply returns to 'review' with the draft intact.
      this.#check()
    } catch (error) {
      this.#phase = 'review'
      throw error
    }
    try {
      await this.#options.save(structuredClone(this.#draft), structuredClone(this.#baseline))
      this.#phase = 'applied'
    } catch {
      // A failed save doesn't tell whether the project was written. This phase therefore blocks
      // another `apply` or `generate` in this session.
      this.#phase = 'uncertain'
      throw new Error(texts.unconfirmed)
    }
  }

  close(): void {
    if (this.#phase === 'applying') throw new Error(texts.saving)
    this.#request += 1
    this.#generator.dispose()
    this.#phase = 'closed'
  }

  get #changed(): boolean {
    return JSON.stringify(this.#draft) !== this.#projectText
  }

  #rest(): void {
    this.#phase = this.#changed ? 'review' : 'idle'
  }

  #check(): OverlayDesignContext {
    const context = this.#options.current()
    // `allowed` and `creatorId` are tested by themselves because a baseline taken without them
    // would otherwise match.
    const same = context.allowed && context.creatorId && JSON.stringify(context) === this.#baselineText
    if (!same) throw new Error(texts.moved)
    return context
  }
}

export function createOverlayDesignSession(options: OverlayDesignSessionOptions): OverlayDesignSession {
  return new DesignSession(options)
}
