/**
 * Carries what the structured clone algorithm carries between this process and a page, as JSON text: the debugging
 * protocol has nothing else. Runs on both sides.
 */

type Tagged = { $: string; v?: unknown }

/**
 * The name of a view's constructor is its mark on the wire and the key by which the other side
 * finds the class again.
 */
const VIEWS = {
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
  DataView,
}

/**
 * Each byte becomes an argument of one call, and engines limit how many a call may have. 100,000
 * bytes take four rounds of at most 32,768.
 */
const CHUNK = 0x8000

/** From this length on, bytes cost a page less as a file than as text. */
const LONG = 0x10000

interface Base64 {
  fromBase64?(text: string): Uint8Array<ArrayBuffer>
}

interface NodeBuffer {
  from(bytes: ArrayBufferLike, offset: number, length: number): { toString(encoding: 'base64'): string }
  from(text: string, encoding: 'base64'): Uint8Array
}

/** What newer engines and Node.js have of their own: a sound of a second takes them a millisecond instead of fifty. */
const { fromBase64: decode } = Uint8Array as unknown as Base64
const { Buffer: bytesOf } = globalThis as { Buffer?: NodeBuffer }

/**
 * Offset and length go along because a view may cover only part of its buffer.
 */
function toBase64(bytes: Uint8Array): string {
  if (bytesOf) return bytesOf.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64')
  const { toBase64: encode } = bytes as { toBase64?(): string }
  if (encode) return encode.call(bytes)
  let text = ''
  for (let at = 0; at < bytes.length; at += CHUNK) text += String.fromCharCode(...bytes.subarray(at, at + CHUNK))
  return btoa(text)
}

export function fromBase64(text: string): ArrayBuffer {
  if (decode) return decode(text).buffer
  // Node.js may place a small Buffer inside a larger shared pool. The copy gets a buffer of
  // exactly its own bytes.
  if (bytesOf) return new Uint8Array(bytesOf.from(text, 'base64')).buffer
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0)).buffer
}

interface Packing {
  /** The objects around the present one. */
  above: object[]
  /** Takes long bytes, which then cross beside the text. */
  beside: Uint8Array[] | undefined
}

/**
 * Gives the place in the list for long bytes, 0 for the first, and base64 for the rest. Number or
 * string is how unpackTagged tells the two apart.
 */
function packBytes(bytes: Uint8Array, { beside }: Packing): string | number {
  return beside && bytes.length >= LONG ? beside.push(bytes) - 1 : toBase64(bytes)
}

function packView(view: ArrayBufferView, packing: Packing): Tagged {
  // A view of another class, such as a Buffer of Node.js, arrives as a plain Uint8Array.
  const known = Object.hasOwn(VIEWS, view.constructor.name) ? view.constructor.name : 'Uint8Array'
  return { $: known, v: packBytes(new Uint8Array(view.buffer, view.byteOffset, view.byteLength), packing) }
}

function packObject(value: object, packing: Packing): unknown {
  const { above } = packing
  // Only the objects around this one count, so [a, a] crosses as two separate copies, while an
  // object that contains itself is refused before the recursion runs away.
  if (above.includes(value)) throw new Error('An object could not be cloned.')
  above.push(value)
  const packed = packParts(value, packing)
  above.pop()
  return packed
}

/**
 * The special kinds must be tried before the plain record at the end, which would keep only their
 * enumerable properties: a Map would arrive as an empty object.
 */
function packParts(value: object, packing: Packing): unknown {
  const inner = (item: unknown) => pack(item, packing)
  if (Array.isArray(value)) return value.map(inner)
  if (ArrayBuffer.isView(value)) return packView(value, packing)
  if (value instanceof ArrayBuffer) return { $: 'ArrayBuffer', v: packBytes(new Uint8Array(value), packing) }
  if (value instanceof Date) return { $: 'Date', v: value.getTime() }
  if (value instanceof Map) return { $: 'Map', v: [...value].map(inner) }
  if (value instanceof Set) return { $: 'Set', v: [...value].map(inner) }
  if (value instanceof Error) return { $: 'Error', v: [value.name, value.message, value.stack] }
  const record = Object.fromEntries(Object.entries(value).map(([name, item]) => [name, inner(item)]))
  // A record with a $ of its own would be read as a mark, so { $: 'Date', v: 5 } is wrapped as {
  // $: 'record', v: { $: 'Date', v: 5 } }.
  return '$' in value ? { $: 'record', v: record } : record
}

function pack(value: unknown, packing: Packing): unknown {
  switch (typeof value) {
    case 'undefined':
      return { $: 'undefined' }
    case 'bigint':
      return { $: 'bigint', v: String(value) }
    case 'number':
      // JSON writes NaN and the infinities as null and -0 as 0, so these travel as text.
      // String(-0) is "0" too, which is why "-0" is spelled out.
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : { $: 'number', v: Object.is(value, -0) ? '-0' : String(value) }
    case 'function':
    case 'symbol':
      throw new Error('An object could not be cloned.')
    case 'object':
      return value === null ? null : packObject(value, packing)
    default:
      return value
  }
}

/**
 * The result is a plain Error whatever the class was; a name other than "Error" is set as a
 * property of its own.
 */
function unpackError([name, message, stack]: [string, string, string | undefined]): Error {
  return Object.assign(new Error(message), { stack }, name === 'Error' ? {} : { name })
}

function unpackTagged({ $: kind, v: value }: Tagged, beside: readonly ArrayBuffer[]): unknown {
  const inner = (item: unknown) => unpack(item, beside)
  if (kind === 'undefined') return undefined
  if (kind === 'bigint') return BigInt(value as string)
  if (kind === 'number') return Number(value)
  // An invalid date has the time NaN, which JSON turned into null; this makes it invalid again.
  if (kind === 'Date') return new Date((value as number | null) ?? Number.NaN)
  if (kind === 'Map') return new Map((value as unknown[]).map(inner) as [unknown, unknown][])
  if (kind === 'Set') return new Set((value as unknown[]).map(inner))
  if (kind === 'Error') return unpackError(value as [string, string, string | undefined])
  // Goes straight to the record, since unpack would take its $ for a mark.
  if (kind === 'record') return unpackRecord(value as object, beside)
  const buffer = typeof value === 'number' ? beside[value]! : fromBase64(value as string)
  if (kind === 'ArrayBuffer') return buffer
  const View = VIEWS[kind as keyof typeof VIEWS] as new (buffer: ArrayBuffer) => ArrayBufferView
  // The view spans the whole buffer, so a buffer handed over beside the text must hold the bytes
  // of its view and nothing more.
  return new View(buffer)
}

function unpackRecord(value: object, beside: readonly ArrayBuffer[]): object {
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, unpack(item, beside)]))
}

function unpack(value: unknown, beside: readonly ArrayBuffer[]): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((item) => unpack(item, beside))
  return '$' in value ? unpackTagged(value as Tagged, beside) : unpackRecord(value, beside)
}

/**
 * Throws the shell's own words for what can't cross (functions, symbols, endless structures). Long bytes are left out
 * of the text where there is a list that takes them.
 */
export function toWire(value: unknown, beside?: Uint8Array[]): string {
  // Each call starts with an empty list of surrounding objects, so one that threw halfway leaves
  // nothing behind for the next.
  return JSON.stringify(pack(value, { above: [], beside }))
}

/**
 * The buffers must come in the order in which toWire listed the bytes, because the text refers to
 * them by position.
 */
export function fromWire(text: string, beside: readonly ArrayBuffer[] = []): unknown {
  return unpack(JSON.parse(text), beside)
}
