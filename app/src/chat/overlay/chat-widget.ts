import './chat-themes.css'
import { contrastTextColor } from '@qiv/events/colour-contrast'
import { placeBox, type Stage } from '../../overlay-server/overlay/stage.ts'
import { chatPlacement } from '../../overlay-studio/project-layout.ts'
import type { StudioState } from '../../overlay-studio/studio-state.ts'
import type { CanvasFormat, OverlayStudioWidgetPlacement } from '../../overlay-studio/widget-placement.ts'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { createChatRows, MOVE } from './chat-rows.ts'

export interface ChatWidget {
  /** Takes the project as it looks now. */
  update(state: StudioState): void
  /** Takes the lines that may be seen, the oldest first. */
  show(lines: readonly ChatWidgetLine[]): void
  dispose(): void
}

/** How each format is composed: letters are sized by the box's width, within what reads well there. */
const compositions = {
  landscape: { heightPercent: 36, lettersAcross: 20, smallest: 28, largest: 40 },
  portrait: { heightPercent: 30, lettersAcross: 21, smallest: 36, largest: 52 },
} as const satisfies Record<CanvasFormat, object>

/** What is farther out is cut off by some viewers' screens, or lies under their player's buttons. */
const SAFE_EDGE = 5

/** In parts of the letters' size, as the style sheet has them: a line, and what stands around a row's lines. */
const LINE_HEIGHT = 1.35
const ROW_FRAME = 1.8

function element(className: string): HTMLElement {
  const made = document.createElement('div')
  made.className = className
  return made
}

export function createChatWidget(stage: Stage): ChatWidget {
  const place = element('')
  const box = element('chatBox')
  const plate = element('plate')
  const rows = createChatRows()
  box.append(plate, rows.root)
  place.append(box)
  place.hidden = true
  stage.canvas.append(place)

  let placement: OverlayStudioWidgetPlacement | undefined
  let lines: readonly ChatWidgetLine[] = []
  let drawn = ''
  /** Of the plate; 0 while nothing shows. */
  let height = 0

  function layOut({ heightPercent, widthPercent, yPercent }: OverlayStudioWidgetPlacement): void {
    const composition = compositions[stage.format]
    const high = heightPercent ?? composition.heightPercent
    const letters = (stage.width * widthPercent) / 100 / composition.lettersAcross
    const size = Math.min(Math.max(letters, composition.smallest), composition.largest)
    const middle = Math.min(Math.max(yPercent, SAFE_EDGE + high / 2), 100 - SAFE_EDGE - high / 2)
    Object.assign(place.style, { top: `${middle}%`, height: `${high}%`, fontSize: `${size}px` })
    // One wall of text leaves room for what others say.
    const most = Math.floor(((stage.height * high) / 100 / size - ROW_FRAME) / LINE_HEIGHT)
    place.style.setProperty('--most-lines', String(Math.max(Math.ceil((most + 1) / 2), 1)))
  }

  function fit(): void {
    if (place.hidden) return
    const frame = box.offsetHeight - rows.root.offsetHeight
    const next = rows.fit(place.offsetHeight - frame) + frame
    if (height === 0) box.animate({ opacity: [0, 1], transform: ['translateY(1em)', 'none'] }, MOVE)
    else if (next !== height) plate.animate({ transform: [`scaleY(${height / next})`, 'none'] }, MOVE)
    height = next
  }
  new ResizeObserver(fit).observe(rows.root.firstElementChild!)

  function draw(): void {
    place.hidden = !placement || lines.length === 0
    if (place.hidden) {
      height = 0
      rows.startAnew()
    }
    rows.show(lines)
    fit()
  }

  return {
    update(state) {
      const { theme, accentColor, chatEnabled, widgets, hiddenWidgetIds } = state
      const look = JSON.stringify([theme, accentColor, chatEnabled, widgets, hiddenWidgetIds])
      if (look === drawn) return
      drawn = look
      placement = chatPlacement(state, stage.format)
      place.className = `chat ${theme}`
      place.style.setProperty('--accent', accentColor)
      place.style.setProperty('--on-accent', contrastTextColor(accentColor))
      if (placement) {
        placeBox(place, placement)
        layOut(placement)
      }
      rows.startAnew()
      draw()
    },
    show(next) {
      lines = next
      draw()
    },
    dispose: () => place.remove(),
  }
}
