/*
 * Turns functions of time into video files. For each moment a drawing is made as SVG text, a
 * browser page takes its picture, and the picture goes straight into the input of an FFmpeg
 * process, so no pictures are stored on disk. Each film has its own page and its own FFmpeg, which
 * lets the chosen ones run at the same time. The clips are listed last, when the files are written
 * and the browser is closed.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser } from 'playwright-core'
import { root } from './bundles.ts'
import { banner, bannerSize } from './extra-life-media/banner.ts'
import { BREAK_REPEATS, breaks } from './extra-life-media/breaks.ts'
import { donationCard, ENTERS, LEAVES, REPEATS } from './extra-life-media/donation-card.ts'
import { clipFolder, listClips } from './extra-life-media/list-clips.ts'
import { WINGS_SECONDS, wings } from './extra-life-media/wings.ts'
import { openBrowser } from './open-browser.ts'

/**
 * Draws the clips and banners of the Extra Life look, which stand in until its owner's own files lie in their place:
 * `npm run script draw-extra-life-media.ts`. It needs this computer's FFmpeg. After putting in other files, run
 * `npm run script list-extra-life-media.ts`.
 */

const RATE = 30
const fileOf = (name: string) => join(clipFolder, name)

/** Takes pictures of drawings, each drawing once. */
async function openStudio(browser: Browser, type: 'png' | 'jpeg') {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
  const font = 'node_modules/@fontsource/atkinson-hyperlegible/files/atkinson-hyperlegible-latin-700-normal.woff2'
  const letters = await readFile(join(root, font), 'base64')
  await page.setContent(
    `<style>@font-face { font-family: 'Atkinson Hyperlegible'; font-weight: 700; src: url(data:font/woff2;base64,${letters}) } body { margin: 0; font: 700 1px 'Atkinson Hyperlegible' } svg { display: block }</style>x`,
  )
  // The x in the page is set in this font, which makes the browser load it. Without the wait, the
  // first pictures could be taken with another font.
  await page.evaluate(() => document.fonts.ready.then(() => {}))
  const taken = new Map<string, Buffer>()
  // The SVG text itself is the key, so a loop is photographed once as long as it gives exactly the
  // same text again. Calls share one page and have to follow each other: a second drawing put in
  // before the screenshot would replace the first.
  return async (drawing: string): Promise<Buffer> => {
    const known = taken.get(drawing)
    if (known) return known
    // Only the body is replaced. The style with the font sits in the head and stays.
    await page.evaluate((content) => {
      document.body.innerHTML = content
    }, drawing)
    const options = type === 'png' ? { type, omitBackground: true } : { type, quality: 96 }
    const picture = await page.screenshot(options)
    taken.set(drawing, picture)
    return picture
  }
}

/** Hands FFmpeg one picture after the other. */
async function film(name: string, rate: string, pictures: AsyncIterable<Buffer>, options: string): Promise<void> {
  // The pictures are input 0, so a sound that options adds is input 1. Options are split at
  // spaces, and no single value may contain one.
  const given = ['-y', '-v', 'error', '-f', 'image2pipe', '-framerate', rate, '-i', '-']
  const encoder = spawn('ffmpeg', [...given, ...options.split(' ').filter(Boolean), fileOf(name)], {
    stdio: ['pipe', 'inherit', 'inherit'],
  })
  for await (const picture of pictures) {
    // When FFmpeg is slower than the browser, write answers false. Waiting for drain keeps the
    // pictures from piling up in memory.
    if (!encoder.stdin.write(picture)) await once(encoder.stdin, 'drain')
  }
  // The end of the input tells FFmpeg that no picture follows. Without it, close would never come.
  encoder.stdin.end()
  const [code] = await once(encoder, 'close')
  if (code !== 0) throw new Error(`FFmpeg could not write ${name}.`)
  console.log(name)
}

/** So many pictures that each lasts about a thirtieth of a second, and all of them together exactly as long as asked. */
function rateFor(seconds: number): { count: number; rate: string } {
  // 5.022 seconds make 150.66 pictures, rounded to 151. The rate 151000/5022 then lets these 151
  // last 5.022 seconds. The fraction stays whole numbers, so nothing is lost in rounding it.
  const count = Math.round(seconds * RATE)
  return { count, rate: `${count * 1000}/${Math.round(seconds * 1000)}` }
}

/**
 * The pixel format with an a keeps transparency, which needs alternate reference frames switched
 * off in this encoder. A bit rate of 0 leaves the quality to crf.
 */
const clear = '-c:v libvpx-vp9 -pix_fmt yuva420p -b:v 0 -crf 34 -row-mt 1 -auto-alt-ref 0'

