/*
 * Drives the card through a real desk whose `load` and `act` both answer with an empty crowd, so
 * people get on stage here only when the test hands them over with `desk.take`.
 */
import { tavrinSample } from '@qiv/events/crowd/tavrin-sample'
import { expect, test } from 'vitest'
import { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { CrowdOrder, CrowdSnapshot } from '../bridge.ts'
import { tavrinSettings } from '../crowd-settings.ts'
import { createCrowdCard } from './crowd-card.ts'

test('says that the crowd was cleared until somebody is there again, and to nobody else', async () => {
  // Changed halfway through. The desk and the snapshots read it anew at each call, so both follow.
  let creator = 'ada'
  const crowd = (players = tavrinSample().players): CrowdSnapshot => {
    return { creatorId: creator, settings: tavrinSettings(), revision: '', view: { ...tavrinSample(), players } }
  }
  const desk = new CreatorDesk<CrowdSnapshot, CrowdOrder>({
    creator: () => creator,
    load: async () => crowd([]),
    act: async () => crowd([]),
    notLoaded: '',
    notDone: '',
  })
  const card = createCrowdCard(desk)
  const clear = () =>
    Array.from(card.querySelectorAll('button')).find(({ textContent }) => textContent === 'Clear the stage')!
  const said = () => card.querySelector('.statusLine')!.textContent
  desk.take(crowd())
  clear().click()
  await expect.poll(said).toContain('Crowd cleared.')
  // Somebody on stage ends the note about clearing, which is why the stage has to be cleared again
  // below.
  desk.take(crowd())
  expect(said()).toBe('3 viewers are on stage.')

  clear().click()
  await expect.poll(said).toContain('Crowd cleared.')
  // Ben's crowd is just as empty, but the note was Ada's.
  creator = 'ben'
  desk.creatorChanged()
  await desk.load()
  expect(said()).toContain('No viewers have joined.')
})
