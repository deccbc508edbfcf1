import { ChildPrograms } from '../../../base/core/main/index.ts'

const LIMIT_MS = 20_000
const MOST_OUTPUT = 2_000_000
const MOST_WORDS = 16_000
/** So long a program may take to finish its file when it is stopped. */
const GOODBYE_MS = 5000
const progressKeys = ['frame', 'fps', 'speed', 'out_time_us', 'drop_frames', 'dup_frames']

const programs = new ChildPrograms()

export type ProgressFields = Record<string, string>

/** Shows the prepared scene with this number in a program that is recording. */
export type SceneControl = (index: number) => void

export interface ExecuteOptions {
  timeoutMs?: number
  signal?: AbortSignal
  onProgress?(progress: ProgressFields): void
  onDiagnosticLine?(line: string): void
  onControl?(control: SceneControl): void
}

export interface ExecutionResult {
  code: number | null
  /** Why it never ran. */
  error: string | null
  timedOut: boolean
  canceled: boolean
  elapsedMs: number
  stdout: string
  diagnostic: string
  progress: ProgressFields
}

/** A creator's name may stand in the path of their folder. */
export function sanitize(text: string): string {
  return text.replace(/[a-z]:\\users\\[^\\\s]+/gi, '%USERPROFILE%')
}

export function isSceneIndex(index: unknown): index is 0 | 1 {
  return index === 0 || index === 1
}

/** Passes complete lines on. Of one that goes on, only the end is kept. */
function lineReader(each: (line: string) => void) {
  let unfinished = ''
  return (text: string) => {
    const lines = (unfinished + text).split('\n')
    unfinished = lines.pop()!.slice(-MOST_WORDS)
    lines.forEach(each)
  }
}

/** Runs an FFmpeg or ffprobe to its end. It never throws: the result says how it went. */
export async function execute(
  program: string,
  words: readonly string[],
  options: ExecuteOptions = {},
): Promise<ExecutionResult> {
  const { timeoutMs = LIMIT_MS, signal, onProgress, onDiagnosticLine, onControl } = options
  const begun = performance.now()
  const result = { code: null, error: null, timedOut: false, canceled: false, elapsedMs: 0, stdout: '', progress: {} }
  if (signal?.aborted) {
    return { ...result, error: 'ABORT_ERR', canceled: true, diagnostic: 'Canceled before process launch.' }
  }
  const child = programs.start(program, words, { pipes: ['reads', 'writes', 'writes'] })
  const [input, output, said] = child.pipes
  const progress: ProgressFields = {}
  let stdout = ''
  let diagnostic = ''
  const readProgress = lineReader((raw) => {
    const [, key = '', value = ''] = /^(\w+)=(.*)$/.exec(raw.trim()) ?? []
    if (progressKeys.includes(key)) progress[key] = value
    if (key === 'progress') onProgress?.({ ...progress })
  })
  const readWords = lineReader((line) => onDiagnosticLine?.(sanitize(line)))
  output.setEncoding('utf8').on('data', (text: string) => {
    stdout = (stdout + text).slice(-MOST_OUTPUT)
    readProgress(text)
  })
  said.setEncoding('utf8').on('data', (text: string) => {
    diagnostic = (diagnostic + text).slice(-MOST_WORDS)
    readWords(text)
  })
  onControl?.((index) => {
    if (!isSceneIndex(index) || !input.writable) throw new Error('Invalid or unavailable native scene command.')
    input.write(`cstreamselect@qivscene -1 map ${index}\n`)
  })
  let timedOut = false
  const late = setTimeout(() => {
    timedOut = true
    child.kill()
  }, timeoutMs)
  const cancel = () => void child.end({ words: 'q\n', patience: GOODBYE_MS })
  signal?.addEventListener('abort', cancel, { once: true })
  const { code, fault } = await child.closed
  clearTimeout(late)
  signal?.removeEventListener('abort', cancel)
  return {
    code: code ?? null,
    error: fault ? ((fault as NodeJS.ErrnoException).code ?? fault.name) : null,
    timedOut,
    canceled: signal?.aborted ?? false,
    elapsedMs: Math.round(performance.now() - begun),
    stdout,
    diagnostic: sanitize(diagnostic),
    progress,
  }
}
