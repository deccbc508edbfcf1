/*
 * Checks that ProgramView marks a canvas as live by the state of its own output: with both formats
 * chosen and the stream live, the failed portrait output leaves its figure unmarked.
 */
import { expect, test } from 'vitest'
import type { BroadcastLiveOutputState } from '../../shared/live-state.ts'
import { openFakeStudio } from './fake-studio.ts'
import { ProgramView } from './program-view.ts'
import { readyStatus } from './ready-status.ts'
import { SceneStore } from './scene-store.ts'

test('only the canvas that viewers see is framed as on air', () => {
  const { studio, bridge } = openFakeStudio()
  const view = new ProgramView(studio, new SceneStore(studio, bridge), 'http://127.0.0.1:17841', () => {})
  const outputs = [
    { canvas: 'landscape', phase: 'live', live: true },
    { canvas: 'portrait', phase: 'failed', live: false },
  ] as BroadcastLiveOutputState[]
  const { live } = readyStatus()
  studio.set({ mode: 'dual', status: readyStatus({ live: { ...live, phase: 'live', live: true, outputs } }) })
  view.draw()
  // Matches the attribute's mere presence, so an unmarked figure must not carry it at all.
  const framed = [...view.root.querySelectorAll<HTMLElement>('[data-live]')]
  expect(framed.map(({ dataset }) => dataset.format)).toEqual(['landscape'])
})
