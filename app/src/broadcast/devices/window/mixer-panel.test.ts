/*
 * Drives the mixer panel through its buttons, checkboxes and faders, with an object in memory in
 * place of the real loading, listing and saving. `openPanel` hands out that `state`, which a test
 * changes to switch creators or make a load or save fail, and the lists `saved` and `heard`, which
 * collect what the panel sent. Timers are fake, so delayed saves happen only when a test moves the
 * clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BroadcastDeviceInventory } from '../device-inventory.ts'
import { inventoryOf } from '../fake-projects.ts'
import { type BroadcastMixerState, emptyBroadcastMixer } from '../mixer.ts'
import { BroadcastMixerPanel } from './mixer-panel.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/**
 * The order matters, as tests click the checkboxes by position: 2 is Microphone 1, 3 is Microphone
 * 2 and 4 is Microphone 3. "desk" and "game" together make the conflict of a sound heard twice.
 */
const sounds = inventoryOf(
  { id: 'desk', kind: 'audio-input', label: 'Desktop', role: 'desktop-sound' },
  { id: 'game', kind: 'audio-input', label: 'Game', role: 'app-audio' },
  ...['1', '2', '3'].map((id) => ({ id, kind: 'audio-input' as const, label: `Microphone ${id}` })),
)

async function openPanel(selectedIds: string[] = []) {
  const saved: BroadcastMixerState[] = []
  const heard: BroadcastMixerState[] = []
  // The callbacks read it anew at each call, so a change made in the middle of a test counts from
  // the next load, listing or save.
  const state = {
    creator: 'ada',
    fails: false,
    damaged: false,
    saved: { ...emptyBroadcastMixer(), selectedIds },
    listed: undefined as BroadcastDeviceInventory | undefined,
  }
  const panel = new BroadcastMixerPanel({
    creator: () => state.creator,
    inventory: () => state.listed,
    async discover() {
      state.listed = sounds
    },
    async load() {
      if (state.damaged) throw new Error('Audio Mixer settings could not be read.')
      return { creatorId: state.creator, state: state.saved }
    },
    async renew() {
      state.damaged = false
    },
    async apply(mixer) {
      heard.push(mixer.state)
    },
    async save(mixer) {
      if (state.fails) throw new Error('Audio Mixer changed in another window.')
      saved.push(mixer.state)
      // `creatorId` comes back unchanged, as the desk takes an answer for another creator as a
      // failed save.
      return { ...mixer, state: { ...mixer.state, revision: mixer.state.revision + 1 }, applied: true }
    },
    displayRoles: () => [],
    media: () => [{ id: 'media:alert:1', name: 'Song' }],
    onChange() {},
  })
  document.body.replaceChildren(panel.root, panel.dialog)
  panel.sync()
  // Lets the load that `sync()` began settle; before that the mix can't be edited.
  await vi.advanceTimersByTimeAsync(0)
  const press = async (label: string) => {
    const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)
    button!.click()
    // Longer than the 400 ms that an edit waits before it is saved, so the save is done when
    // `press` returns.
    await vi.advanceTimersByTimeAsync(500)
  }
  const status = () => panel.root.querySelector('.statusLine')!.textContent
  const strips = () => [...panel.root.querySelectorAll('.stripName')].map(({ textContent }) => textContent)
  return { panel, state, saved, heard, press, status, strips }
}

test('everything that is heard has its row, the whole mix last', async () => {
  const { panel, strips } = await openPanel(['1', 'gone'])
  expect(strips()[0]).toBe('Saved audio source · refresh devices')
  await panel.reviewSources(1)
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Reconnect Sound input 2')
  // "game" isn't selected, yet it gets a row because it is in the levels. Rows come in the order
  // selected, media, other running sounds, graphics, master.
  panel.levels([{ id: 'game', rmsDb: -9, peakDb: 0.1, clipping: true }])
  const rows = ['Microphone 1', 'Unavailable saved audio source', 'Song', 'Game', 'Graphics & alerts', 'Master']
  expect(strips()).toEqual(rows)
  expect(panel.root.querySelector('.clipping .stripPeak')!.textContent).toBe('Clipping')
})

