import { type PlatformId, previewPlatformChoices } from '../../../base/core/platforms.ts'
import {
  allowUnless,
  createButton,
  createSelect,
  element,
  type StatusLine,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { LocalAlertConfig, LocalAlertRule } from '../local-alert-config.ts'
import { privateAlertSample } from '../private-alert-sample.ts'
import { type AlertPreview, createAlertPreview } from './alert-preview.ts'

export interface AlertTrialOptions {
  overlayOrigin: string
  editing: Editing
  /** Where a preview takes place first. */
  samplePlatform: PlatformId
  /** The open alert as it is set now, saved or not. */
  alert(): LocalAlertRule | undefined
  config(): LocalAlertConfig
  say: StatusLine['say']
  testOnStream(): void
}

const noWheelSound = 'Import or select your wheel sound first.'
const wheelSample = 'Private sound sample only. Your broadcasting software may capture preview audio.'
/** Each comes from one platform, whichever that is. */
const ofOnePlatform = ['membership', 'shoutout', 'purchase', 'points-wheel']

/** On which platform a preview of an alert for all of them takes place. */
function createSamplePlatform(first: PlatformId): HTMLSelectElement {
  const choice = createSelect<PlatformId>(
    previewPlatformChoices.map(({ value, label }) => ({ value, label: `as on ${label}` })),
    () => {},
    { 'aria-label': 'Sample platform' },
  )
  choice.value = first
  return choice
}

/** Where the creator tries an alert while they change it. */
export class AlertTrial {
  readonly root: HTMLElement
  readonly #options: AlertTrialOptions
  readonly #preview: AlertPreview
  readonly #platform: HTMLSelectElement
  readonly #guidance = element('p', { class: 'help', hidden: true })
  readonly #test: HTMLButtonElement
  /** For what an alert's decorations do with different events. */
  readonly #moments = [
    createButton('Test a sub', 'quiet', () => this.play({ moment: 'subscription' })),
    createButton('Test a raid', 'quiet', () => this.play({ moment: 'raid' })),
  ]

  constructor(options: AlertTrialOptions) {
    this.#options = options
    this.#platform = createSamplePlatform(options.samplePlatform)
    this.#preview = createAlertPreview(options.overlayOrigin, options.editing)
    this.#test = createButton('Test on stream', 'quiet', () => options.testOnStream())
    const actions = element(
      'div',
      { class: 'actions' },
      createButton('Preview', 'secondary', () => this.play()),
      this.#platform,
      ...this.#moments,
      this.#test,
    )
    this.root = element('div', { class: 'alertStagePart' }, this.#preview.root, actions, this.#guidance)
  }

  /** Shows where the alert will play. */
  open(): void {
    this.#preview.open()
  }

  clear(): void {
    this.#preview.clear()
  }

  forgetGuidance(): void {
    show(this.#guidance, false)
  }

  offerPlatforms({ platform, eventType }: Pick<LocalAlertRule, 'platform' | 'eventType'>): void {
    show(this.#platform, platform === 'all' && !ofOnePlatform.includes(eventType))
  }

  /** `obstacle`: why nothing can be sent to the stream now. */
  allowTest(obstacle: string): void {
    allowUnless(this.#test, obstacle)
  }

  offerMoments(offered: boolean): void {
    for (const button of this.#moments) show(button, offered)
  }

  /** Plays it for the creator alone: as a gift of some size, or as another event. */
  play({ amount, moment }: { amount?: number; moment?: string } = {}): void {
    const { alert: asked, config, say } = this.#options
    const rule = asked()
    if (!rule) return
    if (rule.eventType === 'points-wheel' && !rule.soundAssetId) {
      say(noWheelSound, 'waiting')
      return
    }
    const platform = this.#platform.value as PlatformId
    const { alert, guidance } = privateAlertSample(rule, config(), { amount, platform })
    this.#preview.play({ alert, ...(moment && { moment }) })
    this.#preview.root.scrollIntoView({ block: 'nearest' })
    setText(this.#guidance, rule.eventType === 'points-wheel' ? wheelSample : guidance)
    show(this.#guidance, true)
  }
}
