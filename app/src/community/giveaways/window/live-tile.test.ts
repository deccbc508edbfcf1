/*
 * Checks the giveaway tile on a stream-tools desk in a fake window, mostly by the words and
 * buttons that the page shows. openTile keeps a small pretend service in local variables: the fake
 * actions and the helpers change them, and `load` reads them. A test therefore changes that state
 * first and then lets the fake clock run, so that the desk can load and draw before anything is
 * expected.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { clockTime } from '../../../base/page-tools/window/index.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { mountStreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { GiveawayQuickState } from '../bridge.ts'
import { giveawayTile } from './live-tile.ts'

beforeEach(() => {
  sessionStorage.clear()
  vi.useFakeTimers()
  // Vitest runs a function returned from beforeEach after the test, which gives the real clock
  // back.
  return () => void vi.useRealTimers()
})

async function openTile() {
  const { shell, push } = openFakeWindow()
  // These three are the pretend service's whole state. Since `load` builds a new answer from them,
  // a change shows on the page only after the desk has loaded again.
  let giveaway: unknown = null
  let hidden = false
  let latestDraw: unknown = null
  const deps = {
    creator: () => shell.status.creator,
    onStream: () => shell.status.current?.streamRounds[0],
    load: async () => ({ giveaway, latestDraw, chatStatus: '', hidden }) as unknown as GiveawayQuickState,
    start: vi.fn(async (asked: object) => {
      giveaway = { ...asked, status: 'collecting' }
    }),
    besideAnother: () => false,
    editSetup: vi.fn(),
    spin: vi.fn(async () => {}),
    hide: vi.fn(async () => {
      hidden = true
    }),
    show: vi.fn(async () => {
      hidden = false
    }),
    unseen: () => undefined,
  }
  const panel = { title: '', root: () => document.createElement('div'), opened() {} }
  const tile = giveawayTile({ ...deps, panel })
  const tools = mountStreamTools(shell, { bringForward() {} }, fakeLiveScreen(shell))
  tools.provide('giveaway', tile)
  push({ paired: true, creatorId: 'ann' })
  shell.navigation.openSidebarRoute('live')
  // Advancing by zero moves no time but lets waiting promises settle, so the tile is filled before
  // its elements are looked up.
  await vi.advanceTimersByTimeAsync(0)
  const root = document.querySelector<HTMLElement>('[data-tool="giveaway"]')!
  return {
    ...deps,
    push,
    tile,
    tools,
    prize: root.querySelector<HTMLInputElement>('[name=prizeName]')!,
    // A function, because the text differs after each draw and has to be read at the moment of the
    // check.
    words: () => root.textContent,
    button: (name: string) => [...root.querySelectorAll('button')].find(({ textContent }) => textContent === name)!,
    // Paused and not collecting: a state that still collects entries would make the tile forget
    // the drawn name.
    draw: () => {
      giveaway = { prizeName: 'a mug', keyword: '!giveaway', status: 'paused' }
    },
    claim: (displayName: string) => {
      latestDraw = { displayName, outcome: 'claimed' }
    },
    // Takes the giveaway away and lets five seconds pass, in which the desk loads by itself.
    end: () => {
      giveaway = null
      return vi.advanceTimersByTimeAsync(5000)
    },
    async openEntries() {
      // Unlike form.submit(), requestSubmit fires the submit event that the tile listens for.
      root.querySelector('form')!.requestSubmit()
      await vi.advanceTimersByTimeAsync(0)
    },
  }
}

test('entries open for a prize that was named, and only once', async () => {
  const { prize, start, words, openEntries } = await openTile()
  // Two spaces would satisfy a required input, yet they trim to nothing, so the tile has to refuse
  // them itself.
  prize.value = '  '
  await openEntries()
  expect([start.mock.calls, words()]).toEqual([[], expect.stringContaining('Name the prize and the entry word first.')])
  prize.value = ' a mug '
  // Both submits are sent before the first start has settled. One recorded call shows that the
  // second was not carried out, and its prize arrives without the spaces around it.
  await Promise.all([openEntries(), openEntries()])
  expect(start.mock.calls).toEqual([[{ prizeName: 'a mug', keyword: '!giveaway' }]])
  expect(words()).toContain('Entries open · !giveaway')
})

test('a goal’s prize waits in the form until its own giveaway is open', async () => {
  const { tile, tools, prize, openEntries, words } = await openTile()
  tile.prefill('a mug')
  tools.open('giveaway')
  expect(words()).toContain('Earned by your goal. Check the prize and the entry word, then open entries.')
  // An opening for another prize must leave the form alone, or the goal's prize would be lost.
  tile.opened('a hat')
  expect(prize.value).toBe('a mug')
  await openEntries()
  tile.opened('a mug')
  expect(prize.value).toBe('')
  expect(words()).not.toContain('Earned by your goal.')
  // A giveaway is open by now, so the same call tells of waiting instead of asking to open
  // entries.
  tile.prefill('a scarf')
  expect(words()).toContain('Its prize waits here until this giveaway has ended.')
  // In lines of its own, where it isn't cut.
  expect(document.querySelector('.toolSaid')!.classList).toContain('waiting')
})

test('whose name was drawn stands there until the next giveaway is open, as a winner once nothing is left to claim', async () => {
  const { tile, prize, openEntries, draw, claim, end, words } = await openTile()
  prize.value = 'a mug'
  await openEntries()
  draw()
  tile.tellWinner({ winner: 'Mara', claimless: false })
  await vi.advanceTimersByTimeAsync(6000)
  expect(words()).toContain('Mara was drawn · Entries paused')
  // With no giveaway left, the part about entries drops out. The latest draw is still null, so
  // Mara counts as drawn and not as a winner.
  await end()
  expect(words()).toContain('Mara was drawn')
  claim('Mara')
  await end()
  expect(words()).toContain('Mara won')
  // The latest draw still names Mara here. Ada has won all the same, because a claimless draw
  // needs no claim to back it.
  tile.tellWinner({ winner: 'Ada', claimless: true })
  await vi.advanceTimersByTimeAsync(6000)
  expect(words()).toContain('Ada won')
  prize.value = 'a hat'
  // Collecting entries is what removes the old name; typing a new prize doesn't.
  await openEntries()
  expect(words()).not.toContain('Mara')
})

test('an elimination says until when the stream is taken, and can be hidden', async () => {
  const { push, words, button } = await openTile()
  expect(button('Hide wheel').hidden).toBe(true)
  // Ten minutes ahead on the fake clock, so the expected time comes from the same value as the
  // round.
  const until = Date.now() + 600_000
  const streamRounds = [{ feature: 'giveaways', title: 'Sole Survivor', until } as const]
  // No giveaway exists in this test, so the title and the Hide button can come from the round
  // alone.
  push({ paired: true, creatorId: 'ann', streamRounds })
  await vi.advanceTimersByTimeAsync(5000)
  expect(words()).toContain(`On stream until ${clockTime(until)}`)
  expect(words()).toContain('Sole Survivor')
  expect(button('Hide wheel').hidden).toBe(false)
})

test('a hidden wheel can be shown again while viewers still enter', async () => {
  const { prize, openEntries, button, words } = await openTile()
  const press = async (name: string) => {
    button(name).click()
    await vi.advanceTimersByTimeAsync(0)
  }
  // Lists whichever of the two buttons is visible, so one comparison proves that one is there and
  // the other isn't.
  const offered = () => ['Hide wheel', 'Show wheel'].filter((name) => !button(name).hidden)
  prize.value = 'a mug'
  await openEntries()
  expect(offered()).toEqual(['Hide wheel'])
  await press('Hide wheel')
  expect([offered(), words()]).toEqual([['Show wheel'], expect.stringContaining('Hidden from stream')])
  await press('Show wheel')
  expect(offered()).toEqual(['Hide wheel'])
})
