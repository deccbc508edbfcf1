import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { element, setState, show } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { chatStanding, chatsStarted } from '../../../chat/chat-readers/chats-being-read.ts'
import { readerFailureNote } from '../reader-failures.ts'

export interface SessionNote {
  readonly root: HTMLElement
  /** Says one more thing that went wrong, for as long as it is true. */
  add(sentence: string, stillTrue?: () => boolean): void
  /** Says what went well without the creator's doing. */
  tell(sentence: string): void
  /** Says why a reader didn't start, for as long as it is off. */
  readerFailed(platform: PlatformId, sentence: string): void
  clear(): void
}

/** The service, or the app in its place, says so whatever was asked for. */
const wantOfConnection = /\bnot paired\b|^pair QIV Tavrin first|\btemporarily unavailable\b/i
const wantOfRoom = /\bdisk is full\b/i

interface Failure {
  sentence: string
  stillTrue(): boolean
}

/** The line beside the session's button that says what went wrong, or what happened by itself. Else it isn't there. */
export function createSessionNote(status: StatusView): SessionNote {
  const root = element('p', {
    id: 'streamSessionStatus',
    class: 'state headerNotice',
    role: 'status',
    hidden: true,
  })
  const failures = new Map<PlatformId, Failure>()
  const said = new Map<string, () => boolean>()
  let news = ''

  /** The header says how the chats stand that run or are tried again, so they aren't named here as well. */
  function forgetTold(current: BridgeStatus): void {
    for (const platform of chatsStarted(current)) {
      const runs = current.activePlatforms.includes(platform)
      if (runs || chatStanding(platform, current) !== 'connecting') failures.delete(platform)
    }
  }

  /** What a full disk refused goes once it has room again. The header may hear of the full disk only after this. */
  function untilThereIsRoom(): () => boolean {
    let wasFull = false
    return () => {
      const full = Boolean(status.current?.savingTrouble)
      wasFull ||= full
      return full || !wasFull
    }
  }

  /** What failed for want of a connection goes with it, once the service has answered again. */
  function truthOf(sentence: string): () => boolean {
    if (wantOfRoom.test(sentence)) return untilThereIsRoom()
    if (!wantOfConnection.test(sentence)) return () => true
    const before = status.current?.lastHeartbeatAt
    return () => !status.connected || !status.current?.serverOnline || status.current.lastHeartbeatAt === before
  }

  function render(): void {
    if (status.current) forgetTold(status.current)
    for (const [sentence, stillTrue] of said) if (!stillTrue()) said.delete(sentence)
    for (const [platform, { stillTrue }] of failures) if (!stillTrue()) failures.delete(platform)
    const unread = new Map([...failures].map(([platform, { sentence }]) => [platform, sentence]))
    const trouble = [...said.keys(), readerFailureNote(unread)].filter(Boolean).join(' ')
    setState(root, trouble ? 'waiting' : 'good', trouble || news)
    show(root, root.textContent !== '')
  }

  status.draw(render)
  return {
    root,
    add(sentence, stillTrue = truthOf(sentence)) {
      said.set(sentence, stillTrue)
      render()
    },
    readerFailed(platform, sentence) {
      failures.set(platform, { sentence, stillTrue: truthOf(sentence) })
      render()
    },
    tell(sentence) {
      news = sentence
      render()
    },
    clear() {
      news = ''
      said.clear()
      failures.clear()
      render()
    },
  }
}
