import { execFileSync, spawnSync } from 'node:child_process'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { bundleAsScript, root } from './bundles.ts'
import { openBrowser } from './open-browser.ts'

/**
 * Renders the built-in alert sounds to .run/sounds and says how loud each one is: `npm run script measure-sounds.ts`.
 * Needs sox. After a change to a pattern, set its level so that the loudness is that of the others.
 */

const RATE = 48_000
const folder = join(root, '.run', 'sounds')

/** Runs in the page; the sounds' module is there as `hosted`. */
async function renderAll(rate: number): Promise<Record<string, number[]>> {
  const { builtInAlertSoundPatterns, scheduleNotes } = (
    globalThis as never as { hosted: typeof import('../app/src/support/alerts/overlay/built-in-alert-sound.ts') }
  ).hosted
  const rendered: Record<string, number[]> = {}
  for (const [name, pattern] of Object.entries(builtInAlertSoundPatterns)) {
    const context = new OfflineAudioContext(1, rate * 2, rate)
    scheduleNotes(context, pattern, 1)
    rendered[name] = [...(await context.startRendering()).getChannelData(0)]
  }
  return rendered
}

/** The loudest third of a second, weighted as ears hear, in decibels below full scale. */
function loudness(file: string): number {
  const weighted = ['highpass', '150', 'treble', '+3', '1500']
  const windows: number[] = []
  for (let start = 0; start < 1; start += 0.1) {
    const words = [file, '-n', ...weighted, 'trim', String(start), '0.3', 'stats']
    const { stderr } = spawnSync('sox', words, { encoding: 'utf8' })
    windows.push(Number(/RMS lev dB\s+(\S+)/.exec(stderr)?.[1]))
  }
  return Math.max(...windows)
}

await mkdir(folder, { recursive: true })
const browser = await openBrowser()
const page = await browser.newPage()
await page.addScriptTag({
  content: await bundleAsScript(join(root, 'app/src/support/alerts/overlay/built-in-alert-sound.ts')),
})
for (const [name, samples] of Object.entries(await page.evaluate(renderAll, RATE))) {
  const raw = join(folder, `${name}.f32`)
  const file = join(folder, `${name}.wav`)
  await writeFile(raw, Buffer.from(new Float32Array(samples).buffer))
  execFileSync('sox', ['-t', 'f32', '-r', String(RATE), '-c', '1', raw, '-b', '16', file])
  const steepest = samples.reduce((most, sample, at) => Math.max(most, Math.abs(sample - (samples[at - 1] ?? 0))), 0)
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  console.log(`${name}: ${loudness(file).toFixed(1)} dB, peak ${peak.toFixed(2)}, steepest step ${steepest.toFixed(3)}`)
}
await browser.close()
