import { viewerChannelUrl } from '@qiv/events/viewer-channel'
import { friendlyBridgeError } from '../../../../base/core/bridge-error.ts'
import {
  clockTime,
  createButton,
  createOptionsMenu,
  element,
  type OptionsMenu,
  onceAtATime,
  optionsClosedEvent,
  optionsOpenedEvent,
  type StatusLine,
} from '../../../../base/page-tools/window/index.ts'
import type { DetailResult, ViewerChannelRequest } from '../../../chat-readers/bridge.ts'
import { chatDisplayMessage } from '../../../chat-readers/chat-display-name.ts'
import type { ModerationAction } from '../../automatic-moderation.ts'
import { createRowLine } from '../feed/chat-row.ts'
import type { ShownChat } from '../feed/shown-chat.ts'
import type { ChatContextPanel } from '../kept-panel.ts'
import { actionNames, type PerformModeration, type WantedAction } from './moderation.ts'

export const NOT_ON_TIKTOK =
  'Use TikTok’s own controls to moderate. Tavrin does not send TikTok mute, ban or delete actions.'
/** The reason of an action that the creator chose without one. */
export const MANUAL_REVIEW = ['Creator manual review']

const manualActions: readonly ModerationAction[] = ['delete', 'warn', 'timeout', 'ban']

/** Adds what the creator's signed-in TikTok account can do about a message from their own page. */
export type AppendTikTokControls = (menu: HTMLElement, feedback: HTMLElement, chat: ShownChat) => void

export interface MessageMenuOptions {
  kept: Pick<ChatContextPanel, 'addMessageControls'>
  perform: PerformModeration
  omitSpokenName(name: string): void
  openViewerChannel(viewer: ViewerChannelRequest): Promise<DetailResult>
  /** Absent until Direct TikTok has started. */
  tiktokControls(): AppendTikTokControls | undefined
}

export interface MessageOptions {
  /** Gives a row its menu, which is filled when it is first opened. */
  add(row: HTMLElement, chat: ShownChat): void
  close(): void
}

const usesKeyboard = ({ root }: OptionsMenu) => root.querySelector(':focus-visible') !== null

/** Closes the menu after an action, since an open one stops the chat. The keyboard goes on from the menu's button. */
function endMenu(menu: OptionsMenu, byKeyboard = usesKeyboard(menu)): void {
  // Before the menu closes: its button is hidden then, and can't take the focus.
  if (byKeyboard) menu.button.focus()
  menu.close()
}

/** Moves the list until the choices of its last rows are in sight as well, and back when the menu closes. */
function keepInSight({ panel }: OptionsMenu, row: HTMLElement): void {
  const list = row.parentElement!
  const { scrollTop } = list
  row.scrollIntoView({ block: 'nearest' })
  const moveBack = () => {
    list.scrollTop = scrollTop
  }
  panel.addEventListener(optionsClosedEvent, moveBack, { once: true })
}

/** Everything that can be done with one message. */
export function createMessageOptions(parts: MessageMenuOptions): MessageOptions {
  const { kept, perform, omitSpokenName, openViewerChannel } = parts
  let opened: OptionsMenu | undefined

  /** Closes the menu when somebody clicks or moves elsewhere. A dialog that asks about a choice belongs to the menu. */
  function leave({ target }: Event): void {
    if (!opened?.isOpen || !(target instanceof Element) || target.closest('dialog')) return
    if (!opened.root.closest('.containedHistory')?.contains(target)) opened.close()
  }

  for (const turn of ['pointerdown', 'focusin']) document.addEventListener(turn, leave)
  window.addEventListener('blur', () => opened?.close())
  // A button that is disabled while its action runs has lost the focus, and so has one after a click beside it: nothing in
  // the menu would hear the key.
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented || !opened?.isOpen) return
    if ((event.target as Element).closest('dialog')) return
    event.preventDefault()
    opened.close()
  })

  function fill(menu: OptionsMenu, chat: ShownChat): void {
    const { panel } = menu
    const { message } = chat
    const { authorName, publishedAt } = message
    const shown = chatDisplayMessage(message)
    const { platform, authorId, authorUsername, channelSlug } = shown
    const line = createRowLine()
    const account = authorUsername ? `@${authorUsername}` : ''
    const who = [shown.authorName, account, clockTime(publishedAt)].filter(Boolean).join(' · ')

    const unsay = createButton('Never say this name', 'secondary', () => {
      try {
        omitSpokenName(authorName)
        line.say('Name omitted from future speech. Chat messages can still be read.', 'good')
      } catch (error) {
        line.say(friendlyBridgeError(error, 'Could not save name rule.'), 'bad')
      }
    })
    const visit = createButton('Open viewer’s channel', 'secondary', () =>
      onceAtATime(visit, async () => {
        try {
          line.say((await openViewerChannel({ platform, authorId, authorUsername, channelSlug })).detail)
        } catch {
          line.say('The viewer channel could not open. Try again or use the platform chat.', 'bad')
        }
      }),
    )

    panel.append(element('p', { class: 'caption' }, element('bdi', { text: who })))
    kept.addMessageControls(panel, shown, () => endMenu(menu))
    panel.append(unsay, ...(viewerChannelUrl(shown) ? [visit] : []))
    addModeration(menu, line, chat)
    panel.append(line.root)
  }

  function addModeration(menu: OptionsMenu, { root: feedback, say }: StatusLine, chat: ShownChat): void {
    const { platform, source } = chat.message
    const appendControls = source === 'direct-tiktok' ? parts.tiktokControls() : undefined
    if (platform !== 'tiktok') {
      menu.panel.append(...manualActions.map((action) => createAction(menu, { chat, action, say })))
    } else if (appendControls) appendControls(menu.panel, feedback, chat)
    else say(NOT_ON_TIKTOK)
  }

  function createAction(menu: OptionsMenu, wanted: Pick<WantedAction, 'chat' | 'action' | 'say'>): HTMLElement {
    const label = wanted.action === 'delete' ? 'Delete message' : actionNames[wanted.action]
    const button = createButton(label, 'secondary', async () => {
      // Asked before the action, since the button is disabled meanwhile and loses the focus.
      const byKeyboard = usesKeyboard(menu)
      await onceAtATime(button, () => perform({ ...wanted, reasons: MANUAL_REVIEW, manual: true }))
      endMenu(menu, byKeyboard)
    })
    return button
  }

  return {
    add(row, chat) {
      const menu = createOptionsMenu(document, 'Message options', 'chatManualActions')
      let openedByKeyboard = false
      menu.panel.addEventListener(optionsOpenedEvent, () => {
        openedByKeyboard = row.matches(':focus-visible') || row.querySelector(':focus-visible') !== null
        if (opened !== menu) opened?.close()
        opened = menu
        if (menu.panel.childElementCount > 0) return keepInSight(menu, row)
        fill(menu, chat)
        // The controls that were just added listen to this event as well.
        menu.panel.dispatchEvent(new Event(optionsOpenedEvent))
      })
      // With the focus on the menu's button, the chat would go on standing still.
      menu.root.addEventListener('keydown', ({ key }) => {
        if (key !== 'Escape') return
        if (openedByKeyboard) row.parentElement?.focus({ preventScroll: true })
        else menu.button.blur()
      })
      row.append(menu.root)
    },
    close: () => opened?.close(),
  }
}
