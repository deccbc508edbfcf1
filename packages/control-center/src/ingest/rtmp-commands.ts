/** Commands are lists of values, each after a byte that names its kind. */
const Kind = { number: 0, text: 2, object: 3, nothing: 5 } as const

export type Value = string | number | null | { readonly [field: string]: string | number }

export interface RtmpCommand {
  name: string
  /** The answer names it again. */
  transaction: number
  /** What is published, where the command says so. */
  stream: string
}

function plainText(words: string): Buffer {
  const bytes = Buffer.from(words)
  const length = Buffer.alloc(2)
  length.writeUInt16BE(bytes.length)
  return Buffer.concat([length, bytes])
}

function written(value: Value): Buffer {
  if (value === null) return Buffer.of(Kind.nothing)
  if (typeof value === 'string') return Buffer.concat([Buffer.of(Kind.text), plainText(value)])
  if (typeof value === 'number') {
    const bytes = Buffer.alloc(9)
    bytes.writeDoubleBE(value, 1)
    return bytes
  }
  const fields = Object.entries(value).flatMap(([name, content]) => [plainText(name), written(content)])
  return Buffer.concat([Buffer.of(Kind.object), ...fields, Buffer.of(0, 0, 9)])
}

export const writeCommand = (...values: readonly Value[]): Buffer => Buffer.concat(values.map(written))

function textAt(bytes: Buffer, at: number): string {
  return bytes[at] === Kind.text ? bytes.toString('utf8', at + 3, at + 3 + bytes.readUInt16BE(at + 1)) : ''
}

export function readCommand(bytes: Buffer): RtmpCommand {
  const name = textAt(bytes, 0)
  const at = 3 + Buffer.byteLength(name)
  const transaction = bytes[at] === Kind.number ? bytes.readDoubleBE(at + 1) : 0
  const stream = bytes[at + 9] === Kind.nothing ? textAt(bytes, at + 10) : ''
  return { name, transaction, stream }
}

/** A number among the facts that a stream begins with. */
export function factOf(facts: Buffer, name: string): number | undefined {
  const field = plainText(name)
  const at = facts.indexOf(field) + field.length
  return at >= field.length && facts[at] === Kind.number ? facts.readDoubleBE(at + 1) : undefined
}
