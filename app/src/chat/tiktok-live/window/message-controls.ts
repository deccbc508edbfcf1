/*
 * Adds buttons to a chat message's menu that act on TikTok through the signed-in account: a look
 * at that account, the moderation actions and a public reply. A successful look is kept in
 * `ready`, and `sync` enables the other buttons by the capabilities in it. Each request clears
 * `ready` first, so every action needs a new look, which also starts by itself when the menu's
 * options open. The creator is fixed when the controls are built, and an answer that comes after a
 * change of creator is dropped.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createField,
  element,
  optionsOpenedEvent,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { AppendTikTokControls, MountedChat } from '../../chat-feed/window/index.ts'
import type { DirectTikTokControlResult, TikTokAction, TikTokCapabilities, tiktokLiveBridge } from '../bridge.ts'
import { directTikTokControlDetail, LONGEST_TIKTOK_LINE } from '../control-texts.ts'

/**
 * `needs` is the capability that enables the button, not always the action's own name: `timeout`
 * rests on `mute`.
 */
const actions: readonly { label: string; action: TikTokAction; needs: keyof TikTokCapabilities }[] = [
  { label: 'Mute for 5 minutes', action: 'timeout', needs: 'mute' },
  { label: 'Mute for this LIVE', action: 'mute', needs: 'mute' },
  { label: 'Unmute', action: 'unmute', needs: 'unmute' },
  { label: 'Block viewer on TikTok', action: 'block', needs: 'block' },
]

export interface MessageControlsOptions {
  shell: Pick<Shell, 'status' | 'frame'>
  bridge: Pick<BridgeOf<typeof tiktokLiveBridge>, 'directTikTokControl'>
  follow: MountedChat['follow']
}

function accountText({ actor, capabilities }: DirectTikTokControlResult): string {
  // Only `mute` and `block` count as moderation here, so an account that can merely send gets the
  // second sentence.
  const moderates = capabilities?.mute || capabilities?.block
  const rights = moderates
    ? 'Actions use this account’s permissions in the current LIVE.'
    : 'This TikTok account has no moderation permissions in this LIVE.'
  return `TikTok account: @${actor}. ${rights} Delete and pin are not available through this connection.`
}

/**
 * What the account that is signed in on TikTok can do about one message. Each action rests on a look at that account
 * since the last one, and none is ever repeated by itself.
 */
export function messageControls({ shell, bridge, follow }: MessageControlsOptions): AppendTikTokControls {
  const { status, frame } = shell

  return function appendDirectTikTokModeration(menu, feedback, { message }) {
    // Read once on purpose of comparison: `valid` reads `status.creator` anew, and the two differ
    // as soon as another creator comes.
    const { creator } = status
    const handle = message.authorHandle ?? ''
    /** The answer to the last look, until something was done. */
    let ready: DirectTikTokControlResult | undefined
    let busy = false

    const check = createButton('Check TikTok controls', 'secondary', probe)
    const buttons = actions.map(({ label, action, needs }) => ({
      needs,
      button: createButton(label, 'secondary', () => act(label, action), { disabled: true }),
    }))
    const reply = createButton('Reply on TikTok', 'secondary', toggleReply, { disabled: true })
    const text = element('textarea', { rows: 2, maxLength: LONGEST_TIKTOK_LINE, 'aria-label': 'TikTok reply' })
    const send = createButton('Send to TikTok', 'secondary', () => {}, { type: 'submit', disabled: true })
    const form = element(
      'form',
      { class: 'directTikTokReply', hidden: true },
      createField('TikTok reply (public mention)', text),
      send,
    )
    menu.append(check, ...buttons.map(({ button }) => button), reply, form)

    // Asked again once a wait is over, because the creator or the source can change meanwhile.
    const valid = () => creator !== '' && status.creator === creator && status.current?.tiktokSource === 'direct'

    function sync(): void {
      // While a request runs or the controls are no longer valid, `can` is undefined, which
      // disables every action button at once.
      const can = valid() && !busy ? ready?.capabilities : undefined
      setFlag(check, 'disabled', busy || !valid())
      for (const { needs, button } of buttons) setFlag(button, 'disabled', !can?.[needs])
      setFlag(reply, 'disabled', !can?.send || !handle)
      setFlag(send, 'disabled', !can?.send)
    }

    /** Asks for one thing and says how it went; answers the result unless it came too late. */
    async function ask(
      waiting: string,
      action: TikTokAction,
      line?: string,
    ): Promise<DirectTikTokControlResult | undefined> {
      const request = {
        creatorId: creator,
        action,
        messageId: message.id,
        ...(line !== undefined && { message: line }),
      }
      // Taken before `ready` is cleared, so the request still names the account that the look
      // found. The first look has none to name.
      const actor = ready?.actor
      busy = true
      // Cleared before the request goes out, whatever comes of it. After a mute, for example, the
      // buttons stay disabled until another look succeeds.
      ready = undefined
      sync()
      setText(feedback, waiting)
      show(feedback, true)
      const control = () => bridge.directTikTokControl({ ...request, ...(actor && { actor }) })
      // Only a reply has a line. It goes through `follow` with its text, so that the chat can
      // recognise it when it comes back.
      const answer = line === undefined ? control() : follow('tiktok', line, control)
      // A rejected call becomes a plain failure, so `busy` is released after it too.
      const result = await answer.catch((): DirectTikTokControlResult => ({ ok: false }))
      busy = false
      if (action === 'probe' && result.ok) ready = result
      sync()
      // For a creator who has left, the feedback keeps its waiting text and the caller gets
      // nothing to report.
      if (!valid()) return undefined
      if (!result.ok) setText(feedback, directTikTokControlDetail(result))
      return result
    }

    async function probe(): Promise<void> {
      if (busy || !valid()) return
      const result = await ask('Checking your signed-in TikTok account…', 'probe')
      if (result?.ok) setText(feedback, accountText(result))
    }

    async function act(label: string, action: TikTokAction): Promise<void> {
      if (busy || !valid() || !ready) return
      const whom = handle ? `@${handle}` : 'this viewer'
      const question = `Use TikTok’s Block action for ${whom} in this LIVE? To reverse a block, use TikTok’s own unblock controls.`
      if (action === 'block' && !(await frame.confirmInApp(question))) return
      // The question can stay open for long, so the same conditions are tested again before
      // anything is sent.
      if (busy || !valid() || !ready) return
      const result = await ask('Waiting for TikTok…', action)
      if (result?.ok) setText(feedback, `${label}: confirmed by TikTok. Existing messages remain in QIV’s history.`)
    }

    function toggleReply(): void {
      setFlag(form, 'hidden', !form.hidden)
      if (form.hidden) return
      // The mention is filled in only when the field is empty, so a draft survives hiding and
      // showing the form.
      text.value ||= `@${handle} `
      text.focus()
    }

    form.addEventListener('submit', async (event) => {
      event.preventDefault()
      const line = text.value
      if (busy || !valid() || !ready?.capabilities?.send || !line.trim()) return
      const result = await ask('Sending to TikTok…', 'send', line)
      if (!result?.ok) return
      setText(feedback, 'TikTok confirmed your message was sent.')
      // Words typed while the request was running differ from `line` and are kept.
      if (text.value === line) text.value = ''
    })
    menu.addEventListener(optionsOpenedEvent, probe)
  }
}
