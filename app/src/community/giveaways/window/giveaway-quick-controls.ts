import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createField,
  createStateWord,
  createStatusLine,
  element,
  setButtonKind,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiveawayQuickState, GiveawayStart } from '../bridge.ts'
import { LONGEST_KEYWORD, LONGEST_PRIZE, USUAL_KEYWORD } from '../giveaway-answers.ts'

export interface QuickControlsOptions {
  /** Whose giveaway it is now; empty when nobody's. */
  creator(): string
  load(): Promise<GiveawayQuickState>
  start(giveaway: Required<Pick<GiveawayStart, 'prizeName' | 'keyword'>>): Promise<unknown>
  editSetup(): void
  spin(): Promise<unknown>
  hide(): Promise<unknown>
}

export interface GiveawayQuickControls {
  readonly root: HTMLElement
  /** Asks how the giveaway stands, for whoever is signed in now. */
  refresh(): Promise<void>
  /** Another creator, or none, is signed in. */
  clear(): void
}

const texts = {
  unpaired: 'Connect an eligible creator profile to use giveaways.',
  recovery: 'This giveaway needs recovery before drawing. Your entries are preserved.',
  failed: 'Could not confirm this action. Refresh before trying again.',
  loading: 'Asking how your giveaway stands…',
  unknown: 'How your giveaway stands is not known. Refresh it to see.',
  noChat: 'Chat delivery is shown here after an announcement. Use Refresh giveaway to check.',
} as const

/** The giveaway in a stream's own moments: opening entries, drawing, and taking the wheel off the stream. */
export function createGiveawayQuickControls(deps: QuickControlsOptions): GiveawayQuickControls {
  let owner = ''
  /** Whoever began under an earlier one is answered no more. */
  let generation = 0
  let busy = false
  let state: GiveawayQuickState | undefined

  const current = element('p', { class: 'giveawayNow', dir: 'auto' })
  const entries = createStateWord('good', '')
  const chat = element('p', { class: 'help', 'aria-live': 'polite' })
  const status = createStatusLine()
  const prize = element('input', { name: 'prizeName', required: true, maxLength: LONGEST_PRIZE, dir: 'auto' })
  const keyword = element('input', {
    name: 'keyword',
    required: true,
    maxLength: LONGEST_KEYWORD,
    defaultValue: USUAL_KEYWORD,
  })

  const refreshButton = createButton('Refresh giveaway', 'secondary', () => void reload())
  const spinButton = createButton('Spin wheel', 'primary', () => void run('The wheel has started.', deps.spin), {
    class: 'primary hurried',
  })
  const hideButton = createButton(
    'Hide wheel from stream',
    'secondary',
    () => void run('Wheel hidden from stream. Giveaway entries and results are unchanged.', deps.hide),
  )
  const openButton = element('button', { type: 'submit', class: 'primary', text: 'Open entries' })
  const form = element(
    'form',
    {
      onsubmit(event: SubmitEvent) {
        event.preventDefault()
        void run('Giveaway opened with your saved setup.', open)
      },
    },
    createField('Prize', prize),
    createField('Entry keyword', keyword),
    openButton,
    element('p', {
      class: 'help',
      text: 'Uses your saved giveaway setup: entry mode, wins, claim time, reveal and recent-winner rules.',
    }),
  )
  const starting = element(
    'section',
    { class: 'giveawayStart', 'aria-label': 'Start a new giveaway' },
    element('h4', { text: 'Start a new giveaway' }),
    form,
  )
  const root = createCard(
    {
      title: 'Giveaway wheel',
      help: 'Use your existing giveaway and Alerts & Giveaways source.',
      aside: entries,
      findBy: 'raffle, draw a winner, entries',
    },
    current,
    chat,
    element('div', { class: 'giveawayActions' }, refreshButton, spinButton),
    starting,
    element(
      'div',
      { class: 'giveawayActions' },
      createButton('Edit giveaway setup', 'secondary', () => deps.editSetup()),
      hideButton,
    ),
    element('p', {
      class: 'help',
      text: 'Hide removes the wheel from your stream without closing entries or changing a winner.',
    }),
    status.root,
  )
  show(root, false)

  const isActive = () => state?.giveaway != null && state.giveaway.status !== 'closed'

  function nowLine(): string {
    // What nobody has confirmed may well be running.
    if (owner && !state) return busy ? texts.loading : texts.unknown
    if (!state?.giveaway) return 'No active giveaway.'
    const { prizeName, keyword, recoveryRequired, status: stands } = state.giveaway
    return [prizeName, keyword, recoveryRequired ? 'Needs recovery' : stands].join(' · ')
  }

  function draw(): void {
    const giveaway = state?.giveaway
    const active = isActive()
    const free = !busy && owner !== ''
    setText(chat, state?.chatStatus || texts.noChat)
    setText(current, nowLine())
    const count = state?.drawSlices ?? 0
    setText(entries, count === 1 ? '1 entry' : `${count} entries`)
    show(entries, giveaway?.status === 'collecting')
    const canSpin = giveaway?.status === 'collecting' && !giveaway.recoveryRequired
    setFlag(spinButton, 'disabled', !(free && canSpin))
    setButtonKind(spinButton, active ? 'primary' : 'secondary')
    setFlag(hideButton, 'disabled', !free)
    setFlag(refreshButton, 'disabled', !free)
    setFlag(openButton, 'disabled', !(free && state && !active))
    show(starting, !active)
    if (giveaway?.recoveryRequired) status.say(texts.recovery, 'waiting')
  }

  function clear(): void {
    generation += 1
    owner = ''
    state = undefined
    busy = false
    form.reset()
    status.say('')
    draw()
  }

  async function run(success: string, action: () => Promise<unknown>): Promise<void> {
    if (busy) return
    if (!owner || owner !== deps.creator()) {
      clear()
      status.say(texts.unpaired)
      return
    }
    const began = generation
    const stillOurs = () => generation === began && owner === deps.creator()
    busy = true
    status.say('Working…')
    draw()
    try {
      await action()
      if (stillOurs()) {
        const loaded = await deps.load()
        if (stillOurs()) {
          state = loaded
          status.say(success, 'good')
        }
      }
    } catch (error) {
      if (stillOurs()) {
        state = undefined
        status.say(friendlyBridgeError(error, texts.failed), 'bad')
      }
    }
    if (generation !== began) return
    busy = false
    draw()
  }

  const reload = () => run('Giveaway refreshed.', async () => {})
  const open = () => deps.start({ prizeName: prize.value.trim(), keyword: keyword.value.trim() })

  draw()
  return {
    root,
    clear,
    async refresh() {
      const creator = deps.creator()
      if (owner !== creator) {
        clear()
        owner = creator
      }
      if (creator) return reload()
      status.say(texts.unpaired)
      draw()
    },
  }
}
