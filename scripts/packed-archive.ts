import { readFile } from 'node:fs/promises'

interface Entry {
  files?: Record<string, Entry>
  size?: number
  offset?: string
}

function* filesOf({ files = {} }: Entry, folder = ''): Generator<[string, Entry]> {
  for (const [name, entry] of Object.entries(files)) {
    if (entry.files) yield* filesOf(entry, `${folder}${name}/`)
    else yield [folder + name, entry]
  }
}

/** The archive in which Electron keeps an app: a list of its files, and then their bytes. */
export class PackedArchive {
  readonly #bytes: Buffer
  readonly #start: number
  readonly #files: Map<string, Entry>

  constructor(bytes: Buffer) {
    this.#bytes = bytes
    this.#start = 8 + bytes.readUInt32LE(4)
    const list = bytes.toString('utf8', 16, 16 + bytes.readUInt32LE(12))
    this.#files = new Map(filesOf(JSON.parse(list)))
  }

  static async open(path: string): Promise<PackedArchive> {
    return new PackedArchive(await readFile(path))
  }

  get names(): string[] {
    return [...this.#files.keys()]
  }

  /** Empty for a file that isn't there, or lies beside the archive. */
  text(name: string): string {
    const { offset, size = 0 } = this.#files.get(name) ?? {}
    if (offset === undefined) return ''
    const from = this.#start + Number(offset)
    return this.#bytes.toString('utf8', from, from + size)
  }
}
