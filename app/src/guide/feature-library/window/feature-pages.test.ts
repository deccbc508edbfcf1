/*
 * Follows one feature through the navigation search while its switch changes. A paired creator is
 * pushed into a fake window, `followFeatures` ties the switches to the search, and each snapshot
 * then stands for what the service reports. The titles in the result list tell which entry the
 * search offers at that moment.
 */
import { expect, test, vi } from 'vitest'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { quietStatus } from '../../../base/core/status.ts'
import { FeatureSwitches } from '../../../base/feature-switches/window/index.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { followFeatures } from './index.ts'

const alerts = (enabled: boolean): WidgetModulePreference => ({
  id: 'alerts',
  enabled,
  revision: String(enabled),
  changedAt: null,
})

test('who searches for a feature that is off finds its switch in place of its page', () => {
  const { shell, push } = openFakeWindow()
  const { navigation } = shell
  push({ paired: true, creatorId: 'ann' })
  const bridge = { widgetModules: vi.fn(), setWidgetModule: vi.fn() }
  const switches = new FeatureSwitches(bridge, () => 'ann')
  navigation.provide('alert-studio', { panel: 'localPanel', feature: 'alerts' })
  navigation.provide('feature-library', { panel: 'localPanel' })
  // `serves` answers true for `poll` alone, so a poll that is off gets no entry of its own and the
  // search yields just the library page.
  followFeatures({ tools: { shell, switches } } as never, { serves: (id: string) => id === 'poll' } as never)
  navigation.openSearch()
  const field = document.querySelector<HTMLInputElement>('#navigationSearchQuery')!
  function found(query: string) {
    field.value = query
    // A value set by script fires no event, so the search has to be told.
    field.dispatchEvent(new Event('input'))
    return [...document.querySelectorAll('#navigationSearch li strong')].map(({ textContent }) => textContent)
  }
  expect(found('alerts')).toEqual(['Alerts'])
  switches.takeSnapshot({ ...quietStatus(), widgetModules: [alerts(false), { ...alerts(false), id: 'poll' }] })
  expect([found('alerts'), found('poll')]).toEqual([
    ['Alerts · Disabled — enable in Feature Library'],
    ['Feature Library'],
  ])
  found('alerts')
  document.querySelector<HTMLButtonElement>('#navigationSearch li button')!.click()
  expect(navigation.route).toBe('feature-library')
  // With alerts on again the entry for the switch has to give way to the page itself.
  switches.takeSnapshot({ ...quietStatus(), widgetModules: [alerts(true)] })
  navigation.openSearch()
  expect(found('alerts')).toEqual(['Alerts'])
})
