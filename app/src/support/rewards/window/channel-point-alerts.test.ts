/*
 * Tests the channel point card on a real RewardBook with a faked bridge: signing out, switching
 * creators, and saving words and sound together. The first test replaces the editor with a bare
 * object; the others use showHydrate, which builds the real editor, loads one reward and opens it.
 * They check what the page shows and what reaches the bridge, not the book's internals.
 */
import { expect, test, vi } from 'vitest'
import { element } from '../../../base/page-tools/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { mountFakeAlerts, settled } from '../../alerts/window/fake-alerts-window.ts'
import type { ChannelPointAlertSetting } from '../reward-records.ts'
import { createChannelPointAlerts } from './channel-point-alerts.ts'
import { RewardAlertEditor } from './reward-alert-editor.ts'
import { RewardBook, type RewardsBridge } from './reward-book.ts'

test('a creator who has signed out leaves no redemptions switched on', async () => {
  const book = new RewardBook({
    channelPointAlerts: async () => ({ alerts: [], showOnStream: true, limit: 100 }),
    // The catalog fails while the alerts load, so the switch must read "On" from the alerts alone.
    nativeRewardCatalog: () => Promise.reject(new Error('Not now.')),
  } as unknown as RewardsBridge)
  // This object has no ownMedia or edit, which createRow needs as soon as a reward is drawn, so
  // this test has to stay without rewards.
  const editor = { root: element('section'), open: '', render() {} } as unknown as RewardAlertEditor
  const { card } = createChannelPointAlerts({
    book,
    createEditor: () => editor,
    openRewardSetup: async () => {},
    unseen: () => '',
  })
  const shown = () => [
    card.querySelector<HTMLInputElement>('[role=switch]')?.checked,
    card.querySelector('.state')?.textContent,
  ]
  // The second round shows that signing out does not leave the switch stuck: another creator's
  // load turns it on again.
  for (const round of [1, 2]) {
    book.showCreator(`ann ${round}`)
    await book.load()
    expect(shown()).toEqual([true, 'On'])
    // An empty name means signed out. Nothing is awaited before the check, so the card has to
    // change at once.
    book.showCreator('')
    expect(shown()).toEqual([false, 'Not connected'])
  }
})

/** The card of a creator with one reward, which opens the editor on it. */
async function showHydrate(fake: ReturnType<typeof mountFakeAlerts>) {
  const reward = { id: 'hydrate', title: 'Hydrate', cost: 300, enabled: true, paused: false }
  // Answers the alert it was given, as a service that accepts everything would, and records the
  // call for the test to read.
  const saveChannelPointAlert = vi.fn(async (alert: ChannelPointAlertSetting) => alert)
  const book = new RewardBook({
    channelPointAlerts: async () => ({ alerts: [], showOnStream: true, limit: 100 }),
    nativeRewardCatalog: async () => ({ state: 'available', detail: '', rewards: [reward] }),
    saveChannelPointAlert,
  } as unknown as RewardsBridge)
  const config = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  const { desk } = fake.alerts
  const { card, edit } = createChannelPointAlerts({
    book,
    openRewardSetup: async () => {},
    unseen: () => '',
    // The moves are passed on so that the real editor can have the card redrawn and report a
    // reset.
    createEditor: (moves) =>
      new RewardAlertEditor({ overlayOrigin: 'http://127.0.0.1:17841', editing, book, desk, ...moves }),
  })
  document.body.append(card)
  const editor = card.querySelector<HTMLElement>('.alertEditor')!
  book.showCreator('ann')
  // Both books must be loaded before edit: the first card exists only once the catalog is in, and
  // the alert desk has a book of its own for sounds and pictures.
  await Promise.all([book.load(), desk().book.load()])
  edit(book.cards[0]!)
  return { book, card, editor, saveChannelPointAlert }
}

test('the search opens the editor on a reward, and another creator doesn’t find it open', async () => {
  const { book, editor } = await showHydrate(mountFakeAlerts())
  expect([editor.hidden, editor.querySelector('h3')?.textContent]).toEqual([false, 'Hydrate'])
  book.showCreator('ben')
  expect(editor.hidden).toBe(true)
})

test('one press saves a reward’s words and its own sound, and its card names that sound', async () => {
  const fake = mountFakeAlerts()
  const { card, editor, saveChannelPointAlert } = await showHydrate(fake)
  // Finds a button by its aria-label, or by its text when it has none. An unknown name throws
  // here, so a renamed button fails the test at this point.
  const press = (name: string) =>
    [...editor.querySelectorAll('button')]
      .find((button) => (button.getAttribute('aria-label') ?? button.textContent) === name)!
      .click()
  // Setting the value fires no input event, so this relies on the words being read from the field
  // later.
  editor.querySelector<HTMLInputElement>('input:not([type=checkbox], [type=radio])')!.value = '{viewer} honks'
  press('Choose your own sound or picture')
  fake.choose({ id: 'horn', kind: 'sound', name: 'horn.mp3', fileName: 'horn.mp3', mimeType: 'audio/mpeg' })
  press('Add a file: Sound')
  await settled()
  press('Save alert')
  await settled()
  // The words and the sound were changed separately but saved with one press, so both are checked:
  // the words in the call to the bridge, the sound in the text of the card.
  expect(saveChannelPointAlert.mock.lastCall?.[0].template).toBe('{viewer} honks')
  expect(card.querySelector('.alertCard')?.textContent).toContain('Sound: horn.mp3 · No picture')
})