test('a fifth sound is refused, and sounds that would be heard twice are mended by one press', async () => {
  const { panel, press, saved, status } = await openPanel(['desk', 'game', '1', '2'])
  await panel.reviewSources()
  const fifth = panel.dialog.querySelectorAll<HTMLInputElement>('.soundSources input')[4]!
  fifth.click()
  const refused = 'Choose no more than four audio inputs.'
  expect([fifth.checked, status()]).toEqual([false, refused])
  expect(panel.dialog.querySelector('[role=status]')!.textContent).toBe(refused)
  await press('Keep app audio')
  expect(panel.selectedIds).toEqual(['game', '1', '2'])
  expect(saved.at(-1)?.selectedIds).toEqual(['game', '1', '2'])
  expect(status()).toBe('Saved · applied to the shared live mix.')
  expect(panel.root.querySelector('.soundConflict')!.hasAttribute('hidden')).toBe(true)
})

test('a fader is heard while it moves, and a mute at once, long before they are saved', async () => {
  const { panel, heard, saved } = await openPanel(['1'])
  const fader = panel.root.querySelector<HTMLInputElement>('.mixerStrip input')!
  // The moves come at 0, 30, 60 and 90 ms and the mute at 120, while the mix is applied at most
  // every 50 ms. So -1 is heard at 0, -2 at 50, -4 at 100 and the mute at 150; -3 is overtaken
  // before its turn. Each edit also starts the 400 ms wait anew, so nothing is saved yet.
  for (const db of ['-1', '-2', '-3', '-4']) {
    fader.value = db
    fader.dispatchEvent(new Event('input'))
    await vi.advanceTimersByTimeAsync(30)
  }
  panel.root.querySelector<HTMLButtonElement>('.mixerStrip button')!.click()
  await vi.advanceTimersByTimeAsync(50)
  const levels = heard.map(({ channels }) => channels.map(({ db, muted }) => (muted ? 'muted' : db)))
  expect(levels).toEqual([[-1], [-2], [-4], ['muted']])
  expect(saved).toEqual([])
})

test('a mix that has known many sounds forgets none that can be heard now', async () => {
  const { panel, state, saved, press } = await openPanel(['1'])
  // With the three channels before them these make 64, so a channel for "1" needs room. "old0" is
  // the first that has no row now, and it goes although "mix", "graphics" and the media channel
  // stand before it.
  const old = Array.from({ length: 61 }, (_, place) => `old${place}`)
  const channels = ['mix', 'graphics', 'media:alert:1', ...old].map((id) => ({ id, name: id, db: -20, muted: false }))
  state.saved = { ...state.saved, channels }
  // The changed mix is loaded only because the creator differs; `sync()` for the same one loads
  // nothing.
  state.creator = 'bo'
  panel.sync()
  await vi.advanceTimersByTimeAsync(0)
  await press('Mute')
  const kept = saved.at(-1)!.channels.map(({ id }) => id)
  expect(kept).toEqual(['mix', 'graphics', 'media:alert:1', ...old.slice(1), '1'])
})

test('a sound that is added while something runs isn’t said to be in its mix', async () => {
  const { panel, press, status } = await openPanel(['1'])
  panel.levels([{ id: '1', rmsDb: -9, peakDb: -3, clipping: false }])
  await press('Mute')
  expect(status()).toBe('Saved · applied to the shared live mix.')
  await panel.reviewSources()
  panel.dialog.querySelectorAll<HTMLInputElement>('.soundSources input')[3]!.click()
  await vi.advanceTimersByTimeAsync(500)
  expect(panel.selectedIds).toEqual(['1', '2'])
  expect(status()).toContain('heard from your next preview')
  // An empty list means that the output is over, so a notice about what runs now gives way to the
  // plain one.
  panel.levels([])
  expect(status()).toBe('Saved · ready for your next prepared output.')
})