async function drawDonation(browser: Browser, name: string, seconds: number): Promise<void> {
  const take = await openStudio(browser, 'png')
  const { count, rate } = rateFor(seconds)
  const entering = Math.round(ENTERS * RATE)
  const leaving = Math.round(LEAVES * RATE)
  async function* pictures() {
    for (let index = 0; index < count; index += 1) {
      const left = count - 1 - index
      // With 23 pictures to enter and 18 to leave, this is 0 at the first picture, 1 from index
      // 23, and falls over the last 18 back to 0 at the very last. The smallest of the three wins.
      const entered = Math.min(1, index / entering, left / leaving)
      // Counts from the moment the card is in place, so it is negative during the entrance. Then
      // it starts over every 60 pictures: index 101 gives the same drawing as index 41, and the
      // studio answers from what it has.
      const moved = ((index - entering) % (REPEATS * RATE)) / RATE
      const thrown = Math.min(1, Math.max(0, (index - 5) / 36))
      yield await take(donationCard({ entered, seconds: moved, thrown }))
    }
  }
  await film(name, rate, pictures(), `${clear} -an`)
}

/** The picture, and beside it what of it is seen: that is how streaming software takes a transition. */
async function drawWings(browser: Browser): Promise<void> {
  const take = await openStudio(browser, 'png')
  const { count, rate } = rateFor(WINGS_SECONDS)
  async function* pictures() {
    for (let index = 0; index < count; index += 1) yield await take(wings((index / count) * WINGS_SECONDS))
  }
  const chime = [0, 0.11, 0.22, 0.36]
    .map((start, index) => {
      const pitch = [523.25, 659.25, 783.99, 1046.5][index]
      // Time since the note began, held at 0 before that. The factor min(1,45*since) makes the
      // note silent until its start and lets it swell within 1/45 second, which avoids a click.
      const since = `max(0,t-${0.12 + start})`
      return `0.11*sin(2*PI*${pitch}*t)*exp(-3.2*${since})*min(1,45*${since})`
    })
    .join('+')
  const graph =
    '[0:v]format=yuva420p,split[a][b];[b]alphaextract,format=yuva420p[matte];[a][matte]hstack[picture];[1:a]afade=t=out:st=1.7:d=0.5[sound]'
  // An encoder adds a few milliseconds.
  const sound = `-f lavfi -t ${WINGS_SECONDS - 0.05} -i aevalsrc=${chime.replaceAll(',', '\\,')}:s=48000`
  const wanted = `${sound} -filter_complex ${graph} -map [picture] -map [sound]`
  await film(
    'Stinger-EL-Wings-1080.webm',
    rate,
    pictures(),
    `${wanted} ${clear} -c:a libvorbis -q:a 4 -t ${WINGS_SECONDS}`,
  )
}

async function drawBreak(browser: Browser, number: number): Promise<void> {
  const take = await openStudio(browser, 'jpeg')
  const draw = breaks[number - 1]!
  async function* pictures() {
    // 540 pictures are written, but the time starts over after 180, so each drawing is
    // photographed once and filmed three times.
    for (let index = 0; index < 18 * RATE; index += 1) yield await take(draw((index % (BREAK_REPEATS * RATE)) / RATE))
  }
  const options = '-c:v libx264 -preset slow -crf 25 -pix_fmt yuv420p -movflags +faststart -an'
  await film(`Extra-Life-Commercial-Break-${number}.mp4`, String(RATE), pictures(), options)
}

async function drawBanner(browser: Browser, name: string, drawing: string): Promise<void> {
  const page = await browser.newPage({ viewport: bannerSize })
  await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${drawing}`)
  await writeFile(fileOf(name), await page.screenshot({ omitBackground: true }))
}

await mkdir(clipFolder, { recursive: true })
const browser = await openBrowser()
/**
 * These are functions so that nothing is drawn before the choice below. Without words on the
 * command line all are chosen; a name that isn't a key here chooses nothing.
 */
const drawings: Record<string, () => Promise<unknown>> = {
  banners: () =>
    Promise.all([
      drawBanner(browser, 'Extra-Life-Overlay---top-dark-blue-40-.png', banner('#0d3a52', 0.4, '#ffffff')),
      drawBanner(browser, 'Extra-Life-Overlay---top-light-blue-75-.png', banner('#8fd3e6', 0.75, '#ffffff')),
    ]),
  'donation-5': () => drawDonation(browser, 'DonoAlert-5s.webm', 5.022),
  'donation-10': () => drawDonation(browser, 'DonoAlert-10s.webm', 10.043),
  'donation-15': () => drawDonation(browser, 'DonoAlert-15s.webm', 15.032),
  wings: () => drawWings(browser),
  'break-1': () => drawBreak(browser, 1),
  'break-2': () => drawBreak(browser, 2),
  'break-3': () => drawBreak(browser, 3),
  'break-4': () => drawBreak(browser, 4),
}
const wanted = process.argv.slice(2)
const chosen = Object.entries(drawings).filter(([name]) => wanted.length === 0 || wanted.includes(name))
await Promise.all(chosen.map(([, draw]) => draw()))
await browser.close()
await listClips()
