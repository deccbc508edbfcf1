/*
 * Works the real form against a desk that keeps the settings in a variable, to show that a growth
 * time left empty neither stops the saving nor gets saved once growth is off.
 */
import { tavrinSample } from '@qiv/events/crowd/tavrin-sample'
import { expect, test } from 'vitest'
import { CreatorDesk } from '../../../base/page-tools/window/index.ts'
import type { CrowdOrder, CrowdSnapshot } from '../bridge.ts'
import { type CrowdSettings, tavrinSettings } from '../crowd-settings.ts'
import { createSettingsCard } from './settings-card.ts'

test('without growth, settings are saved whatever stands in the fields for it', async () => {
  const growthMinutes = [10, 20, 40, 80]
  let settings: CrowdSettings = tavrinSettings({ ...tavrinSettings(), growthMinutes })
  const crowd = (): CrowdSnapshot => ({ creatorId: 'ada', settings, revision: '', view: tavrinSample() })
  const desk = new CreatorDesk<CrowdSnapshot, CrowdOrder>({
    creator: () => 'ada',
    load: async () => crowd(),
    async act(_creator, order) {
      // `crowd` reads the variable when called, so the answer already holds what was just saved.
      if (order.action === 'settings') settings = tavrinSettings(order.settings)
      return crowd()
    },
    notLoaded: '',
    notDone: '',
  })
  const card = createSettingsCard(desk)
  document.body.replaceChildren(card)
  desk.take(crowd())
  const field = (name: string) => card.querySelector<HTMLInputElement>(`[data-vt="${name}"]`)!
  // Emptied while growth is still on, so the field is already unusable when it goes out of sight.
  field('grows1').value = ''
  // Setting `value` from a script fires no event, so the form has to be told.
  field('grows1').dispatchEvent(new Event('input', { bubbles: true }))
  field('growthEnabled').click()
  card.querySelector<HTMLButtonElement>('.formFoot button')!.click()
  await expect.poll(() => settings.growthEnabled).toBe(false)
  // The times saved before, and not what the fields held.
  expect(settings.growthMinutes).toEqual(growthMinutes)
})
