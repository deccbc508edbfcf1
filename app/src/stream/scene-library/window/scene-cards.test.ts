/*
 * Builds cards from made-up options and uses them as the library would, without a real project
 * behind them. One test draws the media previews and looks at the addresses they load. The other
 * runs a widget's card and listens to the sentence that `added` receives. The options are cast
 * from partial objects, so a card that starts to read another field fails here until that field is
 * supplied.
 */
import { expect, test } from 'vitest'
import { featureLibrary } from '../../../guide/feature-library/feature-library.ts'
import type { LibraryWidget } from '../../../guide/feature-library/library-item.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { createFakeProjects } from '../../overlay-projects/fake-projects.ts'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { mediaCards, widgetCard } from './scene-cards.ts'

test('a creator finds their pictures and videos by what they show, whatever the files are called', () => {
  // Loading and saving both answer an empty config, so the cards work on a project without
  // content.
  const saved = async () => normalizeOverlayStudioConfig({})
  const options = {
    editing: new Editing({ overlayStudioConfig: saved, saveOverlayStudio: saved }),
    shell: { settings: { overlayOrigin: 'http://127.0.0.1:17841' } },
    switches: { list: [] },
    widgets: { find: () => undefined },
  } as unknown as SceneLibraryOptions
  const files = [
    { id: 'one', name: 'IMG_0001.png', mediaType: 'image' },
    { id: 'two', name: 'IMG_0002.webm', mediaType: 'video' },
  ] as OverlayStudioAsset[]
  const shown = mediaCards(files, options).map((card) => {
    const host = document.createElement('div')
    card.preview(host)
    return host.querySelector<HTMLImageElement | HTMLVideoElement>('img, video')?.src
  })
  // The upload card comes first, and its preview holds no picture or video, hence `undefined`. No
  // sponsor card follows it, because `widgets.find` answers nothing here.
  expect(shown).toEqual([
    undefined,
    'http://127.0.0.1:17841/studio-asset/one',
    'http://127.0.0.1:17841/studio-asset/two',
  ])
})

test.each([
  ['Ending credits', 'credits', undefined, 'Ending credits added. Click it to change it.'],
  [
    'a timer',
    'subathon',
    'It is shown in a browser source of its own.',
    /added. It is shown in a browser source of its own.$/,
  ],
])('whoever adds %s hears whether viewers see it now', async (_, id, unseen, sentence) => {
  const said: string[] = []
  const options = {
    editing: new Editing(createFakeProjects()),
    shell: { status: { creator: 'ann' } },
    switches: { list: featureLibrary.map(({ moduleId }) => ({ id: moduleId, enabled: true })) },
    widgets: { find: () => ({ unseen: () => unseen }) },
    // Has to answer true: `run` stops before `added` otherwise, and `said[0]` would be missing.
    place: () => true,
    added: (words: string) => said.push(words),
  } as unknown as SceneLibraryOptions
  await widgetCard(featureLibrary.find((item) => item.id === id) as LibraryWidget, options).run()
  expect(said[0]).toMatch(sentence)
})
