import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { hasWords } from '../../../base/core/has-words.ts'
import { isPlatform, platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createField,
  createLoadingState,
  createSettingsForm,
  createStatusLine,
  createTroubleState,
  element,
  replaceKeyedChildren,
  setClass,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiftField } from '../../../chat/tiktok/window/index.ts'
import {
  type AlertCard,
  type AlertCardSection,
  alertCards,
  alertSectionTitles,
  mediaSummary,
  type PlatformOverride,
} from '../alert-cards.ts'
import { platformQuickTarget, quickTargetFor } from '../alert-draft.ts'
import type { FollowRepeatWindow } from '../follow-repeat.ts'
import { type LocalAlertConfig, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { createAddAlert } from './add-alert.ts'
import type { AlertBook } from './alert-book.ts'
import type { AlertEditor } from './alert-editor.ts'

const repeatChoices: readonly { value: FollowRepeatWindow; label: string }[] = [
  { value: 'always', label: 'Show every follow' },
  { value: '1h', label: 'Again after an hour' },
  { value: '24h', label: 'Again after a day' },
  { value: '7d', label: 'Again after a week' },
  { value: 'first', label: 'Show only the first one' },
]

const sectionNotes: Readonly<Record<AlertCardSection, string>> = {
  every: 'Used on every platform. Choose Platforms to give one platform its own alert.',
  platform: 'Support that only one platform sends.',
  other: 'The default alert plays for anything without its own alert.',
  extra: 'Alerts you added for a named gift or a specific platform and event.',
}
const sectionNames = Object.keys(alertSectionTitles) as AlertCardSection[]

export interface AlertOverviewOptions {
  book: AlertBook
  editor: AlertEditor
  /** For the name of a new alert. */
  name: GiftField
  tiktokDirect(): boolean
  /** Opens a library of free sounds in the browser, or on which terms they may be used. */
  browseSounds(page: 'browse' | 'terms'): Promise<unknown>
}

export interface AlertOverview {
  readonly root: HTMLElement
  /** Shows how the alerts, the pairing and the editor stand now. */
  render(): void
  /** Every alert with what opens the editor on it. */
  readonly cards: readonly AlertCard[]
  edit(card: AlertCard): void
  /** Takes the editor in, if it was opened elsewhere. */
  takeEditor(): void
  /** Begins a new alert. */
  add(): void
}

const nothing = normalizeLocalAlertConfig(undefined)

/** Every alert that the creator can have, with what it plays; one of them at a time is edited. */
export function createAlertOverview({
  book,
  editor,
  name,
  tiktokDirect,
  browseSounds,
}: AlertOverviewOptions): AlertOverview {
  let busy = false
  /** The card that waits for "Confirm delete". */
  let confirming = ''
  let platformsFor = ''
  let cards: AlertCard[] = []
  let drawn: { config: LocalAlertConfig | undefined; direct: boolean } | undefined

  const status = createStatusLine()
  const loading = createLoadingState('Loading your alerts…', 6)
  const retry = createButton('Refresh alert settings', 'primary', () => void book.load())
  const trouble = createTroubleState(
    'Could not load alert settings. Refresh alert settings to retry; your saved media and rules are kept.',
    retry,
  )
  const unpaired = element('p', {
    class: 'help',
    text: 'Connect this computer on Home to give your events sounds and pictures of their own. Private previews work already.',
  })
  const followRepeatWindow = createChoiceField('Repeat follow alerts for the same viewer', repeatChoices, {
    id: 'followRepeatWindow',
  })
  const repeat = createSettingsForm<Pick<LocalAlertConfig, 'followRepeatWindow'>>({
    fields: { followRepeatWindow },
    texts: {
      loading: '',
      saved: 'Saved. This applies to new follows.',
      notSaved: 'Could not save this setting. It is unchanged; try again.',
    },
    save: (wanted) => book.setFollowRepeat(wanted.followRepeatWindow),
  })
  const addButton = createButton('Add an alert', 'secondary', () => {
    editor.close()
    // The new alert is meant to be seen.
    search.value = ''
    render()
    add.open()
  })
  const search = element('input', { type: 'search', autocomplete: 'off', spellcheck: false, oninput: () => render() })
  const searchField = createField('Find an added alert', search)
  const unfound = element('p', { class: 'help', text: 'No alert that you added has these words.' })
  const add = createAddAlert(book, name, (target) => editor.open(target, sections.extra.slot))
  const platforms = createPlatformPanel()

  function createSection(section: AlertCardSection) {
    const list = element('ul', {
      class: 'alertCards',
      'data-section': section,
      'aria-label': alertSectionTitles[section],
    })
    const slot = element('div', { class: 'alertEditorSlot' })
    const root = element(
      'section',
      { class: 'alertSection' },
      element(
        'header',
        { class: 'cardHead' },
        element('h4', { text: alertSectionTitles[section] }),
        section === 'extra' ? addButton : undefined,
      ),
      element('p', { class: 'help', text: sectionNotes[section] }),
      list,
      slot,
    )
    return { root, list, slot }
  }
  const sections = Object.fromEntries(sectionNames.map((section) => [section, createSection(section)])) as Record<
    AlertCardSection,
    ReturnType<typeof createSection>
  >
  sections.every.slot.before(platforms.root)
  sections.extra.list.before(searchField, unfound)
  sections.extra.slot.before(add.root)

  const body = element('div', { class: 'alertSections' }, ...sectionNames.map((section) => sections[section].root))
  const root = createCard(
    {
      title: 'What your stream plays',
      findBy: 'sounds, pictures, videos, volume, alerts',
      aside: element(
        'div',
        { class: 'actions' },
        createButton('Find free sounds', 'quiet', () => void findSounds('browse')),
        createButton('Their terms of use', 'quiet', () => void findSounds('terms')),
      ),
    },
    unpaired,
    trouble.root,
    loading,
    body,
    status.root,
    element('div', { class: 'alertRepeat', 'data-needs-pairing': '' }, followRepeatWindow.root, repeat.foot),
  )

  /** A new alert has another key until it is saved; a platform's own belongs to the card of all platforms. */
  function isOpen({ key, rule }: AlertCard): boolean {
    const { target } = editor
    if (platformsFor === key || !target) return platformsFor === key
    return `${target.key}:`.startsWith(`${key}:`) || (rule !== undefined && rule.id === target.ruleId)
  }

  async function findSounds(page: 'browse' | 'terms'): Promise<void> {
    try {
      await browseSounds(page)
      status.say('Opened in your browser. Import the downloaded file using your alert’s sound control.')
    } catch (error) {
      status.say(friendlyBridgeError(error, 'Your browser could not open. Check your default browser.'), 'bad')
    }
  }

  function createAlertCard(card: AlertCard): HTMLElement {
    const { key, title, platform, builtIn, rule, summary, overrides } = card
    const change = (label: string, press: () => void, properties = {}) =>
      createButton(label, 'quiet', press, { disabled: busy || book.creator === '', ...properties })
    const removeName = confirming === key ? 'Confirm delete' : 'Delete'
    return element(
      'li',
      { class: 'alertCard', 'data-key': key, 'aria-current': String(isOpen(card)) },
      element(
        'div',
        { class: 'alertCardHead' },
        element('strong', { text: title, dir: 'auto' }),
        isPlatform(platform)
          ? element('span', { class: 'badge', text: platformNames[platform], 'data-platform': platform })
          : undefined,
        element('span', { class: rule ? 'badge alertCustom' : 'badge', text: rule ? 'Customized' : 'Default' }),
      ),
      element('p', { class: 'caption', text: summary, dir: 'auto' }),
      element(
        'div',
        { class: 'actions' },
        createButton('Edit', 'secondary', () => edit(card), { 'aria-label': `Edit ${title}`, disabled: busy }),
        overrides &&
          change('Platforms', () => togglePlatforms(key), {
            'aria-label': `Platforms for ${title}`,
            'aria-expanded': String(platformsFor === key),
          }),
        builtIn && rule ? change('Reset', () => void remove(card), { 'aria-label': `Reset ${title}` }) : undefined,
        builtIn ? undefined : change(removeName, () => void remove(card), { 'aria-label': `${removeName} ${title}` }),
      ),
    )
  }

  function createPlatformPanel() {
    const heading = element('h4', { tabIndex: -1 })
    const note = element('p', { class: 'help' })
    const list = element('ul', { class: 'rows' })
    const head = element(
      'header',
      { class: 'cardHead' },
      heading,
      createButton('Close', 'quiet', () => togglePlatforms(platformsFor)),
    )
    const root = element('section', { class: 'card alertPlatforms', hidden: true }, head, note, list)

    function createRow(card: AlertCard, override: PlatformOverride): HTMLElement {
      const { platform, rule } = override
      const named = platformNames[platform]
      const open = () => editor.open(platformQuickTarget(card, override), sections[card.section].slot)
      const words = rule
        ? `Own alert. ${mediaSummary(rule, (book.config ?? nothing).assets, 'No sound or picture yet')}`
        : 'Uses the every-platform alert'
      return element(
        'li',
        { class: 'row' },
        element('div', {}, element('strong', { text: named }), element('div', { class: 'caption', text: words })),
        createButton(rule ? 'Edit' : `Add ${named} alert`, 'secondary', open, {
          disabled: book.creator === '',
          ...(rule && { 'aria-label': `Edit the ${named} ${card.title.toLowerCase()} alert` }),
        }),
      )
    }

    return {
      root,
      heading,
      show(card: AlertCard | undefined) {
        show(root, card !== undefined)
        if (!card) return
        setText(heading, `${card.title} on each platform`)
        setText(
          note,
          `A platform with its own alert uses it instead of the every-platform ${card.title.toLowerCase()} alert. Everything else uses the every-platform alert.`,
        )
        list.replaceChildren(...(card.overrides ?? []).map((override) => createRow(card, override)))
      },
    }
  }

  function togglePlatforms(key: string): void {
    const opens = platformsFor !== key
    platformsFor = opens ? key : ''
    render()
    const button = root.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"] [aria-expanded]`)
    if (opens) platforms.heading.focus()
    else button?.focus()
  }

  function edit(card: AlertCard): void {
    editor.open(quickTargetFor(card), sections[card.section].slot)
  }

  async function remove({ key, title, rule, builtIn }: AlertCard): Promise<void> {
    if (!rule || busy) return
    if (!builtIn && confirming !== key) {
      confirming = key
      render()
      return status.say(
        `Choose Confirm delete to remove ${title}. Its sound and picture files stay on this computer.`,
        'waiting',
      )
    }
    busy = true
    confirming = ''
    render()
    status.say(builtIn ? 'Resetting…' : 'Deleting…')
    try {
      await book.remove(rule.id)
      if (!builtIn && editor.target?.ruleId === rule.id) editor.close()
      status.say(builtIn ? `${title} uses its default again.` : `${title} deleted.`, 'good')
    } catch (error) {
      status.say(friendlyBridgeError(error, 'Could not change this alert. Your saved alerts are unchanged.'), 'bad')
    }
    busy = false
    render()
  }

  function render(): void {
    const { config, creator, failed } = book
    const direct = tiktokDirect()
    if (drawn?.config !== config || drawn?.direct !== direct) {
      drawn = { config, direct }
      cards = config ? alertCards(config, { tiktokDirect: direct }) : []
    }
    show(unpaired, !creator)
    show(trouble.root, failed)
    show(loading, !config && !failed)
    show(body, config !== undefined)
    setFlag(addButton, 'disabled', !creator)
    repeat.update({ creator, settings: config ?? nothing, locked: config && creator ? [] : ['followRepeatWindow'] })
    const isMany = cards.filter(({ section }) => section === 'extra').length > MANY
    const isFound = ({ section, title, platform, summary }: AlertCard) =>
      section !== 'extra' ||
      !isMany ||
      hasWords(`${title} ${isPlatform(platform) ? platformNames[platform] : ''} ${summary}`, search.value)
    const found = cards.filter(isFound)
    show(searchField, isMany)
    show(unfound, isMany && !found.some(({ section }) => section === 'extra'))
    for (const section of sectionNames) {
      const shown = found.filter((card) => card.section === section)
      const state = (card: AlertCard) => [isOpen(card), confirming === card.key, platformsFor === card.key]
      replaceKeyedChildren(
        sections[section].list,
        shown,
        (card) => JSON.stringify([card, busy, creator, state(card)]),
        createAlertCard,
      )
      setClass(sections[section].list, 'manyAlerts', shown.length > MANY)
    }
    platforms.show(cards.find(({ key }) => key === platformsFor))
  }

  book.changed.add(render)
  render()
  return {
    root,
    render,
    get cards() {
      return cards
    },
    edit,
    takeEditor() {
      if (!editor.target || root.contains(editor.root)) return
      const section = cards.find(isOpen)?.section
      // The wheel's sound is changed beside the wheel.
      if (!section && editor.target.ruleId) editor.close()
      else editor.stand(sections[section ?? 'extra'].slot)
    },
    add: () => addButton.click(),
  }
}

/** More cards than fit on a large screen get a search, and a box that scrolls by itself. */
const MANY = 24
