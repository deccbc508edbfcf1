/*
 * Connects the crowd to the rest of the app. Chat lines go in through a listener, the overlay
 * reads the current view through a live provider, and the creator's window asks and acts over the
 * bridge. The crowd module holds the state; the code here hands it a way to read the current
 * context, its files, a clock and a way to answer in chat. Changes of account, status or report
 * make it sync, and a quit writes what is still unsaved.
 */
import { readFile, stat, writeFile } from 'node:fs/promises'
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { type ViewerJudge, wordsByServiceTime } from '../../../chat/chat-readers/chat-viewer.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { writtenAt } from '../../../chat/chat-readers/written-at.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import { viewerCrowdBridge } from '../bridge.ts'
import { JOIN, LEAVE } from '../crowd-command.ts'
import { STREAM_CROWD } from '../crowd-on-stream.ts'
import { CrowdFiles } from './crowd-files.ts'
import { celebrateMoments, type PartyOptions } from './party-moments.ts'
import { notADownload, ViewerTavrinsModule } from './viewer-tavrins-module.ts'

export interface ViewerCrowdOptions extends PartyOptions {
  account: Pick<AccountSession, 'changed'>
  chat: Pick<ChatReaders, 'listen' | 'commands' | 'activePlatforms' | 'announcements' | 'isBot'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  reports: Pick<StreamReportsHost, 'open' | 'opened'>
  words: ViewerJudge
}

const FEATURE = 'tavrins'
const LARGEST_DOWNLOAD = 8_000_000
const kind = { name: 'Viewer Tavrins', extensions: ['json'] }
/** The service's time is known to a few seconds, so a line may seem to come from a moment ahead. */
const UNSURE = 5000

/** Gives everybody who chats a character on stream. */
export function startViewerCrowd(core: Core, options: ViewerCrowdOptions): void {
  const { account, modules, chat, widgets, reports, words } = options
  const { bridge, quit, serviceClock } = core
  const files = new CrowdFiles(core.files, core.profile.userData)
  const shown = wordsByServiceTime(words, serviceClock)
  const isOn = () => !modules.isSwitchedOff(FEATURE)
  const crowd = new ViewerTavrinsModule({
    // A function and not a fixed object, so each call reads the profile, switch, chats and report
    // as they are at that moment.
    context: () => ({
      creator: core.account.creatorId,
      enabled: isOn(),
      readers: chat.activePlatforms,
      tikTokSource: core.settings.saved?.tiktokSource ?? 'direct',
      streamId: reports.open?.id ?? '',
    }),
    files,
    // `publish` reports a failure in its outcome instead of leaving it to a rejection. Throwing
    // for anything but `sent` turns it into the rejection by which `HelpDelivery` tells a
    // confirmed answer from an unconfirmed one.
    async sendReply({ platform, text, messageId, isCurrent }) {
      const creator = core.account.creatorId
      const id = `tavrin-help:${messageId}`
      const line = { creator, id, message: text, platforms: [platform], replyTo: messageId, allowed: isCurrent }
      const [outcome] = await chat.announcements.publish(line)
      if (outcome?.status !== 'sent') throw new Error('The answer was not confirmed.')
    },
    isBot: (name) => chat.isBot(name),
    isRemoved: shown.isRemoved,
    now: () => serviceClock.now(),
  })

  // Pulls a line that seems to come from slightly ahead back to the present. One dated 3 seconds
  // ahead gets the current time; one dated 8 seconds ahead keeps its own, as does one from the
  // past.
  function momentOf(line: TavrinChatMessage): string {
    const now = serviceClock.now()
    const written = writtenAt(line, serviceClock)
    const ahead = Date.parse(written) - now
    return ahead > 0 && ahead <= UNSURE ? new Date(now).toISOString() : written
  }

  // Also while nobody may join: the words stay the crowd's.
  chat.commands.provide('viewer crowd', () => (isOn() ? [JOIN, LEAVE] : []))
  // `owns` claims the lines that carry the crowd's commands, while `line` passes on ordinary talk
  // too, since chatting alone can bring a viewer in. The promise isn't awaited, so the listener
  // returns at once.
  chat.listen('viewer crowd', {
    owns: ({ message }) => chat.commands.ownerOf(message) === 'viewer crowd',
    line: (line) => void crowd.chat({ ...line, publishedAt: momentOf(line) }),
  })
  widgets.provideLive(STREAM_CROWD, () => crowd.view(shown.name))
  celebrateMoments(core, options, () => crowd.celebrate())
  account.changed.add(() => void crowd.sync())
  // A chat or a report that begins is known before the next line, which would count as history otherwise.
  core.status.changed.add(() => void crowd.sync())
  reports.opened.add(() => void crowd.sync())
  // Without a memory to hand over nothing is written, for instance while the saved looks can't be
  // read. An empty list would replace them.
  quit.onEnd('crowd', () => {
    const left = crowd.memoryForQuit()
    if (left) files.saveMemoryNow(left.creator, left.viewers)
  })

  bridge.handle(viewerCrowdBridge.viewerTavrinsStatus, (creatorId) => crowd.get(creatorId))
  bridge.handle(viewerCrowdBridge.viewerTavrinsAction, (action) => crowd.action(action))
  bridge.handle(viewerCrowdBridge.exportViewerTavrins, async (creatorId) => {
    // Collected before the dialog opens, so the count can be answered even when the creator
    // cancels.
    const file = await crowd.exportViewers(creatorId)
    const count = file.viewers.length
    const path = await core.chooseNewFile('Download Viewer Tavrins', 'qiv-viewer-tavrins.json', kind)
    if (!path) return { saved: false, count }
    // A newly created file can be read and written by its owner alone, since it lists viewers.
    await writeFile(path, JSON.stringify(file), { mode: 0o600 })
    return { saved: true, count }
  })
  bridge.handle(viewerCrowdBridge.importViewerTavrins, async (creatorId) => {
    const path = await core.chooseFile('Add Viewer Tavrins from a download', kind)
    if (!path) return { imported: false, added: 0, total: 0 }
    // The size is asked first, so a huge file is refused before it is loaded into memory. Exactly
    // 8,000,000 bytes still pass.
    const { size } = await stat(path)
    if (size > LARGEST_DOWNLOAD) throw new Error('That file is too large to be a Viewer Tavrins download.')
    // A failed read and broken JSON end in the same sentence for the creator. Whether the parsed
    // value is a proper download is left to `importViewers`.
    const file: unknown = await readFile(path, 'utf8')
      .then((text) => JSON.parse(text))
      .catch(() => {
        throw new Error(notADownload)
      })
    return { imported: true, ...(await crowd.importViewers(creatorId, file)) }
  })
}
