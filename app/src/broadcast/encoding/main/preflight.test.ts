/*
 * Tests the way from an installed folder to a usable encoder: reading the manifest, checking files
 * and programs, trying the encoder, and choosing among encoders. The folder is real and temporary,
 * but its files are small texts, and the programs are replaced by an execute function that records
 * its command lines. Failures are recognised by a marker of stage and reason, so the tests also
 * fix how far the preflight got. The files and the manifest are written anew before each test,
 * because some tests spoil them.
 */
import { createHash } from 'node:crypto'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastVideoEncoder } from '../encoders.ts'
import { defaultBroadcastVideoSettings } from '../video-settings.ts'
import { detectBroadcastEncoder } from './encoder-detection.ts'
import { BroadcastLocalDiagnosticError, type PreflightOptions, preflightBroadcastRuntime } from './preflight.ts'
import { bundledBroadcastRuntime } from './runtime-manifest.ts'

const archive = 'ab'.repeat(32)
const names = ['ffmpeg.exe', 'avutil-61.dll', 'ffprobe.exe', 'LICENSE.txt', 'SOURCE-NOTICE.txt', 'COPYING.GPLv3']
const digest = (text: string) => createHash('sha256').update(text).digest('hex')
/**
 * Each file is later written with its own name as content, so the digest of the name is the digest
 * of the file.
 */
const digests = Object.fromEntries(names.map((name) => [name, digest(name)]))
let folder = ''

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'qiv-runtime-'))
})
afterAll(() => rm(folder, { recursive: true, force: true }))
beforeEach(async () => {
  for (const name of names) await writeFile(join(folder, name), name)
  await describe({})
})

/**
 * The changes are spread last, so a case replaces whole fields of a valid manifest. A changed
 * files list must therefore repeat the digests it wants to keep.
 */
const describe = (changes: object) =>
  writeFile(
    join(folder, 'manifest.json'),
    JSON.stringify({ version: 1, archiveSha256: archive, files: digests, ...changes }),
  )

const installed = (encoder: BroadcastVideoEncoder = 'h264_amf') =>
  bundledBroadcastRuntime({ folder, archive }, '/videos', encoder)

test('finds the programs, and everything that must be proven with them', async () => {
  const manifest = await installed()
  expect(manifest).toMatchObject({ ffmpeg: { path: join(folder, 'ffmpeg.exe') }, encoder: 'h264_amf' })
  expect(manifest.dependencies).toHaveLength(4)
})

const { 'SOURCE-NOTICE.txt': _, ...withoutNotice } = digests
/**
 * With the six real entries this makes 39. The digests have the proper length, so the case is
 * about the number of files.
 */
const many = Object.fromEntries(Array.from({ length: 33 }, (__, index) => [`${index}.dll`, archive]))

// Every case spoils one field of a valid manifest. The sentences are shared by several faults, so
// they tell the kind of fault and not the exact one.
test.each<[string, object, string]>([
  ['another archive', { archiveSha256: 'cd'.repeat(32) }, 'Tavrin encoder installation is incomplete.'],
  ['a list of files', { files: names }, 'Tavrin encoder installation is incomplete.'],
  ['a missing notice', { files: withoutNotice }, 'Tavrin encoder files or notices are missing.'],
  ['too many files', { files: { ...digests, ...many } }, 'Tavrin encoder files or notices are missing.'],
  [
    'a file from elsewhere',
    { files: { ...digests, '../ffmpeg.exe': archive } },
    'Tavrin encoder installation is invalid.',
  ],
  ['a short digest', { files: { ...digests, 'a.dll': 'ab' } }, 'Tavrin encoder installation is invalid.'],
])('refuses an installation with %s', async (__, changes, sentence) => {
  await describe(changes)
  await expect(installed()).rejects.toThrow(sentence)
})

test('accepts no encoder before a release has chosen its archive', async () => {
  await describe({ archiveSha256: '' })
  await expect(bundledBroadcastRuntime({ folder, archive: '' }, '/videos', 'h264_amf')).rejects.toThrow('incomplete')
})

