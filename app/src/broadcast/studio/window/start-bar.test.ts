import { expect, test } from 'vitest'
import { openFakeStudio } from './fake-studio.ts'
import { OutputList, type OutputListDeeds } from './output-list.ts'
import { readyStatus } from './ready-status.ts'
import { StartBar, type StartDeeds } from './start-bar.ts'

test('a stream whose camera or screen could not be opened says so, although no output ever ran', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const { live } = readyStatus()
  const counts = { progressEvents: 0, videoFrames: 0, muxBytes: null } as const
  const diagnostic = { stage: 'sources', failure: 'preparation', ...counts } as const
  studio.set({ status: readyStatus({ live: { ...live, phase: 'failed', diagnostic } }) })
  bar.draw()
  expect(bar.root.textContent).toContain('The sources of this stream could not be opened.')
  studio.set({ status: readyStatus() })
  bar.draw()
  expect(bar.root.textContent).not.toContain('could not be opened')
})

test('names the platforms that a stream will reach while its picture is still being opened', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const list = new OutputList(studio, {} as OutputListDeeds)
  const { live, routes } = readyStatus()
  studio.set({ status: readyStatus({ live: { ...live, phase: 'starting', outputs: [] } }) })
  for (const part of [bar, list]) part.draw()
  expect(bar.root.textContent).toContain(`${routes![0]!.name}: Connecting`)
  expect(list.root.querySelector('.state')!.textContent).toBe('Connecting')
})

test('without a creator, it asks for no encoder that nobody could save', () => {
  const { studio } = openFakeStudio()
  const bar = new StartBar(studio, {} as StartDeeds)
  const asks = () => {
    bar.draw()
    return bar.root.textContent.includes('verify your encoder')
  }
  studio.set({ status: undefined })
  expect(asks()).toBe(true)
  studio.setCreator('')
  expect(asks()).toBe(false)
})
