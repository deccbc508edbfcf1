/*
 * Mounts a StudioPage in the test's DOM on top of a small in-memory main process, and checks that
 * whatever keeps a creator from starting is named and can be mended from the page itself.
 * openStudio turns a description of a mistake into saved state and returns a handle of queries and
 * gestures. A gesture clicks or fills a control and then moves the fake clock on by a second, so
 * that the page's requests and timers have run before the next expectation. Saves replace the
 * variables that later requests read, so a list that becomes empty has gone through a save and a
 * fresh read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cameraLayer, songLayer } from '../../../stream/overlay-projects/fake-layers.ts'
import type { BroadcastMediaAsset } from '../../../stream/overlay-projects/media-layer.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { BroadcastRouteSummary, BroadcastRouteUpdate } from '../../destinations/routes.ts'
import type { BroadcastDeviceInventory } from '../../devices/device-inventory.ts'
import { inventoryOf, projectsWith, withCamera } from '../../devices/fake-projects.ts'
import { unavailableSourceError } from '../../devices/missing-source.ts'
import { emptyBroadcastMixer } from '../../devices/mixer.ts'
import { defaultBroadcastVideoSettings } from '../../encoding/video-settings.ts'
import { applyBroadcastSceneEdit, type BroadcastSceneEdit } from '../../output/scene-edit.ts'
import { neverLive } from '../../shared/live-state.ts'
import { desktopSoundUnavailableMessage } from '../../shared/sound.ts'
import { openFakeStudio } from './fake-studio.ts'
import { readyStatus } from './ready-status.ts'
import { StudioPage, type StudioPageOptions } from './studio-page.ts'

// The clock has to be faked before a page exists, because settling and polling are driven by
// advancing it. The void makes the hook return nothing instead of the vi object.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * Holds one device for every id that the default studio and the sound cases use, so nothing is
 * missing by accident. A case that needs a missing device names 'gone', which is not in here.
 */
const devices = inventoryOf(
  { id: 'mic', kind: 'audio-input', label: 'Microphone' },
  { id: 'desktop', kind: 'audio-input', label: 'Desktop', role: 'desktop-sound' },
  { id: 'app', kind: 'audio-input', label: 'Game', role: 'app-audio' },
  { id: 'fullscreen', kind: 'audio-input', label: 'Fullscreen', role: 'fullscreen-audio' },
  { id: 'cam', kind: 'camera', label: 'Camera' },
  { id: 'game', kind: 'display', label: 'Fullscreen', role: 'fullscreen' },
)
/**
 * Both outputs of the fake are spread from this one route, so they differ only in their id and in
 * what a case changes.
 */
const [route] = readyStatus().routes!

interface Mistake {
  /**
   * Ids of the sounds that are ticked in the mixer, just the microphone unless a case says
   * otherwise.
   */
  sounds?: string[]
  layout?: Parameters<typeof projectsWith>[0]
  /** Of the break's scene. */
  pause?: object
  /** Of the second output. */
  route?: Partial<BroadcastRouteSummary>
  /**
   * Saved landscape bitrate, 6000 unless given. The platform-bitrate case starts at 9000 and goes
   * back to 6000.
   */
  kbps?: number
  /**
   * The creator's media library. It is empty by default, so a scene with a song layer then points
   * at an asset that isn't there.
   */
  media?: BroadcastMediaAsset[]
  /** What their computer has. */
  computer?: BroadcastDeviceInventory
  /** What they tick on the page. */
  ticked?: string
  /** Why no preview opens. */
  refusal?: string
  /** The app was started anew since the encoder was verified. */
  restarted?: boolean
  /** Viewers see it already. */
  live?: boolean
}