/** Programs that answer as the real ones do. A trial goes on until its signal says stop, or as `trial` says. */
function tools({ probe = '9', trial = async (_index: number, _signal: AbortSignal) => '' } = {}) {
  const runs: string[] = []
  let trials = 0
  const execute: PreflightOptions['execute'] = async (program, words, signal) => {
    // Recorded before any answer, so a run that fails is counted, too, and an empty list proves
    // that nothing was started.
    runs.push(words.join(' '))
    if (words.includes('-version'))
      return program.includes('ffprobe') ? `ffprobe version ${probe} (c)` : 'ffmpeg version 9 (c)'
    // Both names are listed, so h264_amf, which installed() chooses by default, gets past the list
    // and on to its trial.
    if (words.includes('-encoders')) return ' V....D h264_amf   AMD\n V....D h264_qsv   Intel\n'
    // Trials are numbered in the order in which they start, which lets a test fail a certain one.
    return trial(trials++, signal)
  }
  return { runs, execute, trials: () => runs.filter((run) => run.includes('lavfi')) }
}

/**
 * Never resolves, and hears only an abort that is still to come: with a signal that was aborted
 * before, it would wait for ever.
 */
const stopped = (signal: AbortSignal) =>
  new Promise<never>((_resolve, reject) => signal.addEventListener('abort', () => reject(signal.reason)))

test('tries the encoder with the very settings of the stream', async () => {
  const { trials, execute } = tools()
  const settings = { ...defaultBroadcastVideoSettings(), resolution: 720, fps: 60, portraitKbps: 3500 } as const
  const manifest = { ...(await installed()), videoSettings: settings }
  const verified = await preflightBroadcastRuntime(manifest, {
    execute,
    platform: 'win32',
    canvases: ['landscape', 'portrait'],
  })
  expect(verified).toMatchObject({ encoder: 'h264_amf', outputRoot: '/videos', videoSettings: settings })
  // Relies on the trials starting in the order of the canvases.
  const [landscape, portrait] = trials()
  expect(landscape).toContain('color=size=1280x720:rate=60,format=bgra')
  expect(landscape).toContain(
    '-pix_fmt nv12 -c:v h264_amf -usage ultralowlatency -quality speed -rc cbr -bf 0 -vf scale=1280:720:flags=bilinear -b:v 6000k',
  )
  // Three seconds at 60 pictures a second are 180 pictures.
  expect(landscape).toContain('-t 3 -frames:v 180')
  // The portrait trial swaps the sides, 720 by 1280, and takes its own bit rate from the settings.
  expect(portrait).toContain('scale=720:1280:flags=bilinear -b:v 3500k')
})

/**
 * Belongs to the one case that stops. It stays aborted afterwards, so another case can't use it
 * again.
 */
const stop = new AbortController()
const canvases = (count: number): BroadcastCanvas[] => Array.from({ length: count }, () => 'landscape')

// The marker names the stage, then the reason. A numeric code such as 3 means that the program ran
// and exited, a text such as EACCES that it never started. The version case fails because ffprobe
// reports 8 where ffmpeg reports 9.
test.each<[string, Partial<PreflightOptions>, Parameters<typeof tools>[0], string]>([
  ['another system', { platform: 'linux' }, {}, 'manifest:unsupported-platform'],
  ['seven outputs', { canvases: canvases(7) }, {}, 'manifest:invalid-manifest'],
  ['tools that do not belong together', {}, { probe: '8' }, 'version:tool-version'],
  ['an encoder that exits', {}, { trial: () => Promise.reject({ code: 3 }) }, 'generated-probe:process-exit'],
  [
    'a program that may not run',
    {},
    { trial: () => Promise.reject({ code: 'EACCES' }) },
    'generated-probe:process-launch',
  ],
  [
    'a stop',
    { signal: stop.signal },
    {
      trial(__, signal) {
        // The listener must be in place before the abort in the next line, or the trial would
        // never hear of it.
        const ended = stopped(signal)
        stop.abort()
        return ended
      },
    },
    'generated-probe:cancelled',
  ],
])('fails at %s', async (__, options, programs, marker) => {
  const { execute, runs } = tools(programs)
  // The options come last, so a case can replace the platform.
  const run = preflightBroadcastRuntime(await installed(), { platform: 'win32', execute, ...options })
  await expect(run).rejects.toThrow(`[QIV_BROADCAST_LOCAL:1:${marker}]`)
  // What is wrong with the request itself must be found before any program is started.
  if (marker.startsWith('manifest')) expect(runs).toEqual([])
})

