import './chat-themes.css'
import { contrastTextColor } from '@qiv/events/colour-contrast'
import { placeBox, type Stage } from '../../overlay-server/overlay/stage.ts'
import { chatPlacement } from '../../overlay-studio/project-layout.ts'
import type { StudioState } from '../../overlay-studio/studio-state.ts'
import type { CanvasFormat, OverlayStudioWidgetPlacement } from '../../overlay-studio/widget-placement.ts'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { createChatRows } from './chat-rows.ts'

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

  function layOut({ heightPercent, widthPercent, yPercent }: OverlayStudioWidgetPlacement): void {
    const composition = compositions[stage.format]
    const height = heightPercent ?? composition.heightPercent
    const letters = (stage.width * widthPercent) / 100 / composition.lettersAcross
    const middle = Math.min(Math.max(yPercent, SAFE_EDGE + height / 2), 100 - SAFE_EDGE - height / 2)
    Object.assign(place.style, {
      top: `${middle}%`,
      height: `${height}%`,
      fontSize: `${Math.min(Math.max(letters, composition.smallest), composition.largest)}px`,
    })
  }

  function fit(): void {
    if (place.hidden) return
    const before = box.offsetHeight
    const frame = before - rows.root.offsetHeight
    const height = rows.fit(place.offsetHeight - frame) + frame
    if (height !== before) plate.animate({ transform: [`scaleY(${before / height})`, 'none'] }, 280)
  }
  new ResizeObserver(fit).observe(rows.root.firstElementChild!)

  function draw(): void {
    const hidden = !placement || lines.length === 0
    rows.show(hidden ? [] : lines)
    place.hidden = hidden
    fit()
  }

  return {
    update(state) {
      const look = JSON.stringify([
        state.theme,
        state.accentColor,
        state.chatEnabled,
        state.widgets,
        state.hiddenWidgetIds,
      ])
      if (look === drawn) return
      drawn = look
      placement = chatPlacement(state, stage.format)
      place.className = `chat ${state.theme}`
      place.style.setProperty('--accent', state.accentColor)
      place.style.setProperty('--on-accent', contrastTextColor(state.accentColor))
      if (placement) {
        placeBox(place, placement)
        layOut(placement)
      }
      draw()
    },
    show(next) {
      lines = next
      draw()
    },
    dispose: () => place.remove(),
  }
}
