/*
 * Reduces the error output of FFmpeg to a few fixed categories. Chunks are cut into lines, and
 * each line goes two ways: through ordered pattern lists for cause, stage and error, and through a
 * TransportReader that notes how and when the connection broke. The first finding of a kind stays,
 * except that a certificate fault replaces a handshake fault on the same line. The unfinished last
 * line is held and read again as it grows, so finish has to follow the last write for its
 * connection words to count.
 */
import type {
  BroadcastConnectionCause,
  BroadcastEncoderCause,
  BroadcastEncoderError,
  BroadcastEncoderStage,
} from '../../shared/live-words.ts'
import {
  type BroadcastTransportObservationV1,
  broadcastTransportObservation,
  observedMs,
} from '../../shared/transport-observation.ts'

/** The most of a program's words that is held at a time. */
const LONGEST_LINE = 1024

type Words<Category> = readonly (readonly [Category, RegExp])[]

const WRITING = /Error (?:writing|submitting a packet)|av_interleaved_write_frame|Error muxing a packet/i

const stages: Words<BroadcastEncoderStage> = [
  ['output-open', /Error opening output(?: file|s| url)/i],
  ['codec-init', /Error (?:while opening|initializing) encoder|Error initializing output stream/i],
  ['mux-write', WRITING],
]

const IO_ERROR = /Input\/output error|I\/O error/i

const errors: Words<BroadcastEncoderError> = [
  ['io-error', IO_ERROR],
  ['invalid-argument', /Invalid argument/i],
  ['permission-denied', /Permission denied/i],
]

/** One pattern for several phrases: what they say is the same. */
const any = (...phrases: readonly string[]) => new RegExp(phrases.join('|'), 'i')

/**
 * Order matters, because firstOf takes the first entry that matches: a line with both "Server
 * returned 403" and "Connection reset by peer" gives destination-rejected.
 */
const causes: Words<BroadcastEncoderCause> = [
  [
    'destination-rejected',
    any(
      'NetStream\\.Publish\\.(?:BadName|Denied|Rejected|Failed)',
      '(?:Server error:|Server returned|HTTP error).*(?:\\b40[134]\\b|\\b(?:Forbidden|Unauthorized|Access denied|Invalid stream key|Publish denied)\\b)',
      'Server error:.*(?:already publishing|authentication failed|stream key)',
    ),
  ],
  [
    'network',
    any(
      'Connection timed out',
      'Connection refused',
      'Network is unreachable',
      'No route to host',
      'Failed to resolve hostname',
      'Connection reset by peer',
      'RTMP_Connect0.*failed',
      'Error in the (?:pull|push) function',
      '\\bTLS handshake failed\\b',
      '\\bCreating security context failed\\b.*\\(0x800903(?:25|22|28|08)\\)',
    ),
  ],
  [
    'hardware',
    any(
      'CreateComponent\\(AMFVideoEncoder.*?\\).*failed',
      'AMF_(?:OUT_OF_MEMORY|NOT_SUPPORTED|ENCODER_NOT_PRESENT)',
      'MFX_ERR_(?:UNSUPPORTED|DEVICE_FAILED|MEMORY_ALLOC)',
      '\\[h264_(?:amf|nvenc|qsv) *@[^\\]]*\\].*(?:failed|unsupported|not supported|out of memory)',
      '(?:AMF|NVENC|MFX|QSV).*(?:failed to|not supported|no capable devices|not available|out of memory)',
      'OpenEncodeSessionEx failed',
      'No capable devices found',
      'InitializeEncoder failed',
    ),
  ],
]

/**
 * In "Error opening output files" the word boundary rules out " file", so the optional group is
 * skipped and the match ends after "output".
 */
const OPENING = /\bError opening output(?: file|s| url)?\b/gi
/**
 * The same phrases again, with word boundaries and the g flag that matchAll demands. WRITING
 * itself must stay without g: firstOf calls test, and a global pattern would carry its position
 * from one line to the next.
 */
const WRITING_WORD = new RegExp(`\\b(?:${WRITING.source})\\b`, 'gi')
const IO_WORD = new RegExp(`\\b(?:${IO_ERROR.source})\\b`, 'gi')

const CERTIFICATE =
  /\bcertificate (?:verify|verification) failed\b|\bhostname mismatch\b|\bcertificate has expired\b|\bCreating security context failed\b.*\(0x800903(?:25|22|28)\)/gi

/** The earliest on a line counts; of two at one place, the earlier here. */
const connections: Words<BroadcastConnectionCause> = [
  ['dns', /\b(?:Failed to resolve hostname|Name or service not known|Temporary failure in name resolution)\b/gi],
  ['connect-refused', /\bConnection refused\b/gi],
  ['connect-timeout', /\bConnection timed out\b/gi],
  ['tls-certificate', CERTIFICATE],
  ['tls-handshake', /\bTLS handshake failed\b|\bCreating security context failed\b.*\(0x80090308\)/gi],
  ['peer-reset', /\bConnection reset by peer\b/gi],
  ['peer-closed', /\b(?:remote connection closed|server closed (?:the )?connection|unexpected transport EOF)\b/gi],
]

const firstOf = <Category>(words: Words<Category>, line: string) => words.find(([, said]) => said.test(line))?.[0]

