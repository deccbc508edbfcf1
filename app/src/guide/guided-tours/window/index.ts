/*
 * Walks the creator through a task on the real pages. `start()` finds the tour by its id and hands
 * it to one shared guide, together with the step to begin with. The guide calls back: `prepare`
 * opens the page of a step, `check` says whether its condition is met, and progress is written to
 * `TourPlace`. A pause leaves that place as it is, while leaving the tour or a change of creator
 * drops it.
 */
import './guided-tours.css'
import { createGuidedTour, type TourCheck, type TourGuide } from '@qiv/events/guided-tour'
import type { TourStep } from '@qiv/events/tour'
import { pageStorage } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { missionGuideSetupTarget } from '../../first-setup/first-run-setup.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'
import { ALERT_SOURCE, COMPUTER_STATE, creatorTours, PIN_CHOOSER } from '../creator-tours.ts'
import { TourPlace } from '../tour-place.ts'

export interface CreatorToursOptions {
  setup: Pick<SetupRecord, 'complete'>
  /** Reads aloud in the creator's voice. */
  read(text: string): void
  stopReading(): void
  /** Opens the place for questions. */
  ask(question: string): void
  launcher(): HTMLElement
}

export interface CreatorTours {
  /** Walks the creator through a task, from where they stopped. */
  start(id: string): void
}

const texts = {
  paused: 'Your place is saved on this computer. Choose the same task in Mission Guide to continue.',
  finished:
    'Instructions finished. Confirm your real broadcaster preview, incoming messages and audio before going live.',
  skipped:
    'Instructions finished with skipped steps. Return to those controls and verify your real preview before going live.',
} as const

/** Shows the creator, on the real pages, where to press for a task. */
export function mountCreatorTours(shell: Shell, options: CreatorToursOptions): CreatorTours {
  const { navigation, status, frame } = shell
  const place = new TourPlace(pageStorage())
  const chooser = () => document.querySelector<HTMLDialogElement>('#pinChooser')

  function prepare({ route }: TourStep): void {
    if (route === PIN_CHOOSER) {
      navigation.openSidebarRoute('live')
      // A chooser that isn't in the page counts as closed, so the button is pressed then too. One
      // that is open already is left alone.
      if (!chooser()?.open) document.querySelector<HTMLElement>('#customizeLivePins')?.click()
      return
    }
    // Steps on other pages close the chooser, so that it doesn't stay open when the tour moves on
    // from it or back.
    chooser()?.close()
    if (route) navigation.openSidebarRoute(route)
  }

  // Two controls have a condition, and they are known by their selector, so these constants must
  // be the same ones that the tours use. For other steps `undefined` means that there is nothing
  // to wait for.
  function check({ selector }: TourStep): TourCheck | undefined {
    if (selector === COMPUTER_STATE) {
      const ready = status.connected
      const missing = 'Connect this computer in Connection Center first, or skip to explore the other steps.'
      return { ready, text: ready ? 'This computer is connected.' : missing }
    }
    if (selector === ALERT_SOURCE) {
      // The address counts as available once its element has an `href`. Without the element the
      // chain gives `undefined`, which the comparison turns into `false`.
      const ready = document.querySelector(ALERT_SOURCE)?.hasAttribute('href') === true
      const there = 'A project source is available. Verify its actual output in your broadcaster.'
      const missing = 'The project source is not available yet. Check the selected project and computer connection.'
      return { ready, text: ready ? there : missing }
    }
    return undefined
  }

  let guide: TourGuide | undefined
  // Made with the first tour and kept for later ones. Until then `guide` is undefined, and the
  // click listener below does nothing.
  const getGuide = () => {
    guide ??= createGuidedTour({
      prepare,
      check,
      progress: (tour, index) => place.keep(tour, index),
      read: options.read,
      stop: options.stopReading,
      ask: options.ask,
      launcher: options.launcher,
      // The lower edge of the header in the window, in pixels; 0 when there is no header.
      headroom: () => document.querySelector('.brand')?.getBoundingClientRect().bottom ?? 0,
      onPause() {
        chooser()?.close()
        frame.announce(texts.paused)
      },
      onExit() {
        place.forget()
        chooser()?.close()
      },
      onFinish: (skipped) => frame.announce(skipped > 0 ? texts.skipped : texts.finished),
    })
    return guide
  }

  // Whoever goes elsewhere by themselves has left the tour. Its own way to a page is no real click.
  document.addEventListener(
    'click',
    ({ isTrusted, target }) => {
      // This runs in the capture phase: the tour ends before the clicked control does its own
      // work, and a handler further down can't hide the click by stopping it.
      if (!guide?.active || !isTrusted || !(target instanceof Element)) return
      if (target.closest('#mainNav, #studioBar, #workspaceSections')) guide.exit()
    },
    true,
  )
  // Whoever connects this computer goes on with the tour: that was a step of it.
  status.arrive((_, { creatorLeft }) => creatorLeft && place.forget())

  return {
    start(id) {
      const tour = creatorTours.find((known) => known.id === id)
      // The wizard comes before the tour, even when a tour with this id exists. An id that leads
      // to neither does nothing.
      if (missionGuideSetupTarget(id, options.setup.complete) === 'wizard') {
        // The guide that asked for it gives the focus back first.
        setTimeout(() => navigation.openSidebarRoute('guided-setup'))
      } else if (tour) {
        // One place is kept for all tours together. Whoever paused `ready` at index 2 and starts
        // `poll` begins that at 0, and its progress then replaces the place in `ready`.
        getGuide().start(tour, place.of(tour))
      }
    },
  }
}
