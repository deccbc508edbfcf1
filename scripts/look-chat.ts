/*
 * Photographs the chat widget in each chosen theme with a fixed set of chat scenes. The pages ask
 * the stage's router for their studio state, and the answer is built from the shared object that
 * holds the present theme and scene. The loop at the end changes that object, lets the clocks of
 * the open pages run on and takes their pictures together. Because the pages share one state, a
 * scene must be finished on all of them before the next one is set. The sheets come last, since
 * they are put together from the names of pictures already taken.
 */
import type { Page } from 'playwright-core'
import { json } from '../app/src/base/core/main/index.ts'
import type { ChatWidgetLine } from '../app/src/chat/chat-feed/chat-widget-line.ts'
import { overlayStudioThemes } from '../app/src/stream/overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../app/src/stream/overlay-projects/placed-projects.ts'
import type { OverlayStudioCanvasFormat } from '../app/src/stream/overlay-projects/widget-placement.ts'
import { serveOutputPages } from '../app/src/stream/overlay-widgets/main/output-pages.ts'
import { STUDIO_STATE, studioState } from '../app/src/stream/overlay-widgets/studio-state.ts'
import { chosen } from './look/chosen.ts'
import { startPictureStage } from './look/picture-stage.ts'

/**
 * Takes pictures of the stream's chat widget over a bright and a dark game: `npm run script look-chat.ts [theme …]`.
 * They land in .run/look-chat, with a sheet of all of them for each format.
 */

const emoteHost = 'https://static-cdn.jtvnw.net/emoticons/v2'
/**
 * The emote drawing takes its colour by number modulo 4, so this list has to keep four entries or
 * the divisor must change with it.
 */
const emoteColours = ['#ffcc4d', '#7ee0a1', '#ff8fb1', '#8fc7ff']

/**
 * Draws a face that differs by number: 0 and 3 get a mouth bent upwards, a frown, because their
 * remainder by 3 is zero; 1 and 2 get a smile.
 */
