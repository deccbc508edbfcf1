import { expect, test } from 'vitest'
import { element } from '../../../base/page-tools/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { mountFakeAlerts } from '../../alerts/window/fake-alerts-window.ts'
import { createChannelPointAlerts } from './channel-point-alerts.ts'
import { RewardAlertEditor } from './reward-alert-editor.ts'
import { RewardBook, type RewardsBridge } from './reward-book.ts'

test('a creator who has signed out leaves no redemptions switched on', async () => {
  const book = new RewardBook({
    channelPointAlerts: async () => ({ alerts: [], showOnStream: true, limit: 100 }),
    nativeRewardCatalog: () => Promise.reject(new Error('Not now.')),
  } as unknown as RewardsBridge)
  const editor = { root: element('section'), open: '', render() {} } as unknown as RewardAlertEditor
  const { card } = createChannelPointAlerts({ book, createEditor: () => editor, openRewardSetup: async () => {} })
  const shown = () => [
    card.querySelector<HTMLInputElement>('[role=switch]')?.checked,
    card.querySelector('.state')?.textContent,
  ]
  for (const round of [1, 2]) {
    book.showCreator(`ann ${round}`)
    await book.load()
    expect(shown()).toEqual([true, 'On'])
    book.showCreator('')
    expect(shown()).toEqual([false, 'Not connected'])
  }
})

test('the search opens the editor on a reward, and another creator doesn’t find it open', async () => {
  const { alerts } = mountFakeAlerts()
  const reward = { id: 'hydrate', title: 'Hydrate', cost: 300, enabled: true, paused: false }
  const book = new RewardBook({
    channelPointAlerts: async () => ({ alerts: [], showOnStream: true, limit: 100 }),
    nativeRewardCatalog: async () => ({ state: 'available', detail: '', rewards: [reward] }),
  } as unknown as RewardsBridge)
  const config = normalizeOverlayStudioConfig({})
  const editing = new Editing({ overlayStudioConfig: async () => config, saveOverlayStudio: async () => config })
  const { card, edit } = createChannelPointAlerts({
    book,
    openRewardSetup: async () => {},
    createEditor: (moves) =>
      new RewardAlertEditor({ overlayOrigin: 'http://127.0.0.1:17841', editing, book, desk: alerts.desk, ...moves }),
  })
  const editor = card.querySelector<HTMLElement>('.alertEditor')!
  book.showCreator('ann')
  await book.load()
  edit(book.cards[0]!)
  expect([editor.hidden, editor.querySelector('h3')?.textContent]).toEqual([false, 'Hydrate'])
  book.showCreator('ben')
  expect(editor.hidden).toBe(true)
})
