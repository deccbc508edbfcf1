import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { buildAll } from './build.ts'
import { root } from './bundles.ts'
import { startRunningApp } from './running-app.ts'

/**
 * Takes pictures of all that listens and answers: `npm run script look-voice.ts`. They land in .run/look-voice.
 */

const sizes = [
  { width: 1280, height: 800 },
  { width: 1920, height: 1080 },
]
const folder = join(root, '.run', 'look-voice')
await mkdir(folder, { recursive: true })
await buildAll()
const app = await startRunningApp()
const { window, hand } = app

async function takePictures(name: string): Promise<void> {
  for (const size of sizes) {
    await window.setViewportSize(size)
    await window.waitForTimeout(300)
    await window.screenshot({ path: join(folder, `${name}-${size.width}.png`) })
  }
}

try {
  await app.pair()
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
  await takePictures('automation')
  await window.locator('#interactionCard').scrollIntoViewIfNeeded()
  await takePictures('automation-answers')
  await window.locator('#interactionActivityCard').scrollIntoViewIfNeeded()
  await takePictures('automation-log')
  await app.openPage('voice-command-guide')
  await takePictures('guide')
  await app.openPage('live')
  const questions = [
    ['twitch', 'Ada', 'What time do you stream tomorrow?'],
    ['kick', 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk', 'Which keyboard do you use for this game?'],
    ['twitch', '夜狐 Fox', 'Will there ever be a second part of Honorificabilitudinitatibusquestionably?'],
  ]
  for (const [platform, name, text] of questions) await hand({ do: 'chat', platform, name, text })
  await window.getByText('Waiting for your answer or approval').waitFor({ state: 'attached' })
  await takePictures('live')
  await window.locator('#questionQueueCard').scrollIntoViewIfNeeded()
  await takePictures('questions')
  await window.locator('#liveMicrophone').click()
  await window.getByRole('button', { name: 'Live Mode' }).click()
  await window.getByRole('button', { name: 'Full app ↗' }).waitFor()
  await window.setViewportSize({ width: 520, height: 1080 })
  await window.waitForTimeout(500)
  await window.screenshot({ path: join(folder, 'compact.png') })
} finally {
  await app.close()
}
console.log(`The pictures are in ${folder}.`)
