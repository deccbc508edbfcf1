import { afterEach, expect, test, vi } from 'vitest'
import { streamDesignForCollection } from '../stream-design.ts'
import { MOMENT_EVENT } from '../stream-moment.ts'
import { followStreamDesign, shareStreamDesign } from './design-follow.ts'
import { raiseStreamMoment } from './stream-moments.ts'

const neon = streamDesignForCollection('neon-pulse')!

// Gives window.parent its real value back after the test that replaces it.
afterEach(() => vi.restoreAllMocks())

/** Another window, as far as a message tells. */
function otherWindow() {
  return { postMessage: vi.fn() } as unknown as Window & { postMessage: ReturnType<typeof vi.fn> }
}

function frameOf(contentWindow: Window): HTMLIFrameElement {
  const frame = document.createElement('iframe')
  // An own property hides the getter that the frame inherits, so the code under test posts to the
  // recorded window.
  Object.defineProperty(frame, 'contentWindow', { value: contentWindow })
  return frame
}

/** This page, as if it held these frames: the test's browser loads none. */
function pageWith(...frames: HTMLIFrameElement[]): Document {
  // Runs the real selector against each frame, so a frame without the follow attribute is left out
  // just as on a true page.
  const querySelectorAll = (selector: string) => frames.filter((frame) => frame.matches(selector))
  return { querySelectorAll, dispatchEvent: (event: Event) => document.dispatchEvent(event) } as unknown as Document
}

/**
 * Collects kind and size in order of arrival; the size is undefined when the event carries none,
 * which is the case for a moment of ordinary size.
 */
function heardMoments(): [kind: string, size: unknown][] {
  const heard: [string, unknown][] = []
  document.addEventListener(MOMENT_EVENT, (event) => {
    heard.push([(event as CustomEvent).detail, (event as { qivSize?: number }).qivSize])
  })
  return heard
}

test('a frame gets each design once, and again when it loads anew', () => {
  const inside = otherWindow()
  const frame = frameOf(inside)
  shareStreamDesign(frame, neon, '#24e6ff')
  shareStreamDesign(frame, neon, '#24e6ff')
  expect(inside.postMessage).toHaveBeenCalledTimes(1)
  // The theme kept in the frame's dataset is posted again, because a freshly loaded page has lost
  // what it was told.
  frame.dispatchEvent(new Event('load'))
  expect(inside.postMessage).toHaveBeenCalledTimes(2)
  // A design for frames alone is sent as null, and so is an accent that is no colour. The theme
  // therefore differs from the last one and goes out.
  shareStreamDesign(frame, { ...neon, parts: 'frames' }, 'not-a-colour')
  const theme = { type: 'qiv-design-theme', design: null, accent: null }
  expect(inside.postMessage).toHaveBeenLastCalledWith(theme, location.origin)
})

test('a page in a frame listens to the page around it alone', () => {
  const around = otherWindow()
  // Must come before followStreamDesign, which returns early when the parent is the window itself
  // and would then add no listener.
  vi.spyOn(window, 'parent', 'get').mockReturnValue(around as never)
  const root = document.createElement('main')
  const onTheme = vi.fn()
  followStreamDesign(root, onTheme)
  const heard = heardMoments()
  const say = (data: object, source: Window = around, origin = location.origin) =>
    window.dispatchEvent(new MessageEvent('message', { data, source, origin }))
  const gift = { type: 'qiv-design-moment', kind: 'gift' }
  // Wrong source with the right origin, then the right source with a wrong origin: each check has
  // to reject on its own.
  say(gift, otherWindow())
  say(gift, around, 'https://elsewhere.example')
  expect(heard).toEqual([])
  say(gift)
  expect(heard).toEqual([['gift', undefined]])
  const theme = { type: 'qiv-design-theme', design: neon, accent: '#24e6ff' }
  say(theme)
  // The same design and accent give the same key, so the repeat neither dresses the root again nor
  // calls back.
  say(theme)
  expect(onTheme).toHaveBeenCalledTimes(1)
  expect(root.dataset.qivDesign).toBe('neon-pulse')
})

test('a moment is raised once on its page, and in the frames that follow', () => {
  const [following, other] = [otherWindow(), otherWindow()]
  const follower = frameOf(following)
  follower.dataset.qivDesignFollow = 'on'
  const page = pageWith(follower, frameOf(other))
  const heard = heardMoments()
  raiseStreamMoment('gift', page, 2.4)
  // Sizes are held between 1 and 3: 9 arrives as 3, while 1 is left out of both event and message.
  // The empty kind and the one of 40 characters, above the limit of 32, raise nothing.
  raiseStreamMoment('bits', page, 9)
  raiseStreamMoment('follow', page, 1)
  raiseStreamMoment('', page)
  raiseStreamMoment('x'.repeat(40), page)
  expect(heard).toEqual([
    ['gift', 2.4],
    ['bits', 3],
    ['follow', undefined],
  ])
  expect(following.postMessage.mock.calls.map(([message]) => message.size)).toEqual([2.4, 3, undefined])
  expect(other.postMessage).not.toHaveBeenCalled()
})