/** The studio of a creator who has made this mistake, and a main process that saves what it is asked to. */
async function openStudio(mistake: Mistake) {
  // Every part has a default that counts as ready, so a case names only what is wrong and an empty
  // object opens a studio without a mistake.
  const {
    sounds = ['mic'],
    layout,
    pause = {},
    route: changes,
    kbps = 6000,
    media = [],
    refusal,
    restarted = false,
    live,
    computer = devices,
  } = mistake
  const { bridge } = openFakeStudio()
  const projects = projectsWith(layout)
  // The break's scene gets its own fields laid over the projects, on the landscape canvas only. An
  // empty pause adds no field of its own.
  const config = { ...projects, ...withLayoutFields(projects, 'brb', 'landscape', pause) }
  // This and the variables below are what the main process has saved. The requests read them when
  // they are called and replace them instead of changing them in place, so objects that the page
  // got earlier stay as they were.
  let workspace = { creatorId: 'nina', origin: 'http://127.0.0.1:17841', config }
  let mixer = { ...emptyBroadcastMixer(), selectedIds: sounds }
  // Turning off reaches both outputs, while any other change reaches only the second. With {
  // enabled: false } neither is on; with { canvas: 'portrait' } both are on and the first keeps
  // its canvas.
  let routes = [
    { ...route!, enabled: changes?.enabled ?? true },
    { ...route!, id: 'second', ...changes },
  ]
  // An encoder is already chosen and saved here. Whether it was verified since the app started is
  // kept apart, in runtimeReady.
  let video = { ...defaultBroadcastVideoSettings(), encoder: 'h264_amf' as const, revision: 3, landscapeKbps: kbps }
  let runtimeReady = !restarted
  let previews = false
  const main = {
    ...bridge,
    // The approval and the start of a preview ask for this. From then on the status reports a
    // ready runtime, which ends the restarted case.
    async ensureBroadcastRuntime() {
      runtimeReady = true
      return { ready: true }
    },
    async startBroadcastPreview() {
      // Thrown before the flag is set, so a refused preview is never reported as active. Only the
      // message travels, so the page has to read from its text what was missing.
      if (refusal) throw new Error(refusal)
      previews = true
    },
    async stopBroadcastPreview() {
      previews = false
    },
    // Built anew on each call from the current variables, so the next poll sees a save or an
    // unplugged preview. The shared idle state is cloned, which keeps a test from altering it for
    // the others.
    broadcastOutputStatus: async () =>
      readyStatus({
        routes,
        videoSettings: video,
        runtimeReady,
        preview: { active: previews, ready: previews },
        live: { ...structuredClone(neverLive), phase: live ? 'live' : 'idle' },
      }),
    broadcastWorkspace: async () => workspace,
    // Applies the edit with the same function that the output code exports, so a saved layer ends
    // up in the workspace by the same rules and not by a copy of them.
    async saveBroadcastScene(edit: BroadcastSceneEdit) {
      workspace = { ...workspace, config: applyBroadcastSceneEdit(workspace.config, edit) }
      return workspace
    },
    completedBroadcastRecordings: async () => 0,
    listBroadcastDevices: async () => computer,
    broadcastMedia: async () => ({ creatorId: 'nina', assets: media }),
    broadcastMixer: async () => ({ creatorId: 'nina', state: mixer }),
    applyBroadcastMixer: async () => {},
    // The revision counts up from the one that was sent, so the page gets back a newer state than
    // it saved: 4 comes back as 5.
    async saveBroadcastMixer(saved: { creatorId: string; state: typeof mixer }) {
      mixer = { ...saved.state, revision: saved.state.revision + 1 }
      return { creatorId: 'nina', state: mixer, applied: false }
    },
    // The stream key is taken out of the change, so it is neither kept with the routes nor handed
    // back in a later status.
    async updateBroadcastRoute({ id, key: _, ...change }: BroadcastRouteUpdate) {
      routes = routes.map((saved) => (saved.id === id ? { ...saved, ...change } : saved))
      return routes
    },
    // Only the settings that were sent are replaced. A bitrate of 6000 overwrites 9000, and the
    // next status carries it.
    async configureBroadcastOutput({ settings }: { settings: typeof video }) {
      video = { ...video, ...settings }
      return { ready: true, encoder: 'h264_amf' }
    },
  }
  // The cast skips the type check, so a request that the page needs and this object lacks shows up
  // only when it is called.
  const page = new StudioPage({
    bridge: main as unknown as StudioPageOptions['bridge'],
    overlayOrigin: workspace.origin,
    sceneSaved: () => {},
    // The project editor, in which the creator moves the camera into the picture, and comes back.
    edit(project, canvas) {
      // The workspace is replaced before the page comes back, so whatever it reads on its return
      // is the mended layout. Naming page here works because the editor is opened by a later
      // press, after the constant has been set.
      const config = { ...workspace.config, ...withLayoutFields(workspace.config, project, canvas, withCamera) }
      workspace = { ...workspace, config }
      page.hide()
      page.show('nina')
    },
    openStreamDetails() {},
    openSearch() {},
    openReport() {},
    copyReport: async () => {},
    dockShown() {},
  })
  // The page must hang in the document, because fill looks up controls by id there. Replacing the
  // children also removes the page of an earlier studio, whose ids would otherwise be found first.
  document.body.replaceChildren(page.root)
  page.show('nina')
  // Advancing asynchronously lets promises settle between timers, so chains of requests that
  // follow one another get to their end.
  const settle = () => vi.advanceTimersByTimeAsync(1000)
  await settle()
  // Finds the first visible control whose text begins with the words; anything hidden or inside a
  // closed dialog is passed over. 'Output settings' therefore doesn't match 'Open Output
  // settings', but 'Mute' also matches 'Muted'. When nothing fits, the error lists what was there.
  function find<Name extends 'button' | 'label'>(kind: Name, words: string) {
    const those = [...page.root.querySelectorAll(kind)].filter((one) => !one.closest('[hidden], dialog:not([open])'))
    const found = those.find(({ textContent }) => textContent?.startsWith(words))
    if (!found) throw new Error(`There is no ${kind} “${words}” among ${those.map((one) => one.textContent).join()}.`)
    return found
  }
  return {
    says: (words: string) => page.root.textContent.includes(words),
    // Ends the capture behind the page's back. The page learns of it only from the next status.
    unplug() {
      previews = false
    },
    leave: () => page.hide(),
    comeBack: () => page.show('nina'),
    // Asks the main process and not the page, so it tells whether something is still being
    // captured whatever the page says.
    isCapturing: () => previews,
    text: () => page.root.querySelector('dialog[open]')?.textContent,
    // Undefined where the note is hidden or absent, so a test can tell silence from a sentence.
    keptSources: () => page.root.querySelector('.broadcastKept:not([hidden])')?.textContent,
    scene: () => page.root.querySelector('.broadcastScenes [aria-pressed="true"]')?.textContent,
    second: () => page.root.querySelector<HTMLSelectElement>('.broadcastSceneList select')?.value,
    canvas: () => page.root.querySelector('.broadcastHead input:checked')?.closest('label')?.textContent,
    tabs: () => [...page.root.querySelectorAll('[role="tab"]')].map((tab) => tab.textContent),
    reason: () => page.root.querySelector('#broadcastStartReason')!.textContent,
    // Reads the reasons in the order of the document, hidden ones included. An empty array
    // therefore means that no reason is left anywhere in the page.
    listed: () => [...page.root.querySelectorAll<HTMLElement>('[data-reason]')].map(({ dataset }) => dataset.reason),
    async press(label: string) {
      find('button', label).click()
      await settle()
    },
    // A click flips the input, so the same words work both ways: 'Turned on' switches an enabled
    // output off and a disabled one on.
    async turn(label: string) {
      find('label', label).querySelector('input')!.click()
      await settle()
    },
    // The control may sit inside its label or be tied to it by id, so both are tried.
    async fill(label: string, value: string) {
      const name = find('label', label)
      const control = (name.querySelector('input') ?? document.getElementById(name.htmlFor)) as HTMLInputElement
      // Setting a value from a script fires no event, so both input and change are sent by hand.
      // Without them the page would keep its old value.
      control.value = value
      for (const event of ['input', 'change']) control.dispatchEvent(new Event(event, { bubbles: true }))
      await settle()
    },
  }
}

