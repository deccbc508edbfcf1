import { expect, test } from 'vitest'
import { element } from '../../../base/page-tools/window/index.ts'
import { createChannelPointAlerts } from './channel-point-alerts.ts'
import type { RewardAlertEditor } from './reward-alert-editor.ts'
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