test('runs nothing when a single byte of a file was changed', async () => {
  const manifest = await installed()
  // The new text is as long as the old one, so the size gives nothing away. The manifest was read
  // before the change, so the preflight has to hash the file itself.
  await writeFile(join(folder, 'avutil-61.dll'), 'avutil-61.dlm')
  const { execute, runs } = tools()
  const run = preflightBroadcastRuntime(manifest, { platform: 'win32', execute })
  await expect(run).rejects.toThrow('[QIV_BROADCAST_LOCAL:1:binary:hash-mismatch]')
  expect(runs).toEqual([])
})

test('the first trial that fails ends the others, and is the one that is told', async () => {
  let ended = 0
  const trial = async (index: number, signal: AbortSignal) => {
    // The other two trials end only by their signal. If the trials ran one after another, the
    // first would wait for ever and this one would never start.
    if (index === 1) throw { code: 7 }
    return stopped(signal).finally(() => {
      ended += 1
    })
  }
  const { execute } = tools({ trial })
  const run = preflightBroadcastRuntime(await installed(), {
    platform: 'win32',
    execute,
    canvases: ['landscape', 'portrait', 'landscape'],
  })
  await expect(run).rejects.toMatchObject({ diagnostic: { canvas: 'portrait', exitCode: 7 } })
  // By the time the failure is told, both other trials must have ended. Their own errors must not
  // take the place of exit code 7.
  expect(ended).toBe(2)
})

/**
 * Builds the two failures that concern one encoder alone, after which the search may go on to the
 * next.
 */
const missing = (stage: 'encoder-list' | 'generated-probe', encoder: BroadcastVideoEncoder) =>
  new BroadcastLocalDiagnosticError({
    version: 1,
    stage,
    reason: stage === 'encoder-list' ? 'encoder-unavailable' : 'process-exit',
    encoder,
  })

test.each<[string, BroadcastVideoEncoder | undefined, boolean, string[], object]>([
  ['a graphics card before the processor', 'h264_nvenc', true, ['h264_amf', 'h264_nvenc'], { software: false }],
  ['the processor last', 'h264_mf', true, ['h264_amf', 'h264_nvenc', 'h264_qsv', 'h264_mf'], { software: true }],
  ['none', undefined, false, ['h264_amf', 'h264_nvenc', 'h264_qsv'], { diagnostic: { encoder: 'h264_qsv' } }],
])('finds %s', async (__, working, software, order, result) => {
  const tried: string[] = []
  const probe = async (encoder: BroadcastVideoEncoder) => {
    tried.push(encoder)
    // Attempts 1 and 3 fail at the list, attempts 2 and 4 at the trial, so the search must go on
    // after either kind.
    if (encoder !== working) throw missing(tried.length % 2 ? 'encoder-list' : 'generated-probe', encoder)
  }
  // An error is turned into a value, so the case that finds nothing is compared like the others:
  // it must bring the diagnostic of the last encoder tried, h264_qsv.
  const found = detectBroadcastEncoder(probe, new AbortController().signal, { software }).catch((error) => error)
  expect(await found).toMatchObject(result)
  expect(tried).toEqual(order)
})

test('looks for no other encoder when the installation itself is at fault', async () => {
  const diagnostic = { version: 1, stage: 'binary', reason: 'hash-mismatch', encoder: 'h264_amf' } as const
  let tried = 0
  const probe = async () => {
    tried += 1
    throw new BroadcastLocalDiagnosticError(diagnostic)
  }
  // Software is allowed, so further encoders would be left to try. A wrong hash would spoil them
  // as well, and the search must end after one.
  const run = detectBroadcastEncoder(probe, new AbortController().signal, { software: true })
  await expect(run).rejects.toMatchObject({ diagnostic })
  expect(tried).toBe(1)
})
