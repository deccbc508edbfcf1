/*
 * Builds the settings card that lists a creator's rewards, with a switch for showing redemptions
 * on stream and a single editor for the reward being edited. The book holds the data: each change
 * it reports runs render, which shows or hides the parts, updates the switch, redraws the list and
 * then the editor. Typing in the search redraws only the list. Rows take part of their content
 * from the editor, namely whether they are open and which media of their own they have.
 */
import {
  createButton,
  createCard,
  createEmptyState,
  createField,
  createLoadingState,
  createSettingsForm,
  createStateWord,
  createStatusLine,
  createToggleField,
  createTroubleState,
  element,
  replaceKeyedChildren,
  setClass,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type ChannelPointCard, channelPointCardMeta, costLabel, findRewards } from '../reward-cards.ts'
import { type ChannelPointAlertList, providerNames } from '../reward-records.ts'
import type { RewardAlertEditor } from './reward-alert-editor.ts'
import type { RewardBook } from './reward-book.ts'
import { createRewardIcon } from './reward-icon.ts'
import { createRewardSetupButton } from './reward-setup-button.ts'

const texts = {
  unpaired:
    'Connect this computer in Connection Center to load your rewards and edit their alerts. Your rewards appear here once this computer is connected.',
  shared:
    'Uses your existing Alerts & Giveaways browser source and the shared alert queue, so redemptions wait their turn with your other alerts.',
  onlyFeed: 'While this is off, redemptions show only in your activity feed.',
  noneYet: 'No reward has its own alert yet. Every redemption uses the default alert.',
  gone: 'Reset. That reward uses the default alert again.',
  unfound: 'No reward has these words in its name.',
  fresh: 'A new reward appeared from a recent redemption.',
} as const

export interface ChannelPointAlertsOptions {
  book: RewardBook
  /**
   * The editor calls moved when the list has to be redrawn, and gone after a reset, which puts a
   * message in the status line.
   */
  createEditor(moves: { moved(): void; gone(): void }): RewardAlertEditor
  openRewardSetup(): Promise<unknown>
  /** Why viewers see no alerts now; empty while they do. */
  unseen(): string
}

export interface ChannelPointAlerts {
  readonly card: HTMLElement
  edit(reward: ChannelPointCard): void
  /** A redemption has just shown a reward that nobody knew of. */
  noteNewReward(): void
}

