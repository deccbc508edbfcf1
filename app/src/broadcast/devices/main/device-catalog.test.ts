/*
 * Checks two steps that lead to the list a creator chooses from. The catalog tests feed made-up
 * devices through refresh and resolve, and change the creator, the devices or the timing in
 * between. The later tests call capturableDevices directly with fixed sources, to see which
 * windows and sounds it offers on different systems.
 */
import { expect, test } from 'vitest'
import { broadcastDesktopAudioKey, broadcastFullscreenAudioKey, broadcastFullscreenKey } from '../capture-kinds.ts'
import { BroadcastDeviceCatalog, type DiscoveredBroadcastDevice } from './device-catalog.ts'
import { capturableDevices } from './device-listing.ts'

const camera = { key: 'secret camera', kind: 'camera', label: 'Face' } as const
/**
 * With the line break and the space taken away nothing is left of this label, so the catalog falls
 * back to "Audio input 1".
 */
const microphone = { key: 'secret microphone', kind: 'audio-input', label: ' \n' } as const

/**
 * Both callbacks read `state` when they are called, so a test can change the creator, the devices
 * or the whole discovery after the catalog is made.
 */
function catalogOf(...devices: DiscoveredBroadcastDevice[]) {
  const state = { creatorId: 'ada', devices, discover: async () => state.devices }
  const catalog = new BroadcastDeviceCatalog({
    authority: () => ({ creatorId: state.creatorId, sessionId: 'now', allowed: true }),
    discover: () => state.discover(),
  })
  return { state, catalog }
}

test('the window learns no name of the system, and gets the same ids as long as nothing changes', async () => {
  // The third device has the kind and key of the first. An id is made of creator, kind and key but
  // not of the label, so it counts as a duplicate and the label "Face" stays.
  const { catalog } = catalogOf(camera, microphone, { ...camera, label: 'Once more' })
  const inventory = await catalog.refresh()
  // The list is sorted by kind and then id, which puts the microphone first although it was found
  // second.
  expect(inventory.devices.map(({ kind, label }) => [kind, label])).toEqual([
    ['audio-input', 'Audio input 1'],
    ['camera', 'Face'],
  ])
  expect(JSON.stringify(inventory)).not.toContain('secret')
  expect(await catalog.refresh()).toEqual(inventory)
  const [sound] = inventory.devices
  expect(catalog.resolve(sound!.id, 'audio-input').key).toBe(microphone.key)
  expect(() => catalog.resolve(sound!.id, 'camera')).toThrow('unavailable')
})

test('a camera that was unplugged is not replaced', async () => {
  const { catalog, state } = catalogOf(camera)
  const { devices } = await catalog.refresh()
  // Same kind and label, but another key and so another id. The old id is no longer known, and
  // resolve throws instead of settling for a similar camera.
  state.devices = [{ ...camera, key: 'another' }]
  await catalog.refresh()
  expect(() => catalog.resolve(devices[0]!.id, 'camera')).toThrow('The selected capture device is unavailable.')
})

test('another creator gets other ids, and none before they have asked', async () => {
  const { catalog, state } = catalogOf(camera)
  const { devices } = await catalog.refresh()
  state.creatorId = 'bo'
  // The scope holds session and creator. It is compared before the id is looked up, hence the
  // other message.
  expect(() => catalog.resolve(devices[0]!.id, 'camera')).toThrow('Refresh devices for this account first.')
  expect((await catalog.refresh()).devices[0]!.id).not.toBe(devices[0]!.id)
})

test('of two listings only the later one counts, and none once the creator has changed', async () => {
  const { catalog, state } = catalogOf(camera)
  // Holds the first listing open until the second is done, so that the older result arrives last.
  const slow = Promise.withResolvers<DiscoveredBroadcastDevice[]>()
  state.discover = () => slow.promise
  const first = catalog.refresh()
  state.discover = async () => [microphone]
  const newest = await catalog.refresh()
  slow.resolve([camera])
  await expect(first).rejects.toThrow('Account or device request changed. Refresh devices again.')
  // The late camera listing was thrown away before it could replace what the newer one had stored.
  expect(catalog.resolve(newest.devices[0]!.id, 'audio-input').key).toBe(microphone.key)
  state.discover = async () => {
    // The creator changes while discovery runs. No newer listing has begun here, so it is the
    // second look at the scope that refuses the result.
    state.creatorId = 'bo'
    return [camera]
  }
  await expect(catalog.refresh()).rejects.toThrow('Account or device request changed.')
})

test.each([
  ['a name with a line break', [{ ...camera, key: 'a\nb' }], 'identifiers could not be read'],
  ['257 devices', Array.from({ length: 257 }, (_, key) => ({ ...camera, key: `${key}` })), 'could not be listed'],
])('a listing is refused: %s', async (_, devices, words) => {
  await expect(catalogOf(...devices).catalog.refresh()).rejects.toThrow(words)
})

const source = (id: string, name: string) => ({ id, name }) as Electron.DesktopCapturerSource
const found = {
  sources: [source('screen:1:0', 'Screen'), source('window:42:0', 'Game'), source('window:7:0', 'Own window')],
  media: [camera],
}
/**
 * Window 42 is known and window 7 is not, so on Windows "Own window" is left out of the list.
 */
const windows = [{ window: '42', pid: 4, created: '900' }]

test('Windows lists windows with the run of their program, and its sound', () => {
  // The third part of the release decides about sound of single programs: 26100 reaches the limit
  // of 20348, while 19045 further down does not.
  const system = { system: 'win32', release: '10.0.26100' } as const
  const devices = capturableDevices({ ...found, windows, system })
  expect(devices.map(({ key }) => key)).toEqual([
    broadcastFullscreenKey,
    'screen:1:0',
    'window:42:0',
    camera.key,
    broadcastDesktopAudioKey,
    'qiv:process-audio:4:900',
    broadcastFullscreenAudioKey,
  ])
  expect(devices[2]).toMatchObject({ identity: '4:900', audioKey: 'qiv:process-audio:4:900', label: 'Window · Game' })
  const older = capturableDevices({ ...found, windows, system: { ...system, release: '10.0.19045' } })
  expect(older.map(({ key }) => key)).not.toContain('qiv:process-audio:4:900')
})

test('where nobody tells whose windows they are, all can be chosen, without their sound', () => {
  // Without `windows` there is nothing to filter by, so window 7 is listed here too, and no entry
  // gets an identity or an audio key.
  const devices = capturableDevices({ ...found, system: { system: 'linux', release: '6.1.0' } })
  expect(devices.map(({ label }) => label)).toEqual([
    'Display · Screen',
    'Window · Game',
    'Window · Own window',
    'Face',
  ])
})
