/*
 * Plays whole updates, from the first look at the service to the message after the restart,
 * against a local HTTP server and a temporary folder. A test calls start() several times to act
 * out several launches on one computer: the folder, the in-memory files and the world are shared
 * between those runs, while dialogs, helpers and quits are recorded for each run. The server notes
 * the range of every request for an installer, so a test can tell a resumed or reused download
 * from a new one. Everything shared is made afresh before each test.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { createServer, type ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MemoryFiles } from '../../core/main/fake-core.ts'
import { updatesBridge } from '../bridge.ts'
import { createFakeUpdates, installer, quietWorld, release, type UpdateWorld } from './fake-updates.ts'

/**
 * Holds the download and the installer on the real disk, while the small notes such as
 * update-attempt.json live in the in-memory files below.
 */
let folder: string
let world: UpdateWorld
let files: MemoryFiles
/** How many bytes the server sends to each request before it cuts the connection; without an entry it sends all. */
let cuts: number[]
/**
 * The range header of each request in order, where undefined stands for a download from the first
 * byte.
 */
let asked: (string | undefined)[]
/**
 * An object, so a test can swap the bytes after the server has been created.
 */
const served = { bytes: installer }
/** What happens while the server is asked for an installer. */
let meanwhile: () => void

/** What the app hasn't written yet when the connection breaks off is lost, and how much that is would be chance. */
async function cutOnceSaved(response: ServerResponse, bytes: number): Promise<void> {
  // A file that isn't there yet makes this fail, which the loop below counts as 0 bytes.
  const saved = () => stat(join(folder, 'updates/download.partial')).then(({ size }) => size)
  while (!response.destroyed && (await saved().catch(() => 0)) < bytes)
    await new Promise((resolve) => setImmediate(resolve))
  response.destroy()
}

const server = createServer((request, response) => {
  // "bytes=50000-" gives 50000, and a request without a range gives 0.
  const from = Number(/bytes=(\d+)-/.exec(request.headers.range ?? '')?.[1] ?? 0)
  asked.push(request.headers.range)
  meanwhile()
  // The lengths come from the real installer even when a test serves other bytes, so the announced
  // size stays right and the content alone is wrong.
  response.writeHead(from ? 206 : 200, {
    'content-length': installer.length - from,
    ...(from && { 'content-range': `bytes ${from}-${installer.length - 1}/${installer.length}` }),
  })
  // One entry is used up per request, and it counts from where that request begins, not from the
  // start of the file.
  const cut = cuts.shift()
  if (cut === undefined) response.end(served.bytes.subarray(from))
  else response.write(served.bytes.subarray(from, from + cut), () => void cutOnceSaved(response, from + cut))
})

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-updates-'))
  world = quietWorld()
  files = new MemoryFiles()
  cuts = []
  asked = []
  served.bytes = installer
  meanwhile = () => {}
  // Port 0 lets the system pick a free one, which is read back for the redirected fetch.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as { port: number }
  // Kept before the stub takes its place, or the stub would call itself.
  const reach = globalThis.fetch
  vi.stubGlobal('fetch', (address: string, options: RequestInit) =>
    reach(address.replace('https://control.test', `http://127.0.0.1:${port}`), options),
  )
  // Mocked time moves on by itself, and a test can also jump ahead. setImmediate stays real,
  // because cutOnceSaved loops on it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'], shouldAdvanceTime: true, advanceTimeDelta: 500 })
})
afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  // close() waits for open connections, so those that are still held are ended first.
  server.closeAllConnections()
  await new Promise((resolve) => server.close(resolve))
  await rm(folder, { recursive: true })
})

/**
 * Without a version the key is left out altogether, so the default of the fake applies.
 */
const start = (version?: string) => createFakeUpdates({ folder, world, files, ...(version && { version }) })
type Run = Awaited<ReturnType<typeof start>>

const statusOf = ({ core }: Run) => core.status.status().updateStatus
/**
 * Part of the sentence is enough, and it may take up to ten seconds to appear.
 */
const reads = (run: Run, sentence: string) => vi.waitFor(() => expect(statusOf(run)).toContain(sentence), 10_000)

