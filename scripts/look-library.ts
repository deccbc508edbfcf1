/*
 * Leads one window of the running app through a chain of states and photographs the chosen ones.
 * Each entry of `states` is a short action that starts from where the entry before it left the
 * window, so the loop runs all of them in the order of the table, and the choice decides only
 * which get a picture. A new entry therefore has to fit both the state before it and the one after
 * it.
 */
import { photographApp } from './look/app-pictures.ts'
import { chosen } from './look/chosen.ts'
import type { RunningApp } from './running-app.ts'

/**
 * Takes pictures of the library of looks, of the settings of designs and of placed pieces, in both sizes of the window:
 * `npm run script look-library.ts [state …]`. They land in .run/look-library.
 */

type State = (app: RunningApp) => Promise<unknown>

const press = async ({ window }: RunningApp, name: string | RegExp) => {
  // Hidden copies of a button are left out, because a click on one would wait for it to show until
  // the time runs out.
  await window.getByRole('button', { name }).filter({ visible: true }).first().click()
}
const tab = ({ window }: RunningApp, name: string) => window.locator('.editorPlace').getByRole('tab', { name }).click()
const find = ({ window }: RunningApp, words: string) => window.fill('#sceneLibrarySearch', words)

const states: Record<string, State> = {
  scene: async () => {},
  themes: (app) => press(app, 'Add to scene'),
  pieces: (app) => tab(app, 'Pieces'),
  about: ({ window }) => window.locator('.libraryBadges button').first().click(),
  effects: (app) => tab(app, 'Effects'),
  widgets: (app) => tab(app, 'Widgets'),
  media: (app) => tab(app, 'Media'),
  found: (app) => find(app, 'snow'),
  nothing: (app) => find(app, 'Honorificabilitudinitatibus'),
  tried: async (app) => {
    await find(app, 'blossom')
    await press(app, 'Try Blossom on your canvas')
  },
  'tried-piece': async (app) => {
    await find(app, 'penguin')
    await press(app, 'Try Penguin on your canvas')
  },
  worn: async (app) => {
    await find(app, 'christmas')
    await press(app, 'Use theme: Winter Holidays')
    await app.window.getByText('is your theme now').waitFor()
  },
  customize: (app) => press(app, 'More design options'),
  placed: async (app) => {
    await press(app, 'Close')
    for (const name of ['Penguin', 'Text', 'Winter border']) {
      // A name given as text matches parts of longer names too, so this fits "Add to scene:
      // Penguin" as well; the first visible button in the document is the one pressed.
      await press(app, 'Add to scene')
      await tab(app, 'Pieces')
      await press(app, `Add to scene: ${name}`)
    }
  },
  'piece-place': (app) => app.window.locator('.sceneColumn button[title^="Text"]').click(),
  'piece-text': (app) => tab(app, 'Text'),
  'piece-decorate': (app) => tab(app, 'Decorate'),
  'piece-interactive': (app) => tab(app, 'Interactive'),
  packs: async (app) => {
    await app.openPage('feature-library')
    await press(app, 'Install pack')
    await app.window.getByText('Pack installed and verified').scrollIntoViewIfNeeded()
  },
}

const wanted = chosen(Object.keys(states))
await photographApp('look-library', async ({ app, take }) => {
  await app.pair()
  await app.window.setViewportSize({ width: 1280, height: 800 })
  await app.openPage('overlay-editor')
  await app.window.getByText('Project preview ready').waitFor()
  for (const [name, reach] of Object.entries(states)) {
    await reach(app)
    if (wanted.includes(name)) await take(name, 1200)
  }
})
