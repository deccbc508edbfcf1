/** An answer of `fetch`, or one like it. */
interface Answer {
  body: AsyncIterable<Uint8Array> | null
}

/** The parts of an answer, which is broken off as soon as it is larger than it may be: an endless one would fill the memory. */
async function* boundedParts({ body }: Answer, mostBytes: number, tooLarge: () => Error): AsyncGenerator<Uint8Array> {
  let size = 0
  for await (const part of body ?? []) {
    size += part.length
    if (size > mostBytes) throw tooLarge()
    yield part
  }
}

/** The body of an answer that isn't larger than it may be. */
export async function boundedText(response: Answer, mostBytes: number, tooLarge: () => Error): Promise<string> {
  const decoder = new TextDecoder()
  let text = ''
  for await (const part of boundedParts(response, mostBytes, tooLarge)) text += decoder.decode(part, { stream: true })
  return text + decoder.decode()
}

export async function boundedBytes(response: Answer, mostBytes: number, tooLarge: () => Error): Promise<Uint8Array> {
  const parts: Uint8Array[] = []
  for await (const part of boundedParts(response, mostBytes, tooLarge)) parts.push(part)
  return Buffer.concat(parts)
}