test('a download that was cut twice is verified, installed at the next start, and told once', async () => {
  cuts = [50_000, 60_000]
  const first = await start()
  first.updates.opened()
  await reads(first, 'Ready for next launch')
  // The first request breaks off at 50,000 and the second 60,000 bytes later, so the third goes on
  // at 50,000 + 60,000 = 110,000.
  expect(asked).toEqual([undefined, 'bytes=50000-', 'bytes=110000-'])
  expect(first.dialogs).toEqual([])

  const second = await start()
  expect(await second.updates.installAtLaunch()).toBe(true)
  expect(second.helpers).toMatchObject([{ QIV_VERSION: '1.1.0' }])
  // Still three requests: the second launch installs what the first has put on the disk.
  expect([second.quits.length, asked.length]).toEqual([1, 3])

  const third = await start('1.1.0')
  expect(await third.updates.installAtLaunch()).toBe(false)
  third.updates.opened()
  await vi.waitFor(() => expect(third.dialogs).toMatchObject([{ message: 'Version 1.1.0 is ready.' }]))
  // Can be looked at right away, because the files are removed before the dialog is shown.
  expect(await readdir(join(folder, 'updates'))).toEqual([])

  // The note of the attempt went with the third launch, so nothing is left to tell.
  const fourth = await start('1.1.0')
  expect(await fourth.updates.installAtLaunch()).toBe(false)
  fourth.updates.opened()
  await reads(fourth, 'Up to date')
  expect(fourth.dialogs).toEqual([])
})

test('a download whose last step was cut off is taken up, not fetched again', async () => {
  await mkdir(join(folder, 'updates'))
  // The whole installer lies under the name of the partial download, as if the app had ended after
  // the last byte. Staging is tried on that file before a download, so no request is needed.
  await writeFile(join(folder, 'updates/download.partial'), installer)
  expect(await (await start()).updates.installAtLaunch()).toBe(true)
  expect(asked).toEqual([])
})

// In the first case the bytes have the announced length, so the size can't give them away and the
// hash has to. The other cases change the world after the download was allowed, so what was
// checked beforehand is no longer enough.
test.each<[string, (run: Run) => void]>([
  ['other bytes come than were announced', () => Object.assign(served, { bytes: Buffer.alloc(installer.length) })],
  ['the release is withdrawn', () => Object.assign(world, { latest: release('1.0.0') })],
  ['a stream begins', () => Object.assign(world, { reported: ['tiktok'] })],
  ['the creator closes the app', ({ core }) => core.quit.announce()],
])('nothing is installed at the start when %s during the download', async (_, happens) => {
  const run = await start()
  // Set after the start, and run by the server before it answers, so the change falls into the
  // download itself.
  meanwhile = () => happens(run)
  await run.updates.installAtLaunch()
  expect([run.helpers, asked]).toEqual([[], [undefined]])
})

test('an installer that was changed on the disk is never run', async () => {
  const first = await start()
  first.updates.opened()
  await reads(first, 'Ready for next launch')
  const file = join(folder, 'updates/QIV-Tavrin-Setup.exe')
  // Same length, other content: a check of the size would let it pass.
  await writeFile(file, Buffer.alloc(installer.length))
  expect(await (await start()).updates.installAtLaunch()).toBe(true)
  // The second request is the fresh download that replaces the changed file, and the right bytes
  // lie there afterwards.
  expect([asked.length, installer.equals(await readFile(file))]).toEqual([2, true])
})

test('an installer from elsewhere is not even fetched', async () => {
  const { artifacts, ...rest } = release('1.1.0')
  world.latest = { ...rest, downloadUrl: 'https://elsewhere.test/downloads/QIV-Tavrin-Setup-1.1.0.exe' }
  const run = await start()
  await expect(run.core.ask(updatesBridge.installUpdate)).rejects.toThrow('could not be trusted')
  // The refusal comes before the update begins and sets no failure in the state itself, yet the
  // creator has to read the reason.
  expect(run.core.status.detail).toContain('could not be trusted')
  expect(asked).toEqual([])
})

test('an update that failed is explained once and waits for the creator, who needn’t download it again', async () => {
  const first = await start()
  expect(await first.updates.installAtLaunch()).toBe(true)

  // Starts with the old version again, as if the installer had done nothing, while the note of the
  // attempt is still there.
  const second = await start()
  expect(await second.updates.installAtLaunch()).toBe(false)
  second.updates.opened()
  await vi.waitFor(() => expect(second.dialogs).toMatchObject([{ title: 'Update Needs Attention' }]))
  expect(second.dialogs[0]!.detail).toContain('Installer report: updater started for 1.1.0')
  // The note goes after the dialog is answered. Without this wait the third launch could still
  // find it and tell the failure twice.
  await vi.waitFor(() => expect(files.texts.has(join(folder, 'update-attempt.json'))).toBe(false))

  const third = await start()
  expect(await third.updates.installAtLaunch()).toBe(false)
  third.updates.opened()
  await reads(third, 'The last automatic update did not finish.')
  expect(third.dialogs).toEqual([])
  await third.core.ask(updatesBridge.installUpdate)
  // One helper from this launch, but still the one request from the first: the failed update left
  // its installer usable.
  expect([third.helpers.length, asked.length]).toEqual([1, 1])

  // The failure was recorded for 1.1.0 and doesn't hold back 1.1.1.
  world.latest = release('1.1.1')
  const fourth = await start()
  // The request in the third launch has left a new note, which the fourth would take for an update
  // that didn't finish.
  files.texts.delete(join(folder, 'update-attempt.json'))
  expect(await fourth.updates.installAtLaunch()).toBe(true)
})

