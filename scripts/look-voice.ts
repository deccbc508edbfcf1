/*
 * Answers are stored first, then the app is paired, reads two chats and is taken page by page.
 * Questions are sent after that, so the live page has something waiting, and the window is finally
 * switched to its compact form.
 */
import { photographApp } from './look/app-pictures.ts'

/**
 * Takes pictures of all that listens and answers: `npm run script look-voice.ts`. They land in .run/look-voice.
 */

await photographApp('look-voice', async ({ app, take, fileOf }) => {
  const { window, hand } = app
  await app.pair()
  // The keys repeat the first two questions below word for word. The third question has no entry
  // here.
  await hand({
    do: 'set',
    path: 'help',
    value: {
      'What time do you stream tomorrow?': 'Every day at eight in the evening, and on Sundays already at four.',
      'Which keyboard do you use for this game?': 'A small one without a number block.',
    },
  })
  await app.readChats('twitch', 'kick')
  await app.openPage('tavrin-automation')
  await take('automation')
  await window.locator('#interactionCard').scrollIntoViewIfNeeded()
  await take('automation-answers')
  await window.locator('#interactionActivityCard').scrollIntoViewIfNeeded()
  await take('automation-log')
  await app.openPage('voice-command-guide')
  await take('guide')
  await app.openPage('live')
  const questions = [
    ['twitch', 'Ada', 'What time do you stream tomorrow?'],
    ['kick', 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk', 'Which keyboard do you use for this game?'],
    ['twitch', '夜狐 Fox', 'Will there ever be a second part of Honorificabilitudinitatibusquestionably?'],
  ]
  // Sent one at a time, so the questions go out in the order of the list.
  for (const [platform, name, text] of questions) await hand({ do: 'chat', platform, name, text })
  // It is enough that the text is in the page, even if it can't be seen yet.
  await window.getByText('Waiting for your answer or approval').waitFor({ state: 'attached' })
  await take('live')
  await window.locator('#questionQueueCard').scrollIntoViewIfNeeded()
  await take('questions')
  await window.locator('#liveMicrophone').click()
  await window.getByRole('button', { name: 'Live Mode' }).click()
  // This button shows that the compact form has opened, and the window is made narrow after that.
  await window.getByRole('button', { name: 'Full app ↗' }).waitFor()
  await window.setViewportSize({ width: 520, height: 1080 })
  await window.waitForTimeout(500)
  await window.screenshot({ path: fileOf('compact') })
})
