/*
 * Runs the performance measures named on the command line, or the whole table when no name is
 * given, and prints a line for each beside the figure wanted of it. Each entry wraps a function
 * from the bench folder and turns its figures into text, so the code below the table treats them
 * alike. Names are checked first, then the build runs, then the measures follow one after another,
 * because two at once would compete for the same processor. Nothing compares a result with its
 * wanted figure, so a miss leaves the exit code as it is.
 */
import { alertPaint } from './bench/alert-paint.ts'
import { broadcastOutput, broadcastOutputText } from './bench/broadcast-output.ts'
import { busyEvening, busyEveningText } from './bench/busy-evening.ts'
import { chatDeliveryFigures } from './bench/chat-delivery.ts'
import { chatFeedFigures, chatFeedText } from './bench/chat-feed.ts'
import { editorCanvas } from './bench/editor-canvas.ts'
import { framePumpRatio } from './bench/frame-pump.ts'
import { fullScene, fullSceneText } from './bench/full-scene.ts'
import { idleSources, idleSourcesText } from './bench/idle-sources.ts'
import { idleWindow } from './bench/idle-window.ts'
import { openBusyLiveScreen } from './bench/live-screen.ts'
import { mainThreadInRaid, mainThreadText } from './bench/main-thread.ts'
import { overlayServerRatio } from './bench/overlay-server.ts'
import { previewEdit } from './bench/preview-edit.ts'
import { projectPages, projectPagesText } from './bench/project-pages.ts'
import { settingsSaves } from './bench/settings-saves.ts'
import { sixOutputs } from './bench/six-outputs.ts'
import { speechGap } from './bench/speech-gap.ts'
import { startUpRatio } from './bench/start-up.ts'
import { streamReportFigures } from './bench/stream-report.ts'
import { buildAll } from './build.ts'

/**
 * One row of the table. The name doubles as the word that picks the measure on the command line,
 * so it has to be unique and free of spaces to be typed easily.
 */
interface Measure {
  /** That of its file. */
  name: string
  what: string
  /**
   * Free text, printed in brackets behind the result. Changing a limit here changes what the
   * reader sees and nothing else.
   */
  wanted: string
  /**
   * Resolves to the finished text with its units. A rejection is not caught below, so it ends the
   * whole run and the measures after it do not start.
   */
  run(): Promise<string>
}

