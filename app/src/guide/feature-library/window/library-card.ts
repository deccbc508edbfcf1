/*
 * Builds one card of the library and keeps it in step with the creator's state.
 * `createLibraryCard` makes the elements once; `update` then only changes texts, visibility and
 * the disabled flag, so a focused button stays in place. It has to run once before the card reads
 * right, since the menu buttons start without a label. Clicks go out through `LibraryCardActions`,
 * and the card itself remembers only whether its sample shows and which features are hidden.
 */
import type { FeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { createButton, element, setButtonKind, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import { libraryParts } from '../library-cards.ts'
import { canvasBoxOf, type LibraryItem } from '../library-item.ts'
import { widgetNextStep } from '../widget-next-step.ts'
import type { LibraryPicture } from './widget-picture.ts'

export interface LibraryCardActions {
  /** Leads to where the item is set up. */
  open(item: LibraryItem): void
  addWidget(item: LibraryItem): void
  /** Shows an optional feature in the creator's menu, or hides it there. */
  setInMenu(item: LibraryItem, shown: boolean): void
}

export interface LibraryCardState {
  paired: boolean
  /** Whether its feature is on; nothing as long as nobody knows. */
  enabled: boolean | undefined
  /**
   * Ids of the features that the creator took out of the menu.
   */
  hidden: readonly string[]
  /** The creator came to add a widget. */
  adding: boolean
}

export interface LibraryCard {
  readonly root: HTMLElement
  readonly item: LibraryItem
  readonly picture: LibraryPicture
  /** The switch that governs the card and all its parts. */
  readonly control: FeatureSwitch | undefined
  update(state: LibraryCardState): void
}

/** The cards whose widgets are set up on the canvas, though they have a page of their own for what they do. */
const editedOnCanvas = ['alerts', 'charity', 'giveaway-entry', 'goal', 'reward-cards']

/**
 * Either the item's own mark or the list above is enough. The answer sets the label of the edit
 * button, and `open` in the library's index asks it too, so the words and the place they lead to
 * agree.
 */
export function isEditedOnCanvas(item: LibraryItem): boolean {
  return item.editorHome === true || editedOnCanvas.includes(item.id)
}

const sourceNames = {
  alerts: 'Alerts & Giveaways source. ',
  foreground: 'Foreground & Sponsors source. ',
} as const

/** Where viewers see it, and when. */
function whenWords(item: LibraryItem): string | undefined {
  if (item.kind !== 'Widgets') return undefined
  const when = item.sharedSource === 'alerts' ? 'Comes and goes.' : 'Stays on screen.'
  // The names end in a space for this join: `alerts` gives "Alerts & Giveaways source. Comes and
  // goes."
  return sourceNames[item.sharedSource] + when
}

const addTitles = {
  on: 'Open its placement in the selected project.',
  off: 'Enable this widget before adding it. Saved placements are kept.',
  unknown: 'Load availability before adding this widget.',
} as const

export function createLibraryCard(
  item: LibraryItem,
  picture: LibraryPicture,
  control: FeatureSwitch | undefined,
  actions: LibraryCardActions,
): LibraryCard {
  const { id, kind, name, description, future } = item
  const parts = libraryParts(item)
  // Parts marked `searchOnly` stay out of the "Includes" line, but can still have a menu button
  // below.
  const listed = parts.filter(({ searchOnly }) => !searchOnly)
  const heading = element('h3', { id: `libraryItem-${id}`, text: name })
  let sampled = false
  const sample = createButton('Preview sample', 'secondary', () => {
    // The label names what the next press does, so it changes together with the flag.
    sampled = !sampled
    setText(sample, sampled ? 'Hide sample' : 'Preview sample')
    picture.showSample(sampled)
  })
  // Many cards carry the same button labels; the heading tells a screen reader which item is
  // meant.
  sample.setAttribute('aria-describedby', heading.id)
  const edit = createButton(isEditedOnCanvas(item) ? 'Edit in Project Editor' : 'Settings', 'secondary', () =>
    actions.open(item),
  )
  edit.setAttribute('aria-describedby', heading.id)
  const add = createButton('Add to project', 'secondary', () => actions.addWidget(item))
  add.setAttribute('aria-describedby', heading.id)
  /** A part that is hidden has no card from which it could be shown again. */
  const menuItems = [item, ...parts].filter((each) => each.kind === 'Features' && !each.future)
  // Replaced by each `update` and read by the buttons when they are clicked. With `['sharing']` a
  // click on the button for sharing asks for `setInMenu(item, true)`, which shows it again.
  let hiddenIds: readonly string[] = []
  const menuButtons = menuItems.map((each) =>
    createButton('', 'quiet', () => actions.setInMenu(each, hiddenIds.includes(each.id))),
  )
  const switchPlace = element('div', { class: 'featureItemSwitch' })
  const menu = element('div', { class: 'featureItemMenu' }, ...menuButtons)
  const foot = element(
    'div',
    { class: 'featureItemFoot' },
    element('div', { class: 'libraryActions' }, edit),
    add,
    menu,
  )
  const when = whenWords(item)
  const next = element('p', { class: 'help', hidden: true })

  // Relies on `menuButtons` and `menuItems` having the same order: the button at an index belongs
  // to the item at that index.
  function updateMenu(): void {
    for (const [index, each] of menuItems.entries()) {
      const hidden = hiddenIds.includes(each.id)
      // A part is named so that its button can be told from the card's own, as in "Show in menu
      // (Giveaways page)".
      const about = each === item ? '' : ` (${each.name})`
      setText(menuButtons[index]!, `${hidden ? 'Show in menu' : 'Hide from menu'}${about}`)
      // The item's own button is there in both states; that of a part appears only while the part
      // is hidden.
      show(menuButtons[index]!, each === item || hidden)
    }
    // Runs after the loop because it reads the flags just set. Without a button to show, or
    // without any button at all, the row goes as well.
    show(
      menu,
      menuButtons.some((button) => !button.hidden),
    )
  }

  return {
    item,
    picture,
    control,
    root: element(
      'article',
      { class: 'featureLibraryItem', 'data-library-id': id, 'aria-labelledby': heading.id },
      element('div', { class: 'featureItemShow' }, picture.root, sample),
      element('header', { class: 'featureItemHead' }, heading, switchPlace),
      element('p', { class: 'help', text: description }),
      listed.length > 0 &&
        element('p', { class: 'libraryIncludes', text: `Includes: ${listed.map((part) => part.name).join(' · ')}` }),
      when !== undefined && element('p', { class: 'libraryWhen caption', text: when }),
      next,
      foot,
    ),
    update({ paired, enabled, hidden, adding }) {
      // A control that is already in the document is left alone, since putting it in again would
      // cost it the focus.
      if (control && paired && !control.root.isConnected) switchPlace.replaceChildren(control.root)
      if (!paired) switchPlace.replaceChildren()
      setText(next, widgetNextStep({ paired, enabled, editorHome: isEditedOnCanvas(item) }))
      // Shown only for a widget known to be off, so the words that are read here are "Next: enable
      // this widget. Your saved design is kept." While `enabled` is undefined the line stays
      // hidden.
      show(next, kind === 'Widgets' && paired && enabled === false)
      // An item that is still to come has nothing to open, add or hide.
      show(foot, paired && !future)
      // While adding, the edit button steps back so that "Add to project" stands out.
      setButtonKind(edit, adding ? 'quiet' : 'secondary')
      show(add, adding && canvasBoxOf(item) !== undefined)
      // An unknown state blocks adding just as a switch that is off does; the title below says
      // which of the two it is.
      setFlag(add, 'disabled', enabled !== true)
      add.title = enabled === undefined ? addTitles.unknown : enabled ? addTitles.on : addTitles.off
      // Has to be set before `updateMenu`, which reads it.
      hiddenIds = hidden
      updateMenu()
    },
  }
}
