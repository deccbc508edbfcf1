import { expect, test } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { withWidgetShown } from '../../overlay-projects/layout-items.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { projectLayout, projectOf } from '../../overlay-projects/project-layout.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'
import { createWidgetPlace, type Unseen } from './widget-place.ts'

test('a widget’s page says that viewers see it only while they do', () => {
  const changed = new Listeners()
  const onChange = (listener: () => void) => changed.add(listener)
  const config = normalizeOverlayStudioConfig({})
  const layout = projectLayout(config, 'live', 'landscape')
  const editing = {
    onAir: undefined as typeof config | undefined,
    config,
    project: projectOf(config, 'live'),
    layout,
    onChange,
  }
  let isOn = true
  let unseen: Unseen | undefined
  let onStream = 'live'
  const place = createWidgetPlace(
    {
      editing,
      onStream: {
        onChange,
        formatsOf: () => ['landscape'],
        layoutFor: () => ({ id: onStream }),
        unseenProject: () => 'Your streaming software shows “Live”.',
      },
      switches: { list: [], onChange },
      widgets: { offered: () => (isOn ? ['charity'] : []) },
    } as unknown as StudioTools,
    'charity',
    { shown: () => 'Viewers see it.' },
    { put() {}, arrange() {}, unseen: () => unseen },
  )
  const says = () => {
    changed.tellNow()
    const offered = [...place.querySelectorAll('button')].filter(({ hidden }) => !hidden)
    return [place.querySelector('p')?.textContent, ...offered.map(({ textContent }) => textContent)]
  }
  const missing = ['Your open project doesn’t show it yet, so viewers don’t see it.', 'Put it on your open project']
  expect(says()).toEqual(missing)
  Object.assign(editing.layout, withWidgetShown(editing.layout, 'charity', true))
  expect(says()).toEqual(['Viewers see it.', 'Arrange your project'])
  unseen = { sentence: 'Your streaming software doesn’t show it yet.', action: 'Broadcaster links' }
  expect(says()).toEqual([unseen.sentence, 'Broadcaster links', 'Arrange your project'])
  unseen = undefined
  // The assistant's own stream began before the widget was there.
  editing.onAir = normalizeOverlayStudioConfig({})
  expect(says()[0]).toBe('Viewers see this from your next stream.')
  editing.onAir = undefined
  // Its box stays where it was.
  editing.layout.charityEnabled = false
  expect(says()).toEqual(missing)
  // Another project was edited last.
  editing.layout.charityEnabled = true
  editing.project = projectOf(config, 'starting')
  editing.layout = editing.project.formatLayouts.landscape
  expect(says()).toEqual([
    'Shown in: Live. Not yet in your open project, “Starting Soon”.',
    'Put it on your open project',
  ])
  // It has the widget as well, but viewers see it on the first.
  editing.project = projectOf(config, 'brb')
  editing.layout = editing.project.formatLayouts.landscape
  Object.assign(editing.layout, withWidgetShown(editing.layout, 'charity', true))
  expect(says()).toEqual([
    'Shown in: Live, Be Right Back. Your streaming software shows “Live”.',
    'Arrange your project',
  ])
  onStream = 'brb'
  expect(says()[0]).toBe('Viewers see it.')
  isOn = false
  expect(says()).toEqual(['Viewers don’t see this while it is switched off.'])
})