test('a microphone that is taken out while something runs is said to stay there, until it is muted', async () => {
  const { panel, status } = await openPanel(['1'])
  const level = { rmsDb: -9, peakDb: -3, clipping: false }
  // Only "1" counts as an input here; the media, graphics and master channels are left out when
  // silence is judged.
  panel.levels(['1', 'media:alert:1', 'graphics', 'mix'].map((id) => ({ id, ...level })))
  await panel.reviewSources()
  panel.dialog.querySelectorAll<HTMLInputElement>('.soundSources input')[2]!.click()
  await vi.advanceTimersByTimeAsync(500)
  expect([panel.selectedIds, panel.silent, status()]).toEqual([
    [],
    false,
    'Saved. What runs now still sends the sound of Microphone 1. Press Mute beside it to silence it at once.',
  ])
  // Found by name, because the strip has moved: no longer selected, it now comes after the media.
  const strip = [...panel.root.querySelectorAll('.mixerStrip')].find((one) => one.textContent.includes('Microphone 1'))!
  strip.querySelector('button')!.click()
  await vi.advanceTimersByTimeAsync(500)
  expect([panel.silent, status()]).toEqual([true, 'Saved · applied to the shared live mix.'])
})

test('nobody is heard once each chosen sound is muted, or the whole mix', async () => {
  const { panel, press } = await openPanel(['1', '2'])
  const heard = []
  // A muted strip's button reads "Muted", so the second "Mute" reaches the second microphone, and
  // "Muted" then brings the first one back.
  for (const label of ['Mute', 'Mute', 'Muted']) {
    await press(label)
    heard.push(!panel.silent)
  }
  expect(heard).toEqual([true, false, true])
  // Master is the last row. One microphone is still on at this point, so the silence comes from
  // the master alone.
  const whole = [...panel.root.querySelectorAll('button')].findLast(({ textContent }) => textContent === 'Mute')
  whole!.click()
  expect(panel.silent).toBe(true)
})

test('after another window has saved, nothing is edited before its mix is there', async () => {
  const { panel, state, press, status } = await openPanel(['1'])
  state.fails = true
  await press('Mute')
  expect(status()).toContain('Refresh inputs to reload saved settings')
  expect(panel.ready).toBe(false)
  // The failed save has locked the desk, and a locked desk loads the mix again before it lists
  // devices.
  state.saved = { ...emptyBroadcastMixer(), revision: 5, selectedIds: ['2'] }
  await press('Refresh inputs')
  expect([panel.selectedIds, panel.ready]).toEqual([['2'], true])
})

test('who streams without sound says so anew after every change of sounds, and in every visit', async () => {
  const { panel, state } = await openPanel()
  const agree = () => panel.root.querySelector<HTMLInputElement>('.soundChoice input')!.click()
  agree()
  expect(panel.ready).toBe(true)
  await panel.reviewSources()
  const first = panel.dialog.querySelector<HTMLInputElement>('.soundSources input')!
  first.click()
  // The selection is empty again as before, but each change of it has taken the consent back.
  first.click()
  expect(panel.ready).toBe(false)
  agree()
  for (const creator of ['', 'ada']) {
    state.creator = creator
    panel.sync()
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(panel.ready).toBe(false)
  expect((await openPanel()).panel.ready).toBe(false)
})

test('a list of sounds that comes after its page was left stays closed', async () => {
  const { panel } = await openPanel()
  // Not awaited, so that closing comes while devices are still being listed; the review is then
  // out of date and opens nothing.
  const asked = panel.reviewSources()
  panel.closeSources()
  await asked
  expect(panel.dialog.hasAttribute('open')).toBe(false)
  await panel.reviewSources()
  expect(panel.dialog.hasAttribute('open')).toBe(true)
})

test('a creator who has left changes nothing', async () => {
  const { panel, state, saved } = await openPanel(['1'])
  panel.root.querySelector<HTMLButtonElement>('.mixerStrip button')!.click()
  state.creator = ''
  // Leaving clears the timer of the mute that waits to be saved, so even 1000 ms later nothing is
  // written.
  panel.sync()
  await vi.advanceTimersByTimeAsync(1000)
  expect([saved, panel.selectedIds, panel.ready]).toEqual([[], [], false])
})

test('a creator whose saved mix is damaged begins with a new one', async () => {
  const { panel, state, press, status } = await openPanel()
  Object.assign(state, { creator: 'bo', damaged: true })
  panel.sync()
  // Pressed while the load is still unanswered: the mix can't be edited, so the dialog stays
  // closed, and then the load fails.
  await press('+ Add audio source')
  expect([status(), panel.dialog.matches('[open]')]).toEqual([expect.stringContaining('could not load'), false])
  await press('Start with a new mix')
  await press('+ Add audio source')
  panel.dialog.querySelector('input')!.click()
  expect(panel.ready).toBe(true)
})
