import { photographApp } from './look/app-pictures.ts'

/** Takes pictures of the feature library, the place for questions and a tour. They land in .run/look-guides. */

await photographApp('look-guides', async ({ app, take }) => {
  const { window } = app
  const press = (name: string) => window.getByRole('button', { name, exact: true }).first().click()
  await app.openPage('command')
  await app.pair()
  await app.openPage('feature-library')
  await take('library', 8000)
  await window.locator('#featureLibraryItems > :last-child').scrollIntoViewIfNeeded()
  await take('library-end', 6000)
  await press('Ask Tavrin')
  await take('guide')
  await press('Ask my viewers a question')
  await take('tour')
})