/** Where it is said. A word at the end of an unfinished line doesn't count: it may go on. */
function placeOf(words: RegExp, line: string, complete: boolean): number | undefined {
  for (const { index, 0: said } of line.matchAll(words)) {
    if (complete || index + said.length < line.length) return index
  }
  return undefined
}

type Seen = { specific?: BroadcastTransportObservationV1; general?: BroadcastTransportObservationV1 }

/** Finds out where on its way a connection failed, line by line. */
class TransportReader {
  /**
   * Carries over to later lines, so "Input/output error" may come on a line after the one that
   * spoke of opening.
   */
  #stage: BroadcastTransportObservationV1['stage'] = 'unknown'
  readonly #first: Seen = {}
  /**
   * Findings on the line being read. They outlast the single reads of a growing line and move to
   * #first only when the line ends.
   */
  #line: Seen = {}

  get observation(): BroadcastTransportObservationV1 | null {
    // A named cause wins even if it came on a later line: a failed write followed by "Connection
    // reset by peer" gives peer-reset, not mux-write.
    return broadcastTransportObservation(this.#first.specific ?? this.#first.general)
  }

  read(line: string, complete: boolean, atMs: number | null): void {
    const says = (words: RegExp) => placeOf(words, line, complete) !== undefined
    const writes = says(WRITING_WORD)
    if (says(OPENING)) this.#stage = 'opening'
    else if (writes) this.#stage = 'writing'
    const observed = (cause: BroadcastConnectionCause) => ({ stage: this.#stage, cause, atMs })
    const cause = this.#specific(line, complete)
    // A line may report the handshake first and the certificate further on. The more exact cause
    // then replaces the held one, with the time of this read.
    const refined = this.#line.specific?.cause === 'tls-handshake' && cause === 'tls-certificate'
    if (cause && (!this.#line.specific || refined)) this.#line.specific = observed(cause)
    if (this.#stage === 'opening' && says(IO_WORD)) this.#line.general ??= observed('open-io')
    else if (this.#stage === 'writing' && writes) this.#line.general ??= observed('mux-write')
    if (complete) this.#endLine()
  }

  #specific(line: string, complete: boolean): BroadcastConnectionCause | undefined {
    const found = connections.flatMap(([cause, words]) => {
      const place = placeOf(words, line, complete)
      return place === undefined ? [] : [{ cause, place }]
    })
    const [first] = found.sort((one, other) => one.place - other.place)
    const certificate = found.some(({ cause }) => cause === 'tls-certificate')
    // The start of a long line may already be cut off, so a handshake found in an earlier read of
    // it counts as well.
    const held = this.#line.specific?.cause
    if (certificate && (first?.cause === 'tls-handshake' || held === 'tls-handshake')) return 'tls-certificate'
    return first?.cause
  }

  #endLine(): void {
    this.#first.specific ??= this.#line.specific
    this.#first.general ??= this.#line.general
    this.#line = {}
  }
}

/**
 * Reads what an FFmpeg writes when it fails, and keeps only why. The text itself may hold a server, a key or a device's
 * name, so none of it stays.
 */
export class BroadcastEncoderFailure {
  readonly #transport = new TransportReader()
  /** The last line, as long as it goes on. */
  #unfinished = ''
  #cause: BroadcastEncoderCause | undefined
  #stage: BroadcastEncoderStage | undefined
  #error: BroadcastEncoderError | undefined

  get cause(): BroadcastEncoderCause | undefined {
    return this.#cause
  }

  get stage(): BroadcastEncoderStage | undefined {
    return this.#stage
  }

  get error(): BroadcastEncoderError | undefined {
    return this.#error
  }

  get transport(): BroadcastTransportObservationV1 | null {
    return this.#transport.observation
  }

  write(chunk: unknown, atMs: number): void {
    const text = chunk instanceof Uint8Array ? Buffer.from(chunk).toString() : chunk
    if (typeof text !== 'string') return
    // In slices, so that the held text and the new never exceed 2048 characters together, however
    // large the chunk is.
    for (let from = 0; from < text.length; from += LONGEST_LINE) this.#read(text.slice(from, from + LONGEST_LINE), atMs)
    // Cause, stage and error don't wait for a line break, since the last line may never get one.
    // That is why finish has only the transport left to close.
    this.#judge(this.#unfinished)
  }

  /** The program has closed: its last line ends here. */
  finish(atMs: number): void {
    this.#transport.read(this.#unfinished, true, observedMs(atMs))
    this.#unfinished = ''
  }

  #read(text: string, at: number): void {
    const atMs = observedMs(at)
    // Joined before the split, so that a phrase or a line break that fell between two writes is
    // whole again.
    const lines = (this.#unfinished + text).split(/\r?\n/)
    // The split gives at least one piece, and the last is empty if the text ended with a line
    // break. Of an overlong line only the newest 1024 characters stay.
    this.#unfinished = lines.pop()!.slice(-LONGEST_LINE)
    for (const line of lines) {
      this.#judge(line)
      this.#transport.read(line, true, atMs)
    }
    this.#transport.read(this.#unfinished, false, atMs)
  }

  #judge(line: string): void {
    this.#stage ??= firstOf(stages, line)
    this.#error ??= firstOf(errors, line)
    this.#cause ??= firstOf(causes, line)
  }
}
