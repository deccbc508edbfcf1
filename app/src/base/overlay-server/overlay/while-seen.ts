import type { Feed } from './poll-feeds.ts'

/**
 * The feeds of a page that the window embeds. Each reads once, so that the page is ready, and from then on only while
 * somebody can see `shown`; what is due by then is read at once.
 */
export function whileSeen(feeds: readonly Feed[], shown: Element): Feed[] {
  let inView = true
  let waiting: (() => void)[] = []
  const isSeen = () => inView && !document.hidden

  function goOn(): void {
    if (!isSeen()) return
    const due = waiting
    waiting = []
    for (const read of due) read()
  }
  document.addEventListener('visibilitychange', goOn)
  new IntersectionObserver((entries) => {
    inView = entries.at(-1)!.isIntersecting
    goOn()
  }).observe(shown)

  return feeds.map((feed) => {
    let hasRead = false
    return {
      everyMs: feed.everyMs,
      async read() {
        if (hasRead && !isSeen()) await new Promise<void>((read) => waiting.push(read))
        hasRead = true
        await feed.read()
      },
    }
  })
}