// A reported stream gets a sentence of its own. The other reasons hold the update back as well,
// but the status just goes on saying that there is one.
test.each<[string, Partial<UpdateWorld>, string]>([
  ['a live stream', { reported: ['tiktok'] }, 'Update waits while TikTok reports you live.'],
  ['a service that doesn’t say what is live', { reported: undefined }, 'Update available'],
  ['chat reading', { readers: ['kick'] }, 'Update available'],
  ['a recording', { broadcasts: true }, 'Update available'],
  ['a timer', { subathon: true }, 'Update available'],
  ['a stream session', { session: 'A session is open.' }, 'Update available'],
])('%s holds back the download and the start that would install', async (_, running, says) => {
  Object.assign(world, running)
  const first = await start()
  first.updates.opened()
  await reads(first, says)
  // Another launch in the same world: the reason has to stop the way at the start too, not just
  // the download in the background.
  expect(await (await start()).updates.installAtLaunch()).toBe(false)
  expect(asked).toEqual([])
})

test('a download that nobody has asked for makes room for a stream, and goes on afterwards', async () => {
  // The cut makes sure that the download can't be complete before chat reading begins.
  cuts = [50_000]
  const run = await start()
  run.updates.opened()
  await vi.waitFor(() => expect(asked).not.toEqual([]), 10_000)
  world.readers = ['kick']
  // The download itself begins under these words.
  await vi.waitFor(() => expect(run.core.status.status().updateInProgress).toBe(false), 10_000)
  // The creator hasn't asked for this download, so the reason for stopping it isn't shown as a
  // failure.
  expect(run.core.status.status()).toMatchObject({ updateStatus: 'Update available', updateFailureDetail: '' })
  world.readers = []
  // Jumps over the waiting time. The download then has to go on without a request from the
  // creator.
  await vi.advanceTimersByTimeAsync(15 * 60_000)
  await reads(run, 'Ready for next launch')
})

test('a creator who asks for the update is warned of a live report, and stopped by what runs on this computer', async () => {
  Object.assign(world, { reported: ['twitch'], observations: [], readers: ['kick'] })
  const run = await start()
  const install = () => run.core.ask(updatesBridge.installUpdate)
  await expect(install()).rejects.toThrow('Chat reading is still active: kick.')
  // What runs on this computer is checked before the download, so neither a request nor a dialog
  // comes first.
  expect([run.dialogs, asked]).toEqual([[], []])

  // Answers are positions among the buttons: 1 is "Later", and 0 is "Update and Restart".
  Object.assign(world, { readers: [], answer: 1 })
  await install()
  expect(run.dialogs).toMatchObject([{ detail: expect.stringContaining('Only choose Update and Restart if') }])
  expect(run.helpers).toEqual([])

  world.answer = 0
  // Chat reading begins while the question is open, after the first check has passed. The second
  // check, right before the install, has to catch it.
  world.onDialog = () => {
    world.readers = ['kick']
  }
  await expect(install()).rejects.toThrow('Chat reading is still active: kick.')
  expect(run.core.status.status()).toMatchObject({
    updateInProgress: false,
    updateFailureDetail: expect.stringContaining('kick'),
  })
  expect(run.helpers).toEqual([])
  // A subathon that rests until the next stream is no reason to go on telling of chats.
  Object.assign(world, { readers: [], subathon: true, onDialog() {} })
  run.core.status.say('Chat reading has ended.')
  await vi.waitFor(() => expect(run.core.status.status().updateFailureDetail).toBe(''))
  world.subathon = false
  await install()
  // One request for all the tries: the installer was fetched before "Later" was pressed and has
  // been reused since.
  expect([run.helpers.length, run.quits.length, asked.length]).toEqual([1, 1, 1])
})

