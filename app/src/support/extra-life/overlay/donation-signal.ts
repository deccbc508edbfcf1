import { openProjectChannel } from '../../../stream/stream-design/overlay/stream-moments.ts'
import { isPrivatePage } from './private-page.ts'

/** What a page's document tells of a donation whose alert comes on screen. */
const DONATION_EVENT = 'qiv-extra-life-donation'

/** To the project's other page. A preview keeps its samples to itself. */
let channel: BroadcastChannel | undefined

function connect(): void {
  if (channel || isPrivatePage()) return
  channel = openProjectChannel('extra life ')
  channel.onmessage = tellPage
}

function tellPage(): void {
  document.dispatchEvent(new CustomEvent(DONATION_EVENT))
}

export function tellDonation(): void {
  connect()
  channel?.postMessage(null)
  tellPage()
}

/** Hears of donations on either page of the project. Answers how to stop. */
export function onDonation(heard: () => void): () => void {
  connect()
  document.addEventListener(DONATION_EVENT, heard)
  return () => document.removeEventListener(DONATION_EVENT, heard)
}
