/*
 * Puts a chat box on the stage and redraws it from two sides: update brings the project's look,
 * show brings the lines, and both end in draw. Draw either hides the place or hands the lines to
 * the rows, and then calls fit, which animates the change in height. A resize observer calls fit
 * again when the list changes size by itself.
 */
import './chat-themes.css'
import { setAccent } from '../../overlay-server/overlay/accent-properties.ts'
import { placeBox, type Stage } from '../../overlay-server/overlay/stage.ts'
import type { StudioState } from '../../overlay-studio/studio-state.ts'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { chatWidgetSettings } from '../chat-widget-settings.ts'
import { composeChat } from './chat-composition.ts'
import { createChatRows, MOVE } from './chat-rows.ts'
import { createChatSteps } from './chat-steps.ts'

export interface ChatWidget {
  /** Takes the project as it looks now. */
  update(state: StudioState): void
  /** Takes the lines that may be seen, the oldest first. */
  show(lines: readonly ChatWidgetLine[]): void
  dispose(): void
}

function element(className: string): HTMLElement {
  const made = document.createElement('div')
  made.className = className
  return made
}

export function createChatWidget(stage: Stage): ChatWidget {
  const place = element('chat')
  const box = element('chatBox')
  const plate = element('plate')
  const rows = createChatRows()
  box.append(plate, rows.root)
  place.append(box)
  place.hidden = true
  stage.canvas.append(place)

  let enabled = false
  let lines: readonly ChatWidgetLine[] = []
  let drawnLook = ''
  /** Of the plate; 0 while nothing shows. */
  let height = 0

  /** Makes the plate as high as the rows that fit. Pictures and typefaces that come late change that too. */
  function fit(): void {
    if (place.hidden) return
    // What the box adds around its rows. With a place of 400, a frame of 20 and rows that take 300
    // of the 380 left, next is 320; after an earlier 160 the plate starts at scaleY(0.5).
    const frame = box.offsetHeight - rows.root.offsetHeight
    const next = rows.fit(place.offsetHeight - frame) + frame
    if (height === 0) box.animate({ opacity: [0, 1], transform: ['translateY(1em)', 'none'] }, MOVE)
    else if (next !== height) plate.animate({ transform: [`scaleY(${height / next})`, 'none'] }, MOVE)
    height = next
  }
  const observer = new ResizeObserver(fit)
  observer.observe(rows.list)

  function draw(): void {
    place.hidden = !enabled || lines.length === 0
    if (place.hidden) {
      // Zero makes the next fit fade the whole box in, instead of stretching the plate from a
      // height that is no longer on show.
      height = 0
      rows.startAnew()
    }
    rows.show(lines)
    fit()
  }

  return {
    update(state) {
      const settings = chatWidgetSettings(state, stage.format)
      const { theme, placement } = settings
      // An update that changes neither the settings nor the accent stops here, so the rows aren't
      // started anew for it.
      const look = JSON.stringify([settings, state.accentColor])
      if (look === drawnLook) return
      drawnLook = look
      enabled = settings.enabled && placement.opacity > 0
      const composition = composeChat(stage, placement)
      placeBox(place, { ...placement, xPercent: composition.left, yPercent: composition.top })
      place.style.height = `${composition.height}%`
      place.style.fontSize = `${composition.letters}px`
      // Replaces the whole class, so the earlier theme goes and chat has to be named again.
      place.className = `chat ${theme}`
      place.style.setProperty('--width', `${(stage.width * placement.widthPercent) / 100}px`)
      setAccent(place, state.accentColor)
      place.style.setProperty('--most-lines', String(composition.mostLines))
      rows.startAnew()
      draw()
    },
    show: createChatSteps((next) => {
      lines = next
      draw()
    }),
    dispose() {
      observer.disconnect()
      place.remove()
    },
  }
}
