/** The body of an answer, which is broken off as soon as it is larger than it may be: an endless one would fill the memory. */
export async function boundedText(response: Response, mostBytes: number, tooLarge: () => Error): Promise<string> {
  const decoder = new TextDecoder()
  let size = 0
  let text = ''
  for await (const part of response.body ?? []) {
    size += part.length
    if (size > mostBytes) throw tooLarge()
    text += decoder.decode(part, { stream: true })
  }
  return text + decoder.decode()
}