/** Each figure is a ratio or a difference within one run, so that a busy machine changes it little. */
const measures: Measure[] = [
  {
    name: 'start-up',
    what: 'Start until the window is ready, against Chromium opening an empty page',
    wanted: 'at most 1.6',
    // Rounding happens here, for print: 1.604 appears as 1.60, so a value just over the limit can
    // look as if it met it.
    run: async () => (await startUpRatio()).toFixed(2),
  },
  {
    name: 'overlay-server',
    what: 'Small answer of the overlay server, against a bare Node.js server',
    wanted: 'at most 1.2',
    run: async () => (await overlayServerRatio()).toFixed(2),
  },
  {
    name: 'settings-saves',
    what: '10,000 saves of the settings in a row',
    wanted: 'none lost, no file left over',
    async run() {
      const { lost, strayFiles } = await settingsSaves()
      return `${lost} lost, ${strayFiles} left over`
    },
  },
  {
    name: 'chat-delivery',
    what: 'Chat line from the service to the window, beyond the wait between two polls',
    wanted: 'at most 5 ms',
    // The figures also hold a ratio to a bare request, which is left out here and appears when the
    // measure's own file is run.
    run: async () => `${(await chatDeliveryFigures()).milliseconds.toFixed(1)} ms`,
  },
  {
    name: 'stream-report',
    what: 'Counting a chat line in a report of 12 hours with 100,000 lines, its size, and the longest wait of others while 100 such reports are read',
    wanted: 'at most 0.1 ms, 3 MB, and 10 % of the reading',
    // The share of time held up comes as a fraction and is printed as a percentage: 0.1 becomes 10
    // %, the form in which the limit is given.
    async run() {
      const { line, megabytes, heldUp } = await streamReportFigures()
      return `${line.toFixed(3)} ms, ${megabytes.toFixed(1)} MB, and ${(heldUp * 100).toFixed(0)} %`
    },
  },
  {
    name: 'chat-feed',
    what: 'Main window during a minute with 100 chat lines a second',
    wanted: 'no frame held up for over 33 ms, memory flat',
    run: async () => chatFeedText(await chatFeedFigures()),
  },
  {
    name: 'live-screen',
    what: 'The same on the Live screen, while a timer, a goal and a giveaway run',
    wanted: 'no frame held up for over 33 ms, memory flat',
    // Same measure as the entry before it, with another way to open the page. Without an argument
    // it opens the community page, so the two results differ by the screen in front.
    run: async () => chatFeedText(await chatFeedFigures(openBusyLiveScreen)),
  },
  {
    name: 'busy-evening',
    what: 'The main process and the page of the Live screen, while three chats bring two lines a second and everything runs that a creator can switch on',
    wanted:
      'at most 0.7 and 1.3 times a fixed piece of work beside it, which is 3 and 6 % of one core where that takes 4.4',
    // The text function divides both shares by that of the fixed work, which ran at the same time.
    // With 0.03 for the main process and 0.044 for the fixed work it prints 0.68 times and 3.0 %.
    run: async () => busyEveningText(await busyEvening()),
  },
  {
    name: 'editor-canvas',
    what: 'Project editor with 40 things on its canvas: longest work in one go during a drag, and opening it',
    wanted: 'at most 32 ms, and 500 ms beyond its pages',
    async run() {
      const { longest, opening } = await editorCanvas()
      return `${longest.toFixed(0)} ms, and ${opening.toFixed(0)} ms`
    },
  },
  {
    name: 'idle-window',
    what: 'Home while three chats are read and nobody writes',
    wanted: 'drawn at most 20 times a second, never laid out',
    // The drawing rate is rounded to a whole number, but the layouts are printed as they are,
    // since even a single one misses the target.
    async run() {
      const { drawn, layouts } = await idleWindow()
      return `drawn ${drawn.toFixed(0)} times a second, laid out ${layouts} times`
    },
  },
  {
    name: 'speech-gap',
    what: 'Silence between two chat messages that are read aloud',
    wanted: 'under 50 ms',
    run: async () => `${(await speechGap()).toFixed(1)} ms`,
  },
  {
    name: 'alert-paint',
    what: 'Stream alert, from the read that finds it to its first painted frame, without the time it waits for others',
    wanted: 'at most 50 ms',
    run: async () => `${(await alertPaint()).toFixed(0)} ms`,
  },
  {
    name: 'idle-sources',
    what: 'The main process while 50 browser sources have nothing to show',
    wanted: 'at most 4 % of one core',
    run: async () => idleSourcesText(await idleSources()),
  },
  {
    name: 'main-thread',
    what: 'Longest work of the main process in one go while three chats bring 100 lines a second',
    wanted:
      'at most 100 ms, which outside of Electron is a sound on its way, and at most twice a second more than a frame',
    run: async () => mainThreadText(await mainThreadInRaid()),
  },
  {
    name: 'preview-edit',
    what: 'An edit in the window, until the frame that draws it in the private preview begins',
    wanted: 'the next one: at most 1 frame',
    run: async () => `${(await previewEdit()).toFixed(2)} frames`,
  },
  {
    name: 'project-pages',
    what: 'Five pages of 20 projects with 200 media: the main process while nothing changes, and an edit from the read that finds it to its first frame, beyond a bare read and frame',
    wanted: 'under 3 % of one core, at most 50 ms',
    run: async () => projectPagesText(await projectPages()),
  },
  {
    name: 'full-scene',
    what: 'The fullest scene with 40 pieces and 20 moments in ten seconds: script for a frame, and paints while it stands still',
    wanted: 'under 8 ms, and none',
    run: async () => fullSceneText(await fullScene()),
  },
  {
    name: 'frame-pump',
    what: 'Raw pictures of 1920 × 1080 through the broadcaster into FFmpeg, against a bare loop that writes the same bytes',
    wanted: 'at least 0.9',
    run: async () => (await framePumpRatio()).toFixed(2),
  },
  {
    name: 'six-outputs',
    what: 'The main process while a restless scene goes to six platforms, against one platform, and its memory after three such streams against the first',
    wanted: 'at most 1.3 times the work, memory flat',
    // Both figures are multiples of a simpler case, so 1.00 means no extra work and no growth.
    async run() {
      const { work, memory } = await sixOutputs()
      return `${work.toFixed(2)} times the work, memory × ${memory.toFixed(2)}`
    },
  },
  {
    name: 'broadcast-output',
    what: "A full scene of the app's own broadcast in ten seconds, and what the main process works for a picture, against reading and writing the same bytes",
    wanted: 'none repeated, at most 1.3',
    run: async () => broadcastOutputText(await broadcastOutput()),
  },
]

/**
 * The first two arguments are the Node.js program and this script. The loop at the end has a
 * `wanted` of its own, which is the limit of a measure and not this list.
 */
const wanted = process.argv.slice(2)
/**
 * Filtering the table keeps its order, whatever the order of the names typed.
 */
const chosen = measures.filter(({ name }) => wanted.length === 0 || wanted.includes(name))
// An unknown name finds no entry, so fewer are chosen than were asked for: two names with one
// misspelt give 1 < 2. A name given twice ends here as well, because the table holds it once. This
// comes before the build, so a typing error costs no waiting.
if (chosen.length < wanted.length) {
  console.error(`There are these figures: ${measures.map(({ name }) => name).join(', ')}`)
  process.exit(1)
}
await buildAll()
// The line is put together after the measure has finished, so nothing shows while one is running.
for (const { name, what, wanted, run } of chosen) console.log(`${name}. ${what}: ${await run()} (${wanted})`)
// Some measures run parts of the app in this process, which wait for news as they do all evening.
process.exit()