type Studio = Awaited<ReturnType<typeof openStudio>>

/**
 * The id has to be that of the song layer, or the layer would count as unavailable and not as
 * wrongly set.
 */
const song: BroadcastMediaAsset = { id: songLayer.assetId, library: 'alert', name: 'Song', kind: 'audio' }
/**
 * The two canvases of the media-settings case differ only in this flag, which is what makes them
 * disagree.
 */
const withSong = (muted: boolean) => ({ mediaLayers: [{ ...songLayer, muted }] })
/**
 * One capture layer on the landscape canvas. With 'gone' its device is missing, with 'cam' it is
 * there, and with 'game' as a display it is the fullscreen capture.
 */
const captureLayers = (deviceId: string, kind: 'camera' | 'display' = 'camera') => ({
  landscape: { captureLayers: [{ ...cameraLayer, deviceId, kind }] },
})

// Each row holds the reason that must be listed, the mistake that causes it, and the presses that
// mend it in order. A press that finds no button throws, so a row also proves that each step leads
// to the next. For the bitrate the row goes from 9000 through the settings dialog to 6000 and
// saves.
test.each<[reason: string, mistake: Mistake, ...mended: ((studio: Studio) => Promise<void>)[]]>([
  [
    'source-unavailable',
    { layout: captureLayers('gone') },
    (studio) => studio.press('Review unavailable source'),
    (studio) => studio.fill('Source', 'cam'),
    (studio) => studio.press('Save layer'),
  ],
  [
    'source-placement',
    { layout: { landscape: { ...withCamera, widgets: [{ ...withCamera.widgets[0]!, xPercent: 95 }] } } },
    (studio) => studio.press('Edit scene layout'),
  ],
  ['sound-duplicate', { sounds: ['desktop', 'app'] }, (studio) => studio.press('Keep app audio')],
  ['sound-fullscreen', { sounds: ['fullscreen'] }, (studio) => studio.press('Remove fullscreen app audio')],
  [
    'sound-fullscreen',
    { sounds: ['desktop'], layout: captureLayers('game', 'display') },
    (studio) => studio.press('Use fullscreen app audio'),
  ],
  [
    'sound-display',
    { sounds: ['desktop'], ticked: 'Capture the camera', refusal: desktopSoundUnavailableMessage },
    (studio) => studio.press('Use microphone instead'),
  ],
  [
    'media-settings',
    { media: [song], ticked: 'Both', layout: { landscape: withSong(true), portrait: withSong(false) } },
    (studio) => studio.press('Review scene media'),
    (studio) => studio.press('Audio · Song'),
    (studio) => studio.press('Save media'),
  ],
  [
    'media-unavailable',
    { layout: { landscape: { mediaLayers: [songLayer] } } },
    (studio) => studio.press('Review scene media'),
    (studio) => studio.press('Audio · Song'),
    (studio) => studio.press('Remove'),
  ],
  [
    'route-orientation',
    { route: { canvas: 'portrait' }, ticked: 'Landscape' },
    (studio) => studio.press('Use Dual canvas'),
  ],
  [
    'route-duplicate',
    { route: { sameStreamAs: 'primary' } },
    (studio) => studio.press('Open Output settings'),
    (studio) => studio.turn('Turned on'),
  ],
  [
    'platform-bitrate',
    { route: { platform: 'kick' }, kbps: 9000 },
    (studio) => studio.press('Open Output settings'),
    (studio) => studio.fill('Landscape video bitrate', '6000'),
    (studio) => studio.press('Verify and save video settings'),
  ],
  [
    'platform-resolution',
    { route: { platform: 'kick', canvas: 'portrait' } },
    (studio) => studio.press('Open Output settings'),
    (studio) => studio.fill('Canvas', 'landscape'),
    (studio) => studio.press('Save stream destination'),
  ],
  [
    'platform-server',
    { route: { platform: 'kick', server: 'rtmps://a.example' } },
    (studio) => studio.press('Open Output settings'),
    (studio) => studio.fill('Server', 'rtmps://a.example/app'),
    (studio) => studio.fill('Stream key', 'secret'),
    (studio) => studio.press('Save stream destination'),
  ],
])('what the list names is mended by its button: %s', async (reason, mistake, ...mended) => {
  const studio = await openStudio(mistake)
  // The canvas or the approval has to be ticked first, since the reasons depend on it: two outputs
  // of different canvases are a mistake only once a single canvas is chosen.
  if (mistake.ticked) await studio.turn(mistake.ticked)
  // The approval has listed them already.
  if (!mistake.refusal) await studio.press('Find devices')
  // Other reasons may stand beside this one before it is mended, so the list only has to contain
  // it.
  expect(studio.listed()).toContain(reason)
  for (const step of mended) await step(studio)
  // Afterwards nothing at all may be left, so mending one thing must not bring up another.
  expect(studio.listed()).toEqual([])
})

