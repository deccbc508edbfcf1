import { access, mkdir, readdir, rename, rm, stat, statfs } from 'node:fs/promises'
import { join } from 'node:path'
import type { ChildPrograms } from '../../../base/core/main/index.ts'
import { quietFfmpeg, type RecordedCanvas } from '../../encoding/main/index.ts'
import { type BroadcastVideoSettings, broadcastVideoProfile } from '../../encoding/video-settings.ts'
import { type BroadcastCanvas, type CanvasSize, canvasSizes, holdsBothCanvases } from '../../shared/canvas.ts'
import type { NativeWorkerRuntime } from './recording-backend.ts'

/** A file is copied and looked through, not encoded anew. A slow disk may take its time all the same. */
const LONGEST_COPY = 60_000
const PREROLL_SECONDS = 1
const HALF_A_PICTURE = 0.008
/** Where each canvas lies in a picture that holds both. */
const areas = {
  landscape: { x: 0, y: 0, ...canvasSizes.landscape },
  portrait: { x: canvasSizes.landscape.width, y: 0, ...canvasSizes.portrait },
}

const UNFINISHED = '.part.mkv'

interface UnfinishedFile {
  file: string
  /** Where the recording goes once it is complete. */
  target: string
}

/** One canvas on its way to the disk. The first second is the encoder's own; it is cut off at the end. */
export interface RecordedFile extends RecordedCanvas, UnfinishedFile {}

export interface SavedRecording {
  output?: string
  valid: boolean
}

/** Such as "2026-12-31 20-05-07", by this computer's clock. */
const momentName = (now: Date) => now.toLocaleString('sv-SE').replaceAll(':', '-')

async function freeName(folder: string, name: string): Promise<string> {
  for (let count = 1; ; count += 1) {
    const free = join(folder, count === 1 ? name : `${name} (${count})`)
    const taken = await Promise.any([`${free}.mkv`, free + UNFINISHED].map((file) => access(file))).then(
      () => true,
      () => false,
    )
    if (!taken) return free
  }
}

/** One file for each canvas of a picture of this size. */
export async function recordedFiles(folder: string, size: CanvasSize): Promise<RecordedFile[]> {
  await mkdir(folder, { recursive: true })
  const moment = `Tavrin ${momentName(new Date())}`
  const dual = holdsBothCanvases(size)
  const single: BroadcastCanvas = size.width > size.height ? 'landscape' : 'portrait'
  const canvases: readonly BroadcastCanvas[] = dual ? ['landscape', 'portrait'] : [single]
  return Promise.all(
    canvases.map(async (canvas) => {
      const name = await freeName(folder, dual ? `${moment} ${canvas}` : moment)
      return { canvas, file: name + UNFINISHED, target: `${name}.mkv`, ...(dual && { area: areas[canvas] }) }
    }),
  )
}

/** What earlier runs of the app have left unfinished. This one may be recording. */
export async function cutFiles(folder: string): Promise<UnfinishedFile[]> {
  const names = (await readdir(folder).catch(() => [])).filter((name) => name.endsWith(UNFINISHED))
  const files = names.map((name) => join(folder, name))
  const changed = await Promise.all(files.map(async (file) => (await stat(file)).mtimeMs))
  return files
    .filter((_, place) => changed[place]! < performance.timeOrigin)
    .map((file) => ({ file, target: `${file.slice(0, -UNFINISHED.length)}.mkv` }))
}

/** Whether the disk takes a recording of this length. While it is completed, it lies there twice. */
export async function hasRoomFor(
  folder: string,
  files: readonly RecordedFile[],
  settings: BroadcastVideoSettings,
  seconds: number,
): Promise<boolean> {
  const kbps = files.reduce((sum, { canvas }) => {
    const { videoKbps, audioKbps } = broadcastVideoProfile(settings, canvas)
    return sum + videoKbps + audioKbps
  }, 0)
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize > kbps * 125 * (seconds + PREROLL_SECONDS) * 2
}

export class RecordingFinisher {
  readonly #runtime: NativeWorkerRuntime
  readonly #programs: Pick<ChildPrograms, 'run'>

  constructor(runtime: NativeWorkerRuntime, programs: Pick<ChildPrograms, 'run'>) {
    this.#runtime = runtime
    this.#programs = programs
  }

  /** Completes the files of a recording that became so many pictures. Whatever plays is kept. */
  async save(files: readonly UnfinishedFile[], pictures: number): Promise<SavedRecording> {
    const lost: SavedRecording = { valid: false }
    const saved = await Promise.all(files.map((file) => this.#saveOne(file, pictures).catch(() => lost)))
    const output = saved.find((file) => file.output)?.output
    return { valid: saved.every(({ valid }) => valid), ...(output && { output }) }
  }

  /** Completes a file of which nobody knows how long it became. */
  async rescue(file: UnfinishedFile): Promise<SavedRecording> {
    // It was being completed when everything ended, so this may be half of it.
    await rm(file.target, { force: true })
    return this.save([file], 1)
  }

  async discard(files: readonly UnfinishedFile[]): Promise<void> {
    await Promise.all(files.map(({ file }) => rm(file, { force: true }).catch(() => {})))
  }

  async #saveOne({ file, target }: UnfinishedFile, pictures: number): Promise<SavedRecording> {
    const cut = await this.#cut(file, target).then(
      () => this.#pictures(target),
      () => 0,
    )
    if (cut >= pictures && cut > 0) {
      await rm(file, { force: true })
      return { valid: true, output: target }
    }
    // With a second too much at its beginning, it is still better than nothing.
    await rm(target, { force: true })
    // Unless there is nothing in it but that second.
    if ((await this.#pictures(file)) <= (this.#runtime.videoSettings?.fps ?? 30) * PREROLL_SECONDS) {
      await rm(file, { force: true })
      return { valid: false }
    }
    await rename(file, target)
    return { valid: false, output: target }
  }

  /** Begins the target with the first picture behind the encoder's own second. */
  async #cut(file: string, target: string): Promise<void> {
    const start = await this.#firstPicture(file)
    const words = [...quietFfmpeg, '-n', '-i', file, '-map', '0', '-c', 'copy', '-ss', start, '-copypriorss', '0']
    await this.#programs.run(this.#runtime.ffmpeg, [...words, '-f', 'matroska', target], { limit: LONGEST_COPY })
  }

  /** Files may begin a little before or after zero, so the key frame at the end of that second is looked up. */
  async #firstPicture(file: string): Promise<string> {
    const listed = await this.#probe(file, '-read_intervals', '%+3', '-show_entries', 'packet=pts_time,flags')
    const [first = 0, ...others] = listed.flatMap((line) => {
      const [time, flags = ''] = line.split(',')
      return flags.startsWith('K') ? [Number(time)] : []
    })
    const start = others.find((time) => time > first + PREROLL_SECONDS - HALF_A_PICTURE)
    if (start === undefined) throw new Error('The recording has no place to begin at.')
    return start.toFixed(3)
  }

  /** 0 for whatever is no film. */
  async #pictures(file: string): Promise<number> {
    const [count = ''] = await this.#probe(file, '-count_packets', '-show_entries', 'stream=nb_read_packets')
    return Number.parseInt(count, 10) || 0
  }

  /** What is found out about a file's picture, line by line. */
  async #probe(file: string, ...words: readonly string[]): Promise<string[]> {
    const asked = ['-v', 'error', '-select_streams', 'v:0', ...words, '-of', 'csv=p=0', file]
    const text = await this.#programs.run(this.#runtime.ffprobe, asked, { limit: LONGEST_COPY }).catch(() => '')
    return text.split(/\r?\n/)
  }
}
