/*
 * Builds the card where a creator picks a reveal style, previews it and saves it. An opening notes
 * the creator, loads the saved style and asks for an estimate beside it. The radio inputs
 * themselves hold the choice, and previewing, saving and the Sole Survivor details read it from
 * there. One counter for openings and one for estimates let late answers be dropped, and the
 * creator is compared again after waiting. Saving needs an opening first, because its button
 * starts disabled.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createChoiceField,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type GiveawayRevealStyle, giveawayRevealStyles, isSoleSurvivor } from '../giveaway-reveal.ts'
import { crowdSizes } from '../reveal-sample.ts'
import { soleSurvivorSummary } from '../sole-survivor-words.ts'
import type { RevealPreview } from './reveal-preview.ts'

export interface RevealEstimate {
  /** The slices that a draw would have now. */
  entries: number
  /**
   * Not checked here. It is passed on as it is, and the crowd preview uses it only when it is a
   * number.
   */
  spinSeconds: unknown
}

export interface RevealWorkspaceOptions {
  /** Whose reveal it is; empty when nobody's. */
  creator(): string
  load(creator: string): Promise<GiveawayRevealStyle>
  save(creator: string, style: GiveawayRevealStyle): Promise<unknown>
  preview: RevealPreview
  /**
   * May be left out, and a rejected answer counts as none; the summary then works with 0 entries.
   */
  estimate?(): Promise<RevealEstimate | null>
  /** Leads to where the giveaway's spin time is chosen. */
  openSetup?(): void
}

export interface RevealWorkspace {
  readonly root: HTMLElement
  /** Draws the saved style of whoever is the creator now. */
  show(): Promise<void>
}

/**
 * Typed as a full record, so a reveal style added without a label doesn't compile.
 */
const labels: Readonly<Record<GiveawayRevealStyle, readonly [name: string, help: string]>> = {
  wheel: ['Wheel of names', 'Every entry is a slice. The wheel slows down and stops on the winner.'],
  shuffle: ['Name shuffle', 'All names roll past, ever slower, until one is left.'],
  vault: ['Prize vault', 'Three lamps light up, and the doors open on the winner.'],
  simple: ['Simple winner reveal', 'A ring closes, and there is the name.'],
  standing: ['Sole Survivor', 'Every spin takes an entry off the wheel. The last name left wins.'],
  standingQuick: ['Sole Survivor, quick spins', 'The same in short: each spin but the last takes 1.5 seconds.'],
}

const texts = {
  loading: 'Loading…',
  unpaired: 'Preview a style privately. Choose a creator before saving.',
  notLoaded: 'Could not load reveal settings.',
  wheel:
    'Choose Name shuffle, Prize vault or Simple winner reveal to preview these styles here. The wheel uses its existing giveaway preview.',
  crowd: 'Private test only. Nobody entered, and nothing is drawn on stream.',
  playing: 'Private preview only. Your saved style is unchanged.',
  saving: 'Saving…',
  saved: 'Saved for this creator. The next draw uses this reveal.',
  notSaved: 'Could not confirm the save.',
} as const