test('an output that is turned off is turned on where the settings lead to it', async () => {
  // Both outputs begin turned off, so the settings have something that is needed. Turning on the
  // first that is found is enough for the hint to go.
  const studio = await openStudio({ route: { enabled: false } })
  await studio.press('Output settings')
  expect(studio.text()).toContain('Needed to go live')
  await studio.turn('Turned on')
  expect(studio.text()).not.toContain('Needed to go live')
})

test('an encoder that was verified on another evening is said to be untried, and the approval tries it', async () => {
  const studio = await openStudio({ restarted: true })
  expect(studio.reason()).toContain('Recording: Verify the bundled encoder in Output settings.')
  await studio.press('Output settings')
  expect(studio.text()).toContain('Encoder saved. Verify it before recording.')
  await studio.press('Done')
  // Approving starts a preview, which first asks for the encoder's runtime. The fake then reports
  // it as ready, and the reason under the button becomes empty.
  await studio.turn('Capture the camera')
  expect(studio.reason()).toBe('')
})

test('without a microphone, the press that would use one opens the list of sounds', async () => {
  // The desktop sound is the only device here, so there is no microphone the button could switch
  // to.
  const computer = inventoryOf({ id: 'desktop', kind: 'audio-input', label: 'Desktop', role: 'desktop-sound' })
  const mistake = { sounds: ['desktop'], ticked: 'Capture the camera', refusal: desktopSoundUnavailableMessage }
  const studio = await openStudio({ ...mistake, computer })
  await studio.turn(mistake.ticked)
  await studio.press('Use microphone instead')
  expect(studio.text()).toContain('Audio sources')
})

