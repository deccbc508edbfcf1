import { type ControlWebview, listen } from './web-view.ts'

const LOAD_LIMIT = 10_000
const FRESH_GUEST_LIMIT = 15_000

interface Wait {
  limit: number
  /** What is said when nothing came within the limit. */
  late: string
  /** Starts what is waited for; answers what takes its listeners away again. */
  begin(done: () => void, fail: (error: unknown) => void): () => void
}

/** Settles once, and leaves neither a timer nor a listener behind. */
function waitFor({ limit, late, begin }: Wait): Promise<void> {
  let forget = () => {}
  let timer: ReturnType<typeof setTimeout> | undefined
  const settled = new Promise<void>((resolve, reject) => {
    timer = setTimeout(() => reject(new Error(late)), limit)
    forget = begin(resolve, reject)
  })
  return settled.finally(() => {
    clearTimeout(timer)
    forget()
  })
}

/** Loads an address. A load that takes too long is given up, not cancelled. */
export function loadRemoteWithTimeout(view: ControlWebview, destination: string): Promise<void> {
  return waitFor({
    limit: LOAD_LIMIT,
    late: 'The page did not respond in time.',
    begin(done, fail) {
      // The outcome is known a moment before the view has stopped loading, and only then can it load again.
      let settle: (() => void) | undefined
      const look = () => {
        if (!view.isLoading()) settle?.()
      }
      const settled = (outcome: () => void) => {
        settle = outcome
        look()
      }
      view.loadURL(destination).then(
        () => settled(done),
        (error) => settled(() => fail(error)),
      )
      return listen(view, 'did-stop-loading', look)
    },
  })
}

/** Waits for the load under way. It repeats nothing, so no change that the page is making is ever made twice. */
export function waitForRemoteLoad(view: ControlWebview): Promise<void> {
  if (!view.isLoading()) return Promise.resolve()
  return waitFor({
    limit: LOAD_LIMIT,
    late: 'The loading page did not respond in time.',
    begin(done, fail) {
      const look = () => {
        if (!view.isLoading()) done()
      }
      const stops = [
        listen(view, 'did-finish-load', look),
        listen(view, 'did-stop-loading', look),
        listen(view, 'render-process-gone', () => fail(new Error('The loading page stopped unexpectedly.'))),
      ]
      look()
      return () => {
        for (const stop of stops) stop()
      }
    },
  })
}

export interface GuestReplacement {
  /** True while the old guest goes and its successor loads: what the view reports then is no failure. */
  readonly resettingRemoteWebview: boolean
  /** Takes the view out of the page and puts it back, which gives it a fresh guest. */
  resetRemoteWebview(destination: string): Promise<void>
}

export function createGuestReplacement(view: ControlWebview): GuestReplacement {
  let resetting = false

  function beginAfresh(destination: string): Promise<void> {
    const place = document.createComment('qiv-control-center-reset')
    view.replaceWith(place)
    view.hidden = false
    view.setAttribute('src', destination)
    const loaded = waitFor({
      limit: FRESH_GUEST_LIMIT,
      late: 'The fresh embedded page did not respond in time.',
      begin: (done) => listen(view, 'did-finish-load', done),
    })
    place.replaceWith(view)
    return loaded
  }

  return {
    get resettingRemoteWebview() {
      return resetting
    },
    async resetRemoteWebview(destination) {
      if (!view.parentNode) throw new Error('The embedded page is not attached to the desktop window.')
      resetting = true
      try {
        await beginAfresh(destination)
      } finally {
        resetting = false
      }
    },
  }
}