/** Every reward of the creator's channels with the alert it plays; one of them at a time is edited. */
export function createChannelPointAlerts(options: ChannelPointAlertsOptions): ChannelPointAlerts {
  const { book, openRewardSetup } = options
  const load = createButton('Load platform rewards', 'secondary', () => void book.load())
  const status = createStatusLine()
  const setup = createRewardSetupButton('secondary', openRewardSetup, status.say)
  const count = element('p', { class: 'help' })
  const catalogNote = element('p', { class: 'help' })
  const unpaired = element('p', { class: 'help', text: texts.unpaired })
  const loading = createLoadingState('Loading your rewards…', 4)
  const trouble = createTroubleState('')
  const empty = createEmptyState(
    'No rewards to show yet',
    'Twitch rewards appear once they load; a Kick reward appears here after a viewer redeems it.',
  )
  const showOnStream = createToggleField('Show redemptions on stream', { help: texts.shared })
  const mastered = createStateWord('quiet', '')
  showOnStream.control.before(mastered)
  const master = createSettingsForm<Pick<ChannelPointAlertList, 'showOnStream'>>({
    fields: { showOnStream },
    texts: {
      unpaired: '',
      loading: '',
      saved(settings) {
        if (!settings.showOnStream) return 'Saved. Redemptions show only in your activity feed.'
        // unseen is asked at the moment of saving, so if something else keeps alerts from viewers,
        // that reason replaces the claim that redemptions show.
        return `Saved. ${options.unseen() || 'Redemptions show on stream.'}`
      },
      notSaved: 'Could not save this setting. It is unchanged; try again.',
      standing: (settings) => (settings.showOnStream ? '' : texts.onlyFeed),
    },
    adapt: ({ showOnStream: on }) => setState(mastered, on ? 'good' : 'quiet', on ? 'On' : 'Off'),
    // Answers with what the book returns, not with what was asked for, so the form follows the
    // value that was really stored.
    save: async (wanted) => ({ showOnStream: await book.showOnStream(wanted.showOnStream) }),
    look: () => book.load(),
  })
  const search = element('input', { type: 'search', autocomplete: 'off', spellcheck: false, oninput: drawList })
  const searchField = createField('Find a reward', search)
  const unfound = element('p', { class: 'help', text: texts.unfound })
  const list = element('ul', { class: 'alertCards rewardCards', 'aria-label': 'Your rewards' })
  // createEditor must not call moved while it runs: render reads editor, which has no value until
  // this line is done, and would throw.
  const editor = options.createEditor({ moved: render, gone: () => status.say(texts.gone, 'good') })

  const card = createCard(
    {
      title: 'Channel point rewards',
      help: 'Give a reward its own words, sound and look. The others name the viewer and the reward, without a sound.',
      findBy: 'channel points, redemptions, redeem',
      aside: load,
    },
    unpaired,
    element('div', { class: 'rewardMaster' }, showOnStream.root, master.foot),
    trouble.root,
    loading,
    element('div', { class: 'rewardCatalog' }, catalogNote, setup),
    empty,
    searchField,
    unfound,
    list,
    element('div', { class: 'alertEditorSlot' }, editor.root),
    count,
    status.root,
  )

  function createRow(reward: ChannelPointCard): HTMLElement {
    const { key, provider, title, cost, saved } = reward
    const ownMedia = editor.ownMedia(reward)
    // A reward without saved settings counts as on, because it still plays the default alert.
    const on = saved?.enabled !== false
    // Also fills the caption when the price is unknown: cost 0 gives an empty label, so the row
    // says "Kick reward" instead.
    const named = providerNames[provider]
    return element(
      'li',
      { class: 'alertCard', 'data-key': key, 'aria-current': String(editor.open === key) },
      element(
        'div',
        { class: 'rewardHead' },
        createRewardIcon(reward),
        element(
          'div',
          {},
          element('strong', { text: title, dir: 'auto', title }),
          element('div', { class: 'caption', text: costLabel(cost) || `${named} reward` }),
        ),
      ),
      element('p', { class: 'caption', text: channelPointCardMeta({ ...reward, ownMedia }), dir: 'auto' }),
      element(
        'div',
        { class: 'actions' },
        createButton('Edit', 'secondary', () => editor.edit(reward), { 'aria-label': `Edit ${title} alert` }),
        element('span', { class: 'badge', text: named, 'data-platform': provider }),
        createStateWord(on ? 'good' : 'quiet', on ? 'Alert on' : 'Alert off'),
      ),
    )
  }

  function countWords({ alerts, limit }: ChannelPointAlertList): string {
    // With 3 alerts and a limit of 100 this reads "3 of 100 rewards have their own alert
    // settings."
    return alerts.length > 0 ? `${alerts.length} of ${limit} rewards have their own alert settings.` : texts.noneYet
  }

  function drawList(): void {
    const { cards } = book
    const many = cards.length > MANY
    // With 16 rewards or fewer the search field is hidden, so its text is ignored; otherwise words
    // left in it would filter the list with no way to clear them.
    const shown = many ? findRewards(cards, search.value) : cards
    replaceKeyedChildren(
      list,
      shown,
      (reward) => JSON.stringify([reward, editor.open === reward.key, editor.ownMedia(reward)]),
      createRow,
    )
    show(searchField, many)
    // Shown only when the search removed every reward. With no rewards at all both lengths are 0,
    // and render shows the empty state instead.
    show(unfound, shown.length < cards.length && shown.length === 0)
    show(list, shown.length > 0)
    // Goes by the rows left after searching, so a search that narrows 40 rewards to 5 also drops
    // the scrolling box.
    setClass(list, 'manyAlerts', shown.length > MANY)
  }

  function render(): void {
    const { creator, cards, list: saved } = book
    show(unpaired, !creator)
    // The placeholder is for the first load only; on a reload the rows already there stay visible.
    show(loading, book.loading && !saved)
    show(trouble.root, book.trouble !== '')
    trouble.say(book.trouble)
    setFlag(load, 'disabled', !creator || book.loading)
    setText(catalogNote, book.catalogNote)
    // The catalog note gives way to the book's trouble, so the two messages don't stand together.
    show(catalogNote, book.catalogNote !== '' && !book.trouble)
    show(setup, book.needsPermission)
    show(empty, saved !== undefined && cards.length === 0)
    master.update({ creator, settings: saved })
    // Must follow master.update, since adapt sets the same word to "On" or "Off". These cases
    // replace it while the setting isn't known, with a missing creator ahead of trouble, and
    // trouble ahead of loading.
    if (!creator) setState(mastered, 'quiet', 'Not connected')
    else if (book.trouble) setState(mastered, 'quiet', 'Unknown')
    else if (!saved) setState(mastered, 'quiet', 'Checking…')
    setText(count, saved ? countWords(saved) : '')
    show(count, saved !== undefined)
    drawList()
    editor.render()
  }

  // A change during loading clears the status line, so that a message from an earlier action
  // doesn't linger beside new results.
  book.changed.add(() => {
    if (book.loading) status.say('')
    render()
  })
  // Draws the card once before the book reports anything, so it starts in the right state.
  render()
  return {
    card,
    edit: (reward) => editor.edit(reward),
    noteNewReward() {
      // Says nothing while a reward is open in the editor, so the note doesn't replace a message
      // about that work.
      if (!editor.open) status.say(texts.fresh, 'info')
    },
  }
}

/** More rewards than fit on a large screen get a search, and a box that scrolls by itself. */
const MANY = 16