test('a creator who updates right after their stream isn’t told that it is live', async () => {
  const run = await start()
  // Taken from the service's clock, so the report counts as made just now.
  const checkedAt = new Date(run.core.serviceClock.now()).toISOString()
  run.updates.recordUpdateLiveEvidence([{ platform: 'twitch', status: 'live', checkedAt }])
  world.answer = 1
  await run.core.ask(updatesBridge.installUpdate)
  // The usual text of the dialog doesn't contain "live", so its absence shows that no warning was
  // given.
  expect(run.dialogs).toMatchObject([{ detail: expect.not.stringContaining('live') }])
})

test('a stream that begins while the helper starts keeps the app open', async () => {
  const run = await start()
  // Runs during the start of the helper, which leaves the check after it as the last one that can
  // keep the app open.
  world.onHelper = () => {
    world.readers = ['twitch']
  }
  await expect(run.core.ask(updatesBridge.installUpdate)).rejects.toThrow('Chat reading is still active')
  expect(run.quits).toEqual([])
  expect(files.texts.has(join(folder, 'update-attempt.json'))).toBe(false)
  // The batch file has to be gone, since removing it is what ends a helper that already runs.
  expect((await readdir(join(folder, 'temp'))).filter((name) => name.endsWith('.cmd'))).toEqual([])
  // The staged installer is forgotten only after that last check, so it is still ready here.
  expect(statusOf(run)).toBe('Ready for next launch')
})

test('an update whose restart was called off can be asked for again', async () => {
  const run = await start()
  const install = () => run.core.ask(updatesBridge.installUpdate)
  await install()
  // After the handover the update stays under way on purpose, and a second request is refused
  // until the restart is called off.
  await expect(install()).rejects.toThrow('still downloading or being verified')
  run.updates.stays()
  // Not "Ready for next launch", because the handover has already forgotten the staged release.
  // The installer is still on the disk, so the second try needs no download.
  await reads(run, 'Update available')
  await install()
  expect([run.helpers.length, asked.length]).toEqual([2, 1])
})

test('the menu tells every outcome, and of long notes only the beginning', async () => {
  world.answer = 1
  const run = await start()
  // A newer release, the installed version, and an answer that names no version at all.
  for (const latest of [{ ...release('1.1.0'), releaseNotes: 'A new thing.\n'.repeat(200) }, release('1.0.0'), {}]) {
    world.latest = latest
    await run.updates.checkForUpdates()
  }
  expect(run.dialogs.map(({ message }) => message)).toEqual([
    'Version 1.1.0 is available.',
    'QIV Tavrin is up to date.',
    'QIV Tavrin could not install the update.',
  ])
  // The notes have 200 lines, of which the dialog shows so few that its whole text comes to 15.
  expect(run.dialogs[0]!.detail!.split('\n')).toHaveLength(15)
  expect(run.helpers).toEqual([])
})

test('where nothing can install itself, a published release is offered for download', async () => {
  const run = await start()
  // The road is worked out anew at each look, so changing the system after the start is enough.
  run.core.host.system = 'linux'
  const look = async () => {
    await run.updates.checkForUpdates()
    return [run.core.status.status().updateRoad, run.dialogs.at(-1)?.buttons, run.core.opened]
  }
  // The release has nothing for Linux yet, so there is no page to offer either.
  expect(await look()).toEqual(['none', ['OK'], []])
  const latest = release('1.1.0')
  // The same artifact under another system's name turns the road from "none" into "download".
  world.latest = { ...latest, artifacts: { linux: latest.artifacts!.win32 } }
  const page = expect.stringContaining('/download')
  expect(await look()).toEqual(['download', ['Open Download Page', 'Later'], [page]])
  expect(run.helpers).toEqual([])
})

test('two requests are one update', async () => {
  const run = await start()
  const [first, second] = await Promise.allSettled([
    run.core.ask(updatesBridge.installUpdate),
    run.updates.returnToStable().then(() => run.core.ask(updatesBridge.installUpdate)),
  ])
  // Sorted, because it doesn't matter which of the two comes first, as long as the other is
  // refused.
  expect([first.status, second.status].sort()).toEqual(['fulfilled', 'rejected'])
  expect([run.helpers.length, asked.length]).toEqual([1, 1])
})

