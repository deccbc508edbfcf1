export interface Bounds {
  x: number
  y: number
  width: number
  height: number
}

export interface ResizableWindow {
  getNormalBounds(): Bounds
  isMaximized(): boolean
  getMinimumSize(): number[]
  maximize(): void
  unmaximize(): void
  setMinimumSize(width: number, height: number): void
  setBounds(bounds: Bounds): void
}

interface FullSize {
  bounds: Bounds
  maximized: boolean
  minimum: number[]
}

const COMPACT_WIDTH = 520
const COMPACT_MINIMUM = { width: 420, height: 540 }

/** Turns a window into a narrow column of full height, for use beside a game, and back into what it was. */
export function compactWindowController(): (window: ResizableWindow, compact: boolean, workArea: Bounds) => void {
  let fullSize: FullSize | undefined

  function shrink(window: ResizableWindow, workArea: Bounds): void {
    const bounds = window.getNormalBounds()
    fullSize = { bounds, maximized: window.isMaximized(), minimum: window.getMinimumSize() }
    if (fullSize.maximized) window.unmaximize()
    window.setMinimumSize(
      Math.min(COMPACT_MINIMUM.width, workArea.width),
      Math.min(COMPACT_MINIMUM.height, workArea.height),
    )
    const width = Math.min(COMPACT_WIDTH, workArea.width)
    const rightmost = workArea.x + workArea.width - width
    const x = Math.max(workArea.x, Math.min(bounds.x, rightmost))
    window.setBounds({ x, y: workArea.y, width, height: workArea.height })
  }

  function restore(window: ResizableWindow, { bounds, maximized, minimum }: FullSize): void {
    fullSize = undefined
    const [width = 0, height = 0] = minimum
    window.setMinimumSize(width, height)
    window.setBounds(bounds)
    if (maximized) window.maximize()
  }

  return (window, compact, workArea) => {
    if (compact && !fullSize) shrink(window, workArea)
    if (!compact && fullSize) restore(window, fullSize)
  }
}
