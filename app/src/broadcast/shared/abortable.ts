/** What the work comes to, or a failure as soon as the stream is stopped. What still comes of it then goes to `late`. */
export function abortable<Result>(
  signal: AbortSignal,
  work: Promise<Result>,
  late: (result: Result) => void = () => {},
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      reject(new Error('Stream preparation stopped.'))
      work.then(late).catch(() => {})
    }
    if (signal.aborted) return stop()
    signal.addEventListener('abort', stop, { once: true })
    work.then(resolve, reject).finally(() => signal.removeEventListener('abort', stop))
  })
}
