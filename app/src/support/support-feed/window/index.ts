import './counter-troubles.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  createTroubleState,
  element,
  onceAtATime,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'

/** What viewers miss while a stream runs, such as a counter that rests, and the press that mends it. */
export interface CounterTrouble {
  sentence: string
  action: string
  mend(): Promise<unknown>
}

export interface CounterTroubles {
  /** `read` tells what is wrong with one counter now. Answers what to call whenever that may have changed. */
  provide(read: () => CounterTrouble | undefined): () => void
}

interface Row {
  readonly root: HTMLElement
  trouble(): CounterTrouble | undefined
  draw(): void
  mendNow(): Promise<void>
}

/** Tells on Home and Live, and in the header of every other page, that a stream runs and a counter rests. */
export function mountCounterTroubles(
  { frame, navigation, status, session, provideTrouble }: Shell,
  live: Pick<LiveScreen, 'borrow' | 'view' | 'viewChanged'>,
): CounterTroubles {
  const rows: Row[] = []
  const root = element('section', { class: 'counterTroubles', 'aria-label': 'What doesn’t count', hidden: true })
  const tellHeader = provideTrouble(() => {
    const row = rows.find((each) => each.trouble())
    const { sentence = '', action = '' } = row?.trouble() ?? {}
    // Docked in the studio, the chats fill the column, and this lies out of sight beneath them.
    const inSight = live.view !== 'dock' && !root.closest('[hidden], [data-task-excluded=true]')
    return (
      row && { sentence, loses: 'support', mend: { action, mend: row.mendNow }, onPage: inSight, besideGame: inSight }
    )
  })

  function draw(): void {
    for (const row of rows) row.draw()
    show(
      root,
      rows.some((row) => row.trouble()),
    )
    tellHeader()
  }

  function createRow(read: () => CounterTrouble | undefined): Row {
    /** The creator wants it to rest, for this stream. */
    let left = false
    const line = createStatusLine()
    const mend = createButton('', 'primary', () => onceAtATime(mend, mendNow))
    const leave = createButton('Leave it', 'quiet', () => {
      left = true
      draw()
    })
    const state = createTroubleState('', element('div', { class: 'actions' }, mend, leave))
    const own = element('div', { hidden: true }, state.root, line.root)
    const trouble = () => (status.sessionActive && !left ? read() : undefined)

    async function mendNow(): Promise<void> {
      line.say('')
      await trouble()
        ?.mend()
        .catch((error) => line.say(friendlyBridgeError(error, 'That did not work. Try again.'), 'bad'))
    }

    return {
      root: own,
      trouble,
      mendNow,
      draw() {
        if (!status.sessionActive) left = false
        const { sentence = '', action = '' } = trouble() ?? {}
        state.say(sentence)
        setText(mend, action)
        show(own, sentence !== '')
      },
    }
  }

  status.draw(draw)
  session.changed.add(draw)
  navigation.onRoute(tellHeader)
  live.viewChanged.add(tellHeader)
  frame.place(root, { panel: 'localPanel', routes: ['command'], order: 10 })
  live.borrow('counters', root)
  return {
    provide(read) {
      const row = createRow(read)
      rows.push(row)
      root.append(row.root)
      draw()
      return draw
    },
  }
}
