/*
 * Writes chat lines through the running app and watches what a separate browser page, opened at
 * the widget's own address, shows of them. The tests share that page and run in order: lines of an
 * earlier test are still there in a later one, and the test that hides the chat has to come after
 * those that look at it. The last test needs no page and reads the built style sheets instead.
 */
import { glob, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { out } from '../scripts/bundles.ts'
import { openBrowser } from '../scripts/open-browser.ts'
import { type RunningApp, startRunningApp } from '../scripts/running-app.ts'
import { forgetNewerWays, newerStyles } from './older-browser.ts'

let app: RunningApp
let browser: Browser
let source: Page

beforeAll(async () => {
  app = await startRunningApp()
  browser = await openBrowser()
  // Both settings come before the first line is written, because the first test expects a line of
  // advertising to be held back.
  await app.hand({ do: 'set', path: 'profile.moderation.mode', value: 'automatic' })
  await app.hand({ do: 'set', path: 'profile.moderation.blockLinks', value: true })
  await app.pair()
  await app.readChats('twitch')
  await app.openPage('community')
  source = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
  // An init script runs before the scripts of the page, but only on pages loaded after it was
  // added, so it precedes goto.
  await source.addInitScript(forgetNewerWays)
  await source.goto(String(await app.window.locator('#chatWidgetUrl').getAttribute('href')))
})
afterAll(async () => {
  await browser.close()
  await app.close()
})

const write = (name: string, text: string, roles: string[] = []) =>
  app.hand({ do: 'chat', platform: 'twitch', name, text, roles })
/**
 * Matches part of the text, so the words of one line should not occur in another that a test tells
 * apart from it.
 */
const row = (text: string) => source.locator('.row', { hasText: text })

/**
 * Asks for the state over HTTP, which shows what is sent to a page and not just what the page
 * draws.
 */
async function told(query: string): Promise<Record<string, unknown>> {
  const answer = await fetch(`${app.overlayOrigin}/studio-state?${query}`)
  return (await answer.json()) as Record<string, unknown>
}

test('the audience sees what viewers write, and nothing else of it', async () => {
  await write('Ada', '<b>Hello</b>', ['moderator'])
  // The tags have to be found as text: had the browser taken them as markup, the row would read
  // only Hello.
  await row('<b>Hello</b>').waitFor()
  await write('Promo', 'free stream upgrades at growfast com')
  await write('Ben', 'Something rude')
  await row('Something rude').waitFor()
  // Counting at once would prove little. Ben wrote after Promo, and his line is already there.
  expect(await row('growfast').count()).toBe(0)

  const { chat } = await told('project=live&format=landscape&live=chat')
  const shown = { id: expect.any(String), platform: 'twitch', authorName: 'Ben', message: 'Something rude' }
  // toEqual also fails on extra fields, so a role or any other detail sent along would show up
  // here.
  expect((chat as object[]).at(-1)).toEqual(shown)
  expect(await told('project=live&format=landscape')).not.toHaveProperty('chat')

  await app.hand({ do: 'remove', platform: 'twitch', name: 'Ben' })
  await row('Something rude').waitFor({ state: 'detached' })
  expect(await row('<b>Hello</b>').count()).toBe(1)
})

test('a long name ends before the edge of a chat that leaves room to a giveaway’s wheel', async () => {
  const chat = source.locator('.chat')
  await chat.evaluate((list) => Object.assign(list.style, { padding: '0 12% 0 0' }))
  await write('xX_DarkSniper_2009_Xx', 'again')
  const line = row('again')
  await line.waitFor()
  const [name, words] = await Promise.all(['.name', '.words'].map((part) => line.locator(part).boundingBox()))
  // The right edge of the name may pass that of the words by less than 12 pixels.
  expect(name!.x + name!.width).toBeLessThan(words!.x + words!.width + 12)
  await chat.evaluate((list) => Object.assign(list.style, { padding: '' }))
})

test('a tall picture has room for what two viewers say, and for their names', async () => {
  const tall = await browser.newPage({ viewport: { width: 1080, height: 1920 } })
  await tall.goto(`${app.overlayOrigin}/browser/foreground/live?format=portrait`)
  await write('mara_codes', 'that jump was insane')
  await write('PixelPetra_2009', 'do it again')
  await tall.locator('.row', { hasText: 'do it again' }).waitFor()
  // Rows marked as past are left out, so lines of the tests before do not count.
  expect(await tall.locator('.row:not(.past)').allTextContents()).toEqual([
    'mara_codes · that jump was insane',
    'PixelPetra_2009 · do it again',
  ])
  const name = tall.locator('.name', { hasText: 'PixelPetra_2009' })
  // A clipped name is wider inside than its box. Zero means that nothing of it is cut off.
  expect(await name.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
  await tall.close()
})

test('a border grows with the chat that it surrounds', async () => {
  await source.locator('.chatBox').evaluate((box) => box.setAttribute('data-qiv-border', 'solid'))
  // Not awaited here: the animation begins only with the line written below, so waiting now would
  // never end.
  const growing = source.evaluate(
    () =>
      new Promise<unknown>((done) => {
        const look = () => {
          const frames = document.getAnimations().map(({ effect }) => effect as KeyframeEffect)
          // An effect without a transform gives the text "undefined", which does not match.
          const growth = frames.filter((effect) => String(effect.getKeyframes()[0]?.transform).startsWith('scaleY'))
          // Looks again in every frame, since a finished animation may no longer be listed.
          if (growth.length === 0) requestAnimationFrame(look)
          else done(growth.map(({ pseudoElement }) => pseudoElement))
        }
        look()
      }),
  )
  await write(
    'Ada',
    'Which brush is that? It looks like the one with which you drew the cat, but much softer and wider',
  )
  // null stands for the element itself, so the box and its ::after both have to grow.
  expect(await growing).toEqual([null, '::after'])
})

test('the creator changes its look and takes it off the stream', async () => {
  await app.window.locator('#chatWidgetTheme').selectOption('neon')
  await source.locator('.chat.neon').waitFor()
  await app.window.locator('#chatWidgetEnabled').click()
  await source.locator('.chat').waitFor({ state: 'hidden' })
})

test('the pages for the streaming software have no styles that an older browser drops', async () => {
  const sheets: Record<string, string[]> = {}
  for await (const name of glob('*.css', { cwd: join(out, 'overlay') })) {
    sheets[name] = newerStyles(await readFile(join(out, 'overlay', name), 'utf8'))
  }
  // Without this line an empty folder would pass, because no sheets also means no findings.
  expect(sheets).toMatchObject({ 'foreground-page.css': [] })
  expect(Object.values(sheets).flat()).toEqual([])
})
