import type { Shell } from '../../../base/window-shell/window/index.ts'
import { chatHeadline } from '../../../chat/chat-readers/chat-headline.ts'

const PANEL = 'localPanel'
const ROUTE = 'live'

/** The places of the Live screen, in reading order. A feature takes the one that bears its name. */
const livePlaces = [
  'counters',
  'chat',
  'tools',
  'earned-giveaways',
  'chat-voice',
  'clips-and-scenes',
  'attention',
  'viewers',
  'questions',
] as const
export type LivePlace = (typeof livePlaces)[number]

/** The screen that stays open while the creator streams. Its cards come from the features that they belong to. */
export interface LiveScreen {
  /** Puts a card into its place. It may show on other pages too, where it stands in the same order. */
  place(place: LivePlace, card: HTMLElement, alsoOn?: readonly string[]): void
}

export function mountLiveScreen({ frame, navigation, status }: Shell): LiveScreen {
  navigation.provide(ROUTE, { panel: PANEL, headline: () => chatHeadline(status.current) })
  return {
    place: (place, card, alsoOn = []) =>
      frame.place(card, { panel: PANEL, routes: [ROUTE, ...alsoOn], order: 10 + livePlaces.indexOf(place) }),
  }
}