function emote(number: number): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="28" height="28"><circle cx="14" cy="14" r="13" fill="${emoteColours[number % 4]}"/><circle cx="10" cy="11" r="2"/><circle cx="18" cy="11" r="2"/><path d="M8 17q6 ${number % 3 ? 6 : -4} 12 0" fill="none" stroke="#000" stroke-width="2"/></svg>`
}

/** Words in colons become emotes. */
function line(
  platform: ChatWidgetLine['platform'],
  authorName: string,
  message: string,
  role?: ChatWidgetLine['role'],
) {
  // Positions count UTF-16 units and the end is exclusive: in "that jump was insane :wow: :wow:"
  // the emotes span 21 to 26 and 27 to 32. The number counts occurrences within one message, so
  // these two equal words get pictures 0 and 1.
  const emotes = [...message.matchAll(/:\w+:/g)].map(({ 0: name, index }, number) => ({
    start: index,
    end: index + name.length,
    name,
    imageUrl: `${emoteHost}/${number}/default/dark/1.0`,
  }))
  // The id is made of author and text, so one scene must not hold the same message by the same
  // author twice.
  return { id: authorName + message, platform, authorName, message, role, emotes }
}

/**
 * The key order is also the order of the pictures on the sheets. The last scenes but one hold a
 * very long message, once before a short one and once after it.
 */
const scenes: Record<string, ChatWidgetLine[]> = {
  evening: [
    line('kick', 'Oda', 'hi from Oslo'),
    line('twitch', 'mara_codes', 'that jump was insane :wow: :wow:', 'subscriber'),
    line('youtube', 'Jonas Weber', 'How long did you practise this level?'),
    line('twitch', 'NovaPlays', 'Raid in ten minutes, save some snacks for us', 'vip'),
    line('tiktok', 'pixel.petra', '[QIV_VIEWER_JOIN]'),
    line('twitch', 'River', 'Be kind in here, first run today :heart:', 'moderator'),
    line('rumble', 'Old Timer', 'gg'),
  ],
  scripts: [
    line('youtube', 'Z͑ͫ̓a̴l̷g̶o̸', 'H̸̡̪̯ͨ͊̽̅̾̎e̴ comes'),
    line('twitch', '🦊 夜狐 Fox 🌙', '今日も配信ありがとう！', 'subscriber'),
    line('tiktok', 'אורי', 'GG איזה סיבוב! 🎉'),
    line('kick', 'Зоя Иванова', 'Привет, чат! Кто сегодня выигрывает?', 'broadcaster'),
    line('youtube', 'نجمة الليل', 'مساء الخير للجميع، كيف حالكم اليوم؟'),
  ],
  hard: [
    line('kick', 'Ann', 'Honorificabilitudinitatibusquestionably! <b>bold</b>'),
    line('twitch', 'emotewall', ':a: :b: :c: :d: '.repeat(5)),
    line('twitch', 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk', 'hello', 'moderator'),
  ],
  wall: [
    line('youtube', 'essay', 'I have been watching since the very first stream and it is good fun tonight. '.repeat(6)),
    line('twitch', 'last', 'ok', 'subscriber'),
  ],
  essay: [
    line('twitch', 'first', 'ok', 'subscriber'),
    line('youtube', 'essay', 'I have been watching since the very first stream and it is good fun tonight. '.repeat(6)),
  ],
  one: [line('twitch', 'River', 'first!')],
}

const config = readProjects({})
/**
 * Starts without a matching scene, so the chat stays empty until the loop sets one.
 */
const shown = { theme: config.theme as string, scene: '' }
const accents: Record<string, string> = { 'brand-match': '#00b4d8', neon: '#ff2bd6', 'bold-broadcast': '#ff4d2e' }

const stage = await startPictureStage('look-chat', (router) => {
  serveOutputPages(router)
  // Reads the shared theme and scene at the time of the request, so no page has to be reloaded
  // between pictures.
  router.get(STUDIO_STATE, ({ query }) => {
    const state = studioState(config, 'live', query.get('format') as OverlayStudioCanvasFormat)
    const accentColor = accents[shown.theme] ?? config.accentColor
    return json({ config: { ...state, theme: shown.theme, accentColor }, chat: scenes[shown.scene] ?? [] })
  })
})

const sources = await stage.openSources('/browser/foreground/live')
for (const { page } of sources) {
  // Cut at its slashes, an emote's address has the number at index 5, after the scheme, an empty
  // piece, the host and two path pieces. A host constant with more or fewer path pieces would
  // shift that index.
  await page.route(`${emoteHost}/**`, (route) =>
    route.fulfill({ contentType: 'image/svg+xml', body: emote(Number(route.request().url().split('/')[5])) }),
  )
}

async function takePicture(page: Page, name: string): Promise<void> {
  // First the page's own clock moves three seconds so that its timers fire, then real time passes
  // for answers and painting.
  await page.clock.runFor(3000)
  await page.waitForTimeout(400)
  await page.screenshot({ path: stage.fileOf(name) })
  // There is no box when the chat is missing or invisible, and the script then stops with an error
  // here.
  const { x, y, width, height } = (await page.locator('.chatBox').boundingBox())!
  // Leaves 40 pixels around the chat. At x 100 and width 400 the cut runs from 60 to 540; at x 20
  // it starts at 0 and, still 480 wide, ends 60 past the chat.
  const clip = { x: Math.max(x - 40, 0), y: Math.max(y - 40, 0), width: width + 80, height: height + 80 }
  await page.screenshot({ path: stage.fileOf(`${name}-close`), clip })
}

const themes = chosen(overlayStudioThemes)
for (const theme of themes) {
  for (const scene of Object.keys(scenes)) {
    // Changes the object in place, since the route reads this same one.
    Object.assign(shown, { theme, scene })
    await Promise.all(sources.map(({ page, name }) => takePicture(page, `${theme}-${scene}-${name}`)))
  }
}
for (const { format, name } of sources) {
  // These names must be built just as in the loop above, or the sheet would ask for pictures that
  // were not taken.
  const pictures = themes.flatMap((theme) => Object.keys(scenes).map((scene) => `${theme}-${scene}-${name}`))
  await stage.takeSheet(`sheet-${name}`, format === 'landscape' ? 5 : 10, format, pictures)
}
await stage.close()
