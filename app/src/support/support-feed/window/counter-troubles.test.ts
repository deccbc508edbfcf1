import { expect, test } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { type CounterTrouble, mountCounterTroubles } from './index.ts'

test('while a stream runs, a counter that rests is told until it is mended or left', async () => {
  const { shell, push } = openFakeWindow()
  const cards: HTMLElement[] = []
  const troubles = mountCounterTroubles(shell, { borrow: (_place, card) => void cards.push(card) })
  const root = cards[0]!
  let trouble: CounterTrouble | undefined
  const tell = troubles.provide(() => trouble)
  const header = () => document.getElementById('headerTrouble')!
  const shown = () => [
    root.hidden ? '' : root.querySelector('p')!.textContent,
    header().hidden ? '' : header().textContent,
  ]
  const press = async (label: string) => {
    ;[...root.querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click()
    await new Promise((done) => setTimeout(done))
  }
  push({ paired: true, serverOnline: true, creatorId: 'ada' })

  let tries = 0
  const sentence = 'Your goals rest.'
  trouble = {
    sentence,
    action: 'Start counting',
    async mend() {
      tries += 1
      if (tries === 1) throw new Error('The service is away.')
      trouble = undefined
      tell()
    },
  }
  tell()
  expect(shown()).toEqual(['', ''])
  push({ activePlatforms: ['twitch'] })
  expect(shown()).toEqual([sentence, sentence])
  await press('Start counting')
  expect(root.textContent).toContain('The service is away.')
  await press('Start counting')
  expect(shown()).toEqual(['', ''])

  trouble = { sentence, action: 'Start counting', mend: async () => {} }
  tell()
  await press('Leave it')
  expect(shown()).toEqual(['', ''])
  push({ activePlatforms: [] })
  push({ activePlatforms: ['twitch'] })
  expect(shown()).toEqual([sentence, sentence])
})
