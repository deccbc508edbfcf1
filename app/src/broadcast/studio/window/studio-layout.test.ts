import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { element } from '../../../base/page-tools/window/index.ts'
import { StudioLayout, type StudioParts } from './studio-layout.ts'

const names = ['head', 'scenes', 'side', 'center', 'sound', 'dock', 'start'] as const
let parts: StudioParts
let layout: StudioLayout
let resize: (width: number) => void
const dockShown = vi.fn()

beforeEach(() => {
  dockShown.mockClear()
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(told: (entries: { contentRect: { width: number } }[]) => void) {
        // Keeps the layout's own callback, so that calling resize runs it at once with the given
        // width.
        resize = (width) => told([{ contentRect: { width } }])
      }
      observe() {}
    },
  )
  const part = () => element('div')
  parts = {
    head: part(),
    scenes: part(),
    side: part(),
    center: part(),
    sound: part(),
    dock: part(),
    start: part(),
  }
  layout = new StudioLayout(parts, [], dockShown)
  // The callback reports the dock as shown only in an open studio.
  layout.setOpen(true)
})
afterEach(() => void vi.unstubAllGlobals())

const shown = () => names.filter((name) => !parts[name].hidden).join(' ')

// 1179 and 1180 lie on either side of the first limit.
test.each([
  [1179, 'picture', 'head scenes side center start'],
  [1179, 'live', 'head dock start'],
  [1179, 'sound', 'head sound start'],
  [1180, 'picture', 'head scenes side center start'],
  [1180, 'live', 'head scenes center dock start'],
  [1180, 'sound', 'head scenes center sound start'],
  [1700, 'sound', 'head scenes side center sound dock start'],
] as const)('%i px wide with "%s" open it shows %s', (width, tab, expected) => {
  resize(width)
  layout.openTab(tab)
  expect(shown()).toBe(expected)
  // The Live screen is there exactly while its place is.
  expect(dockShown.mock.lastCall).toEqual([!parts.dock.hidden])
})

test('the chat comes beside the picture once the stream begins, and takes the picture’s place nowhere', () => {
  resize(1280)
  layout.setOnAir(true)
  expect(shown()).toContain('dock')
  layout.openTab('sound')
  // The stream already runs, so this isn't a beginning and the sound tab stays.
  layout.setOnAir(true)
  expect(shown()).toContain('sound')
  // Ends the stream, so that the next call counts as a beginning again, this time in a narrow
  // window.
  layout.setOnAir(false)
  resize(1000)
  layout.openTab('picture')
  layout.setOnAir(true)
  expect(shown()).toContain('center')
})
