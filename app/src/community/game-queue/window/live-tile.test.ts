import { expect, test } from 'vitest'
import type { ToolDesk } from '../../../evening/stream-tools/window/index.ts'
import type { QueueView } from '../bridge.ts'
import { newGameQueue } from '../game-queue.ts'
import { queueTile } from './live-tile.ts'

function openTile() {
  const state = { ...newGameQueue('one', new Date().toISOString()), enabled: true }
  const desk = { state: { creatorId: 'ada', state }, allow() {} } as unknown as ToolDesk<QueueView>
  const tile = queueTile({
    bridge: {} as never,
    openQueue() {},
    panel: {} as never,
    unseen: () => undefined,
    unheard: () => '',
  })
  return { state, ...tile.create(desk) }
}

test('the tile names everybody of a party, whom the creator has to invite', () => {
  const { state, value, more, draw } = openTile()
  const said = (...names: string[]) => {
    // The desk holds this very object, so the next draw sees the new party.
    state.called = names.map((name) => ({ key: name, platform: 'twitch', userId: name, name }))
    draw()
    // Hidden lines don't count. The characters removed are invisible marks that isolate the
    // direction of a name, as a mix of Latin and Arabic names needs.
    return [value, ...more!].flatMap((line) =>
      line?.hidden ? [] : line!.textContent!.replaceAll(/[\u2068\u2069]/g, ''),
    )
  }
  expect(said('Robin_88')).toEqual(['0 waiting', 'Robin_88'])
  expect(said('Robin_88', 'نجمة', 'PixelPetra_2009')).toEqual(['0 waiting', 'Robin_88, نجمة, PixelPetra_2009'])
})
