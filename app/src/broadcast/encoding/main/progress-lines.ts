const LONGEST_PROGRESS = 8192

/** Reads the lines in which an FFmpeg tells its progress: "key=value", and "progress=continue" behind each block. */
export class ProgressLines {
  #unfinished = ''

  /** Answers false when the program has written so much without an end of a line that it can be no progress. */
  read(text: string, each: (key: string, value: string) => void): boolean {
    this.#unfinished += text
    if (this.#unfinished.length > LONGEST_PROGRESS) return false
    const lines = this.#unfinished.split('\n')
    this.#unfinished = lines.pop()!
    for (const line of lines) {
      const [key = '', value = ''] = line.split('=')
      // FFmpeg brings short figures to an equal width: "speed=   1x".
      each(key.trim(), value.trim())
    }
    return true
  }
}

/** A count as FFmpeg writes it; nothing for whatever else stands there. */
export function progressCount(value: string): number | undefined {
  const count = Number(value)
  return /^\d+$/.test(value) && Number.isSafeInteger(count) ? count : undefined
}