test('a helper that the system keeps from starting leaves the app open and is not tried again', async () => {
  world.helperStarts = false
  const first = await start()
  expect(await first.updates.installAtLaunch()).toBe(false)
  expect(statusOf(first)).toContain('Opening your installed version')
  first.updates.opened()
  await reads(first, 'Windows blocked the automatic installer.')
  // The attempt was called off and its note removed, so the status tells of the failure and no
  // dialog does.
  expect(first.dialogs).toEqual([])
  // The failure is stored for this version, which keeps later launches from trying it unasked.
  expect(await (await start()).updates.installAtLaunch()).toBe(false)
  expect(asked).toHaveLength(1)
})

test('who has returned to the stable release stays there until they update by themselves', async () => {
  const beta = { ...release('1.2.0'), channel: 'beta', stableVersion: '1.1.0' }
  world.own = beta
  const first = await start('1.2.0')
  await first.core.ask(updatesBridge.returnToStable)
  expect(first.helpers).toMatchObject([{ QIV_VERSION: '1.1.0' }])

  // The beta 1.2.0 is newer than the installed 1.1.0, but also newer than the known stable 1.1.0,
  // and the hold keeps such a release from coming by itself.
  const second = await start('1.1.0')
  expect(await second.updates.installAtLaunch()).toBe(false)
  second.updates.opened()
  await vi.waitFor(() => expect(second.dialogs).toHaveLength(1))
  await reads(second, 'Update available')
  const third = await start('1.1.0')
  expect(await third.updates.installAtLaunch()).toBe(false)
  // A request by the creator removes the hold before the installer is launched.
  await third.core.ask(updatesBridge.installUpdate)
  expect(third.helpers).toMatchObject([{ QIV_VERSION: '1.2.0' }])
})

test('a way back to the stable release that failed keeps no later beta away', async () => {
  const beta = (version: string) => ({ ...release(version), channel: 'beta', stableVersion: '1.1.0' })
  world.own = beta('1.2.0')
  world.helperStarts = false
  const first = await start('1.2.0')
  await expect(first.core.ask(updatesBridge.returnToStable)).rejects.toThrow('Windows did not start the update helper')
  // A hold left behind by the failed return would keep 1.3.0 from being staged unasked, so
  // reaching "Ready for next launch" shows that it was lifted.
  world.own = beta('1.3.0')
  first.updates.opened()
  await reads(first, 'Ready for next launch')

  // The app has closed for it, and the installer did nothing.
  world.helperStarts = true
  await (await start('1.2.0')).core.ask(updatesBridge.returnToStable)
  // This time the handover worked and the hold was written, but the app still runs 1.2.0. A return
  // that never arrived mustn't count as one.
  const next = await start('1.2.0')
  await next.updates.installAtLaunch()
  next.updates.opened()
  await reads(next, 'Ready for next launch')
})

test('who has returned to the stable release gets the next stable one, while the account still tests betas', async () => {
  world.own = { ...release('1.3.0'), channel: 'beta', stableVersion: '1.2.0' }
  world.latest = release('1.2.0')
  // An empty object will do: that the file is there is what counts, not what it says.
  files.texts.set(join(folder, 'stable-hold.json'), '{}')
  const run = await start('1.1.0')
  expect(await run.updates.installAtLaunch()).toBe(true)
  // 1.3.0 is newer than the stable 1.2.0 and is held back, while 1.2.0 itself may come unasked.
  expect(run.helpers).toMatchObject([{ QIV_VERSION: '1.2.0' }])
})

test('a version that the service requires is looked for at once', async () => {
  world.latest = release('1.0.0')
  const run = await start()
  run.updates.opened()
  await reads(run, 'Up to date')
  world.latest = release('1.1.0')
  run.core.status.provide({ upgradeRequired: () => true })
  // A provided value is noticed only once the status is sent out, so this call sets off the new
  // look.
  run.core.status.emit()
  await reads(run, 'Ready for next launch')
})

test('a look that found no answer is made up for as soon as the service is there again', async () => {
  world.latest = {}
  const run = await start()
  let online = false
  // Read through a function, so the later change of the variable shows without providing it again.
  run.core.status.provide({ serverOnline: () => online })
  run.updates.opened()
  await reads(run, 'Could not check for updates')
  world.latest = release('1.0.0')
  online = true
  run.core.status.emit()
  await reads(run, 'Up to date')
})

test('an answer without a version is none', async () => {
  // The account's own answer names no version, so the general release has to be used in its place.
  world.own = {}
  const run = await start()
  expect(await run.core.ask(updatesBridge.installUpdate)).toMatchObject({ latestVersion: '1.1.0' })
  // Now neither answer names a version, and that must be told as a failed look, not as "Up to
  // date".
  world.latest = {}
  const offline = await start()
  offline.updates.opened()
  await reads(offline, 'Could not check for updates')
})
