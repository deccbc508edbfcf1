/*
 * The app is paired and the overlay editor opened, where one wish that can't be met and one that
 * can are typed into a dialog, and the second is applied. A theme in the scene library is then
 * reshaped by several wishes. With `owner`, the run begins with a preview of a viewer reply.
 */
import { photographApp } from './look/app-pictures.ts'

/**
 * Takes pictures of a change that is described in words: `npm run script look-wishes.ts`, and with `owner` as the service's
 * owner sees it. They land in .run/look-wishes, or .run/look-wishes-as-owner.
 */
const asOwner = process.argv.includes('owner')

await photographApp(asOwner ? 'look-wishes-as-owner' : 'look-wishes', async ({ app, take }) => {
  // The role is set before pairing, so that the account already has it when the app connects.
  if (asOwner) await app.hand({ do: 'set', path: 'account.serviceAdministratorRole', value: 'owner' })
  await app.pair()
  if (asOwner) {
    await app.openPage('tavrin-voice')
    await app.window.getByRole('button', { name: 'Try viewer replies' }).click()
    await app.window.getByLabel('What they write').fill('Hello! Which game is this?')
    await app.window.getByRole('button', { name: 'Preview', exact: true }).click()
    await app.window.getByText('Answered in').waitFor()
    await take('reply')
    // Later steps look for a dialog by its role alone, so this one has to be gone by then.
    await app.window.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  }
  await app.openPage('overlay-editor')
  await app.window.getByText('Project preview ready').waitFor()
  await take('editor')
  await app.window.getByRole('button', { name: 'Describe a change' }).click()
  const dialog = app.window.getByRole('dialog')
  await dialog.getByText('Project preview ready').waitFor()
  await take('empty')
  // This sends the wish but doesn't wait for an outcome, so the caller has to wait for whatever
  // the picture needs.
  const ask = async (wish: string) => {
    await dialog.getByRole('textbox').fill(wish)
    await dialog.getByRole('textbox').press('Enter')
  }
  await ask('Make the chat sparkle like a thousand stars and put my poor old cat on the moon')
  await take('unclear')
  await ask(
    'Use the glass theme, move chat to the top right, put the goal at the bottom and give everything a purple border',
  )
  await dialog.getByText('Review the preview').waitFor()
  await take('changed')
  await dialog.getByRole('button', { name: 'Apply' }).click()
  await dialog.getByText('Reviewed design saved.').waitFor()
  await take('applied')
  await dialog.getByRole('button', { name: 'Close' }).click()
  await app.window.getByRole('button', { name: 'Add to scene', exact: true }).click()
  await app.window.getByRole('tab', { name: 'Themes' }).click()
  // The text can match an element and the ones around it, so the button is narrowed down with
  // `last()`.
  const halloween = app.window.locator('#sceneLibrary :is(li, article, section)', { hasText: 'Midnight Halloween' })
  await halloween
    .getByRole('button', { name: /Customize/ })
    .last()
    .click()
  const words = app.window.getByLabel('Describe a look')
  // The wishes follow on from each other: `gentler` means gentler than the look before. One
  // picture is taken after the fourth.
  for (const wish of ['Halloween inspired, purple and orange', 'gentler', 'fewer bats', 'thinner frame']) {
    await words.fill(wish)
    await words.press('Enter')
  }
  await take('halloween')
})