test('a source whose canvas is no longer chosen isn’t looked for on another', async () => {
  // The missing camera is placed on the portrait canvas, which this studio's outputs don't use.
  // The page must say that the choice has changed instead of opening the layer with the same index
  // elsewhere.
  const missing = unavailableSourceError({ kind: 'camera', sceneIndex: 0, canvas: 'portrait', index: 0 })
  const studio = await openStudio({ refusal: missing.message })
  await studio.turn('Capture the camera')
  await studio.press('Review unavailable source')
  expect(studio.says('Scene selection changed. Prepare again to review the current source.')).toBe(true)
})

test('whoever replaces a source that a start has missed reads that all are there now', async () => {
  const missing = unavailableSourceError({ kind: 'camera', sceneIndex: 0, canvas: 'landscape', index: 0 })
  // The layer's camera is in the inventory all along, so saving it unchanged will do. The refusal
  // stays in force, so the good news can't come from a preview that opened after all.
  const studio = await openStudio({ refusal: missing.message, layout: captureLayers('cam') })
  await studio.turn('Capture the camera')
  await studio.press('Review unavailable source')
  await studio.press('Save layer')
  expect(studio.says('Selected sources are available.')).toBe(true)
  expect(studio.listed()).toEqual([])
})

test('a preview that ends by itself says so, and one that is left ends unsaid', async () => {
  const studio = await openStudio({})
  const told = () => studio.says('The private preview has ended by itself.')
  await studio.turn('Capture the camera')
  expect(studio.says('Private scene preview and sound check.')).toBe(true)
  // Nothing changes on the page until a second has passed and the status was asked for again.
  studio.unplug()
  await vi.advanceTimersByTimeAsync(1000)
  // The old sentence must go when the new one comes, since a page that says both would contradict
  // itself.
  expect([told(), studio.says('Private scene preview and sound check.')]).toEqual([true, false])
  await studio.press('Private preview')
  expect([told(), studio.isCapturing()]).toEqual([false, true])
  studio.leave()
  // There is no wait after leaving, so the stop has to be sent in the same turn.
  expect(studio.isCapturing()).toBe(false)
  studio.comeBack()
  await vi.advanceTimersByTimeAsync(1000)
  expect(told()).toBe(false)
})

test('whoever changes a source during a stream reads that viewers keep seeing the old one', async () => {
  // The two studios differ only in being live, so the note can't come from anything else.
  expect((await openStudio({})).keptSources()).toBeUndefined()
  expect((await openStudio({ live: true })).keptSources()).toContain('Viewers keep seeing')
})

test('the canvas is that of the outputs which are turned on, until the creator chooses another', async () => {
  const studio = await openStudio({ route: { canvas: 'portrait' } })
  expect(studio.canvas()).toBe('Both')
  await studio.press('Output settings')
  // The first switch belongs to the landscape output. With it off only portrait is left, and the
  // choice follows from 'Both' to 'Portrait'.
  await studio.turn('Turned on')
  expect(studio.canvas()).toBe('Portrait')
  await studio.press('Done')
  await studio.turn('Landscape')
  // A choice by hand wins over the outputs. Landscape is chosen while only portrait is on, which
  // is exactly the one reason listed.
  expect([studio.canvas(), studio.listed()]).toEqual(['Landscape', ['route-orientation']])
})

test('whoever mends the break’s camera before a start is back at the game, with both scenes ready', async () => {
  const studio = await openStudio({ pause: { captureLayers: [{ ...cameraLayer, deviceId: 'gone' }] } })
  await studio.press('Find devices')
  await studio.press('Review unavailable source')
  // The review leads to the break's scene, because that is where the missing camera is.
  expect(studio.scene()).toContain('Be Right Back')
  await studio.fill('Source', 'cam')
  await studio.press('Save layer')
  // Saving must undo that detour: the live scene is being edited again, and the break is still the
  // second scene to be prepared.
  expect([studio.scene(), studio.second(), studio.listed()]).toEqual(['LiveEditing', 'brb', []])
})

test('a microphone that was muted for the break is named also while the chat stands in front of the mixer', async () => {
  const studio = await openStudio({})
  await studio.press('Find devices')
  expect(studio.tabs()).toContain('Sound')
  await studio.press('Mute')
  expect(studio.tabs()).toContain('Sound · 1 muted')
  // The button now reads 'Muted', and pressing it takes the mute back.
  await studio.press('Muted')
  expect(studio.tabs()).toContain('Sound')
})
