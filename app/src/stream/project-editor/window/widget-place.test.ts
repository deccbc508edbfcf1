/*
 * Checks what `createWidgetPlace` says and which buttons it leaves visible. The element is made
 * once and then steered through `unseen` and `editing`, which it reads anew at each draw. `says`
 * first tells the listeners, which draws it again, and then reads the sentence and the visible
 * buttons.
 */
import { expect, test } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { projectOf } from '../../overlay-projects/project-layout.ts'
import type { StudioTools } from '../../overlay-studio/window/index.ts'
import { createWidgetPlace, type Unseen } from './widget-place.ts'

test('a widget’s page says that viewers see it only while they do, and offers what lets them', () => {
  const changed = new Listeners()
  const onChange = (listener: () => void) => changed.add(listener)
  const config = normalizeOverlayStudioConfig({})
  const editing = { ready: true, project: projectOf(config, 'live') }
  let unseen: Unseen | undefined
  const place = createWidgetPlace(
    {
      editing,
      onStream: { onChange, layoutFor: () => projectOf(config, 'live') },
      switches: { onChange },
    } as unknown as StudioTools,
    'charity',
    { shown: () => 'Viewers see it.' },
    { arrange() {}, unseen: () => unseen },
  )
  const says = () => {
    changed.tellNow()
    // Hidden buttons stay in the element, so they have to be left out here.
    const offered = [...place.querySelectorAll('button')].filter(({ hidden }) => !hidden)
    return [place.querySelector('p')?.textContent, ...offered.map(({ textContent }) => textContent)]
  }
  expect(says()).toEqual(['Viewers see it.', 'Arrange your project'])
  unseen = { sight: 'no source', sentence: 'Not yet.', action: 'Broadcaster links' }
  expect(says()).toEqual(['Not yet.', 'Broadcaster links', 'Arrange your project'])
  unseen = { sight: 'no place', sentence: 'Not there.', action: 'Put it on stream' }
  expect(says()).toEqual(['Not there.', 'Put it on stream'])
  // The page has the feature's switch itself.
  unseen = { sight: 'feature off', sentence: 'Off.', action: 'Open Feature Library' }
  // No `switchedInLibrary` is given, so the action's button stays hidden although it has a text.
  expect(says()).toEqual(['Off.'])
  // Another project was edited last.
  unseen = undefined
  editing.project = projectOf(config, 'starting')
  // `layoutFor` still answers with the live project, so the two ids differ and the sentence names
  // both.
  expect(says()[0]).toBe('Viewers see it on “Live”. Your open project is “Starting Soon”.')
})