/** Where a creator chooses how their winners are revealed on stream. */
export function createRevealWorkspace(deps: RevealWorkspaceOptions): RevealWorkspace {
  const { preview } = deps
  // Whom the card was last opened for, which can differ from `deps.creator()` until the next
  // opening.
  let creator = ''
  // Goes up with each opening. Work that waits keeps its own number and compares it afterwards to
  // learn whether it has been overtaken.
  let version = 0
  let estimateVersion = 0
  let estimate: RevealEstimate | null = null

  const choices = giveawayRevealStyles.map((value) => {
    const [name, help] = labels[value]
    const input = element('input', { type: 'radio', name: 'giveawayRevealStyle', value, onchange: renderCard })
    const words = element('span', {}, element('strong', { text: name }), element('small', { text: help }))
    return { value, input, root: element('label', { class: 'revealChoice' }, input, words) }
  })
  const speed = element('p')
  const length = element('p')
  const spinTime = createButton('Change the spin time', 'quiet', () => deps.openSetup?.())
  const note = (lead: string, rest: string) => element('p', { class: 'help' }, element('strong', { text: lead }), rest)
  const card = element(
    'section',
    { class: 'survivorCard', 'aria-label': 'Sole Survivor' },
    speed,
    length,
    spinTime,
    note('No claim needed:', ' the last name left wins; there is no claim step.'),
    note('Wheel center picture', ' shows in the middle of the elimination wheel too.'),
  )
  const stage = element('div', { class: 'revealPreview', hidden: true }, preview.root)
  const status = createStatusLine('giveawayRevealStatus')
  const save = createButton('Save reveal', 'primary', () => void saveStyle(), { disabled: true })
  const play = createButton('Preview privately', 'secondary', playPreview)
  const sizes = crowdSizes.map((size) => ({ value: size, label: `${size} entrants` }))
  const crowd = createChoiceField<number>('Pretend crowd', sizes)
  const tryCrowd = createButton('Test with a pretend crowd', 'secondary', playCrowd)
  const root = element(
    'section',
    { class: 'card', 'aria-label': 'Giveaway reveal' },
    element(
      'div',
      { class: 'revealChoices', role: 'radiogroup', 'aria-label': 'How winners are revealed' },
      ...choices.map((choice) => choice.root),
    ),
    card,
    element('div', { class: 'actions' }, save, play),
    element('div', { class: 'actions crowdTest' }, crowd.root, tryCrowd),
    status.root,
    stage,
  )

  // Before a style has been loaded or clicked no input is checked, and the wheel stands in.
  const chosen = () => choices.find(({ input }) => input.checked)?.value ?? 'wheel'
  function choose(style: GiveawayRevealStyle): void {
    // Setting `checked` from code fires no change event, so the card has to be drawn explicitly
    // afterwards.
    for (const { value, input } of choices) input.checked = value === style
    renderCard()
  }

  function renderCard(): void {
    const style = chosen()
    show(card, isSoleSurvivor(style))
    const summary = soleSurvivorSummary(style, estimate?.entries ?? 0, estimate?.spinSeconds)
    setText(speed, summary.speed)
    setText(length, summary.estimate)
    // The quick variant has a fixed spin length for all but its last spin, so the button to change
    // it is hidden there, as it is when there is nowhere to lead.
    show(spinTime, deps.openSetup !== undefined && style !== 'standingQuick')
  }

  // Runs beside the loading of the style and draws the card again when it is done. A missing
  // creator, a missing estimate function and a rejected answer all end as null.
  async function loadEstimate(): Promise<void> {
    estimateVersion += 1
    const current = estimateVersion
    const owner = deps.creator()
    const answer = owner ? await deps.estimate?.().catch(() => null) : null
    // An answer is dropped when a newer request has begun or the creator has changed, or one
    // creator's numbers would appear on another's card.
    if (current !== estimateVersion || owner !== deps.creator()) return
    estimate = answer ?? null
    renderCard()
  }

  function hidePreview(): void {
    // Clearing also discards a sample that is still waiting for the frame, so it can't start after
    // the stage is hidden.
    preview.clear()
    show(stage, false)
  }

  function playPreview(): void {
    const style = chosen()
    // The wheel isn't played here. An earlier style's preview is cleared first, so that it doesn't
    // go on beside a message about the wheel.
    if (style === 'wheel') {
      hidePreview()
      status.say(texts.wheel)
      return
    }
    show(stage, true)
    preview.play(style)
    // The optional call skips scrolling where the page has no such method, as in some test
    // environments.
    stage.scrollIntoView?.({ block: 'nearest' })
    status.say(texts.playing)
  }

  // Plays the chosen style as it is, the wheel included, unlike the private preview above.
  function playCrowd(): void {
    show(stage, true)
    preview.playCrowd(chosen(), crowd.read(), estimate?.spinSeconds)
    stage.scrollIntoView?.({ block: 'nearest' })
    status.say(texts.crowd)
  }

  async function saveStyle(): Promise<void> {
    if (save.disabled) return
    // The style on the card belongs to the creator it was opened for. If that has changed, the
    // click opens the card again for the new one and saves nothing.
    if (deps.creator() !== creator) {
      await open()
      return
    }
    const current = version
    setFlag(save, 'disabled', true)
    status.say(texts.saving)
    try {
      // The choice is read once, at this call; clicking another style while the save runs doesn't
      // change what is sent.
      await deps.save(creator, chosen())
      // After a reopening the status line belongs to the newer opening, and a late `Saved` would
      // overwrite its words.
      if (current === version && deps.creator() === creator) status.say(texts.saved, 'good')
    } catch (error) {
      if (current === version) status.say(friendlyBridgeError(error, texts.notSaved), 'bad')
    }
    // A save that has been overtaken must not enable the button while the newer opening is still
    // loading.
    if (current === version) setFlag(save, 'disabled', false)
  }

  // Saving stays disabled until this creator's style has arrived. When loading fails it remains so
  // until another opening succeeds, so that a choice made without knowing the saved one can't
  // replace it.
  async function open(): Promise<void> {
    creator = deps.creator()
    version += 1
    const current = version
    setFlag(save, 'disabled', true)
    hidePreview()
    status.say(texts.loading)
    // Not awaited, so a slow estimate doesn't hold up the saved style.
    void loadEstimate()
    if (!creator) {
      // With nobody to load for, a style is chosen that the private preview can play, which the
      // wheel is not.
      choose('vault')
      status.say(texts.unpaired)
      return
    }
    try {
      const style = await deps.load(creator)
      // A later opening has its own answer.
      if (current !== version) return
      // The creator changed without a new opening. Starting again is awaited, so the promise from
      // `show` settles only after the second attempt has finished.
      if (deps.creator() !== creator) {
        await open()
        return
      }
      choose(style)
      setFlag(save, 'disabled', false)
      status.say('')
    } catch (error) {
      // An older opening's failure is kept quiet, since the newer one has its own words in the
      // status line.
      if (current === version) status.say(friendlyBridgeError(error, texts.notLoaded), 'bad')
    }
  }

  return { root, show: open }
}
