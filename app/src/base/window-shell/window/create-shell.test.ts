/*
 * Runs the whole shell in a fake window: tests provide pages, push status snapshots and read the
 * outcome from the document. Several of them pass `start` a promise for the remaining pages, and
 * by leaving it open, resolving it or rejecting it they choose the stage of loading that they look
 * at.
 */
import { expect, test, vi } from 'vitest'
import { element } from '../../page-tools/window/index.ts'
import { openFakeWindow } from './fake-window.ts'

test('the search names each page once, also when a group’s head leads there', () => {
  const { shell } = openFakeWindow()
  for (const route of ['advanced-overview', 'private-tests']) shell.navigation.provide(route, { panel: 'localPanel' })
  document.querySelector<HTMLElement>('.searchTrigger')!.click()
  const names = [...document.querySelectorAll('#navigationSearch li strong')].map((name) => name.textContent)
  // Both pages stand under 'advanced', whose label 'Advanced' must not turn up as a third result.
  expect(names).toEqual(['Reliability & Help', 'Test Events'])
})

test('a page with a heading of its own can be pinned too', () => {
  const { shell, push } = openFakeWindow()
  const strip = element('header', { 'data-heading-actions': '' })
  shell.frame.panel('controlPanel').append(strip)
  shell.navigation.provide('connections', { panel: 'controlPanel', ownHeading: true })
  shell.navigation.provide('live', { panel: 'localPanel' })
  push({ paired: true, creatorId: 'nina' })
  const pin = () => document.querySelector<HTMLElement>('.panel:not([hidden]) #pinHomeButton')
  shell.navigation.openSidebarRoute('connections')
  // The pin button moves into the element marked `data-heading-actions`, since this page brings
  // its own heading.
  expect([pin()?.hidden, pin()?.parentElement]).toEqual([false, strip])
  shell.navigation.openSidebarRoute('live')
  expect(pin()?.closest('.pageHead')).not.toBeNull()
})

test('the sidebar shows where a link has led', () => {
  const { shell } = openFakeWindow()
  for (const route of ['command', 'advanced-overview']) shell.navigation.provide(route, { panel: 'localPanel' })
  shell.start()
  const shown = vi.spyOn(HTMLElement.prototype, 'scrollIntoView')
  shell.navigation.openSidebarRoute('advanced-overview')
  // Comparing the whole list of contexts also proves that nothing else was scrolled, not even
  // during the start.
  expect(shown.mock.contexts).toEqual([document.querySelector('[data-nav-key="advanced-overview"]')])
})

test('a press on a page that is still coming waits for it, and whatever comes with it hears of the snapshot', async () => {
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'nina' })
  const heard: string[] = []
  shell.navigation.provide('command', { panel: 'localPanel' })
  shell.status.draw(() => heard.push('home'))
  // Keeps the other pages back until the test resolves it, so that the click on 'live' comes while
  // that page has not been provided.
  const others = Promise.withResolvers<() => void>()
  const started = shell.start(() => others.promise)
  await Promise.resolve()
  document.querySelector<HTMLElement>('[data-nav-key="live"]')!.click()
  expect([shell.navigation.route, document.documentElement.dataset.qivRendererReady]).toEqual(['command', 'booted'])
  // Forgets the drawings so far, so that only those caused by the late pages are compared below.
  heard.length = 0
  others.resolve(() => {
    shell.status.draw(({ creatorId }) => heard.push(`live ${creatorId}`))
    shell.status.arrive((_, { creatorChanged }) => heard.push(`arrived ${creatorChanged}`))
    shell.navigation.provide('live', { panel: 'localPanel' })
  })
  await started
  // The late listener is told of a changed creator although nina was there before, because it has
  // not seen one yet. Arrivals come before drawings, and the drawings follow the order in which
  // they were registered.
  expect(heard).toEqual(['arrived true', 'home', 'live nina'])
  expect([shell.navigation.route, document.documentElement.dataset.qivRendererReady]).toEqual(['live', 'true'])
  expect(shell.navigation.offers('goals')).toBe(false)
  expect(document.querySelector<HTMLElement>('[data-nav-key="goals"]')?.dataset.featureHidden).toBe('true')
})

test('a creator whose window stays incomplete is told, with a button that loads it again', async () => {
  const { shell, push } = openFakeWindow()
  push({ paired: true, creatorId: 'nina' })
  shell.navigation.provide('command', { panel: 'localPanel' })
  await expect(shell.start(() => Promise.reject(new Error('The disk is gone.')))).rejects.toThrow('The disk is gone.')
  // A later snapshot with a detail of its own must not push the notice about the failed load
  // aside.
  push({ paired: true, creatorId: 'nina', detail: 'Your QIV account is connected.' })
  const trouble = document.querySelector<HTMLElement>('#headerTrouble')
  expect([trouble?.hidden, trouble?.textContent]).toEqual([
    false,
    'Only Home could be loaded. Your account and settings are safe.Load the rest again',
  ])
})

test('a session doesn’t go on for the next creator, also when its own leaves before the other pages are there', () => {
  const { shell, push } = openFakeWindow()
  // This promise never settles, so the shell stays in the middle of its start for the whole test.
  void shell.start(() => new Promise(() => {}))
  push({ paired: true, creatorId: 'nina' })
  shell.session.requestStreamAssistant(true)
  // Losing the pairing alone doesn't end the session, as the creator is still the same; only the
  // empty id below does.
  push({ paired: false, creatorId: 'nina' })
  expect(shell.session.streamAssistantRequested).toBe(true)
  push({ paired: false, creatorId: '' })
  expect(shell.session.streamAssistantRequested).toBe(false)
})
