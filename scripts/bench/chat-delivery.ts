/*
 * Measures how long a chat line takes from the poll that fetches it to the push towards the main
 * window. A real control center runs as its own process, while the account and chat readers run
 * here on a fake core. The wrapped `api` notes when each platform's poll begins, and the core's
 * `onPush` subtracts that from the moment the line comes out. Between the lines, a bare request to
 * the same service gives the measure of comparison.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { getCACertificates, setDefaultCACertificates } from 'node:tls'
import { accountBridge } from '../../app/src/base/account/bridge.ts'
import { startAccount } from '../../app/src/base/account/main/index.ts'
import { createFakeCore } from '../../app/src/base/core/main/fake-core.ts'
import { createControlCenterClient } from '../../app/src/base/core/main/index.ts'
import { chatReadersBridge } from '../../app/src/chat/chat-readers/bridge.ts'
import { startChatReaders } from '../../app/src/chat/chat-readers/main/index.ts'
import { askHand } from '../hand.ts'
import { end, launchControlCenter } from '../launch.ts'
import { middle } from './middle.ts'

const PLATFORMS = ['twitch', 'kick'] as const
const LINES = 20
const PAUSE = 700

interface ChatDeliveryFigures {
  /** From the poll that finds a new line to its push to the main window, in the middle. */
  milliseconds: number
  /** The same as a multiple of a bare request to the same service. */
  ratio: number
}

/**
 * How long a viewer's line takes from the service to the main window, without the wait between two polls: over https,
 * with a real control center and the real readers.
 */
export async function chatDeliveryFigures(): Promise<ChatDeliveryFigures> {
  const data = await mkdtemp(join(tmpdir(), 'qiv-bench-'))
  const center = await launchControlCenter(data, 0)
  // Setting the list replaces it for the whole process, so the certificates already there are
  // passed along with the center's own. Without the latter, https requests to it would be refused.
  setDefaultCACertificates([...getCACertificates(), await readFile(center.certificate, 'utf8')])

  // Start of the latest poll by platform. Each new poll overwrites the one before, which is what
  // leaves the wait between polls out: a poll begun at 1000 and a push at 1004 give 4 ms.
  const polls = new Map<string, number>()
  const delays: number[] = []
  const core = await createFakeCore({
    onPush(channel, value) {
      if (channel !== chatReadersBridge.onChatMessage.channel) return
      delays.push(performance.now() - polls.get((value as { platform: string }).platform)!)
    },
  })
  const client = createControlCenterClient(center.origin, core.host.version, () => core.settings.token())
  const api: typeof client.api = (path, ...rest) => {
    // The platform is the second part of the path, as in `chat/twitch/poll`.
    if (path.endsWith('/poll')) polls.set(path.split('/')[1]!, performance.now())
    return client.api(path, ...rest)
  }
  // Has to come before the readers start, so that their polls go through the wrapper.
  Object.assign(core, { api, apiRead: client.apiRead })
  const readers = startChatReaders(core, startAccount(core))
  try {
    const { code } = await askHand(center, { do: 'pair' })
    await core.ask(accountBridge.pairComputer, String(code), 'Bench')
    for (const platform of PLATFORMS) await readers.startTavrinChat(platform)

    const bare: number[] = []
    for (let line = 0; line < LINES; line += 1) {
      await wait(PAUSE)
      for (const platform of PLATFORMS)
        await askHand(center, { do: 'chat', platform, name: 'Ada', text: `Line ${line}` })
      const began = performance.now()
      // Goes to the client directly and ends in `stop`, so it leaves the noted poll times
      // untouched.
      await client.api('chat/rumble/stop', { readerId: 'bench' })
      bare.push(performance.now() - began)
    }
    await wait(PAUSE)
    // 20 lines on 2 platforms must give 40 delays. A lost or doubled line would make the middle
    // describe something else, so the measure fails instead.
    if (delays.length !== LINES * PLATFORMS.length) throw new Error(`Only ${delays.length} lines arrived.`)
    const milliseconds = middle(delays)
    return { milliseconds, ratio: milliseconds / middle(bare) }
  } finally {
    core.quit.request()
    await end(center.process)
    await rm(data, { recursive: true, force: true })
  }
}

if (process.argv[1] === import.meta.filename) console.log(await chatDeliveryFigures())
