/*
 * Turns an unchecked request into a clipboard copy or an opened page, and answers with what the
 * creator should know or do next. The request's shape is checked first, then the report's owner,
 * its supporter list and the message. A check that fails throws before the host has copied or
 * opened anything.
 */
import { record } from '../../../base/core/normalize.ts'
import { type ThanksDestination, type ThanksShareRequest, thanksDestinations } from '../bridge.ts'
import type { StreamRecap } from '../stream-recap.ts'
import {
  estimatedXLength,
  LONGEST_THANKS,
  LONGEST_X_POST,
  supporterList,
  thanksDestinationUrl,
} from '../stream-thanks.ts'

export interface SharingHost {
  /**
   * Asked twice per request, so it has to answer with the creator selected at that moment.
   */
  creator(): string
  find(recapId: string): Promise<StreamRecap | undefined>
  copy(text: string): Promise<void>
  /** Fails when the browser could not open. */
  open(address: string): Promise<void>
}

const actions: readonly ThanksShareRequest['action'][] = ['copy-message', 'copy-list', 'open']

/**
 * `text` is left unchecked despite the narrowed type: copying the list needs none, and the other
 * actions test it later.
 */
const isAsked = (request: Record<string, unknown>): request is Record<string, unknown> & ThanksShareRequest =>
  typeof request.recapId === 'string' &&
  thanksDestinations.includes(request.destination as ThanksDestination) &&
  actions.includes(request.action as ThanksShareRequest['action'])

/** Takes a thank-you to the clipboard or the browser. The creator alone publishes it. */
export function createSupporterSharing(host: SharingHost): (request: unknown) => Promise<{ detail: string }> {
  async function open(destination: ThanksDestination, text: string): Promise<string> {
    const address = thanksDestinationUrl(destination, text)
    if (!address) throw new Error('Choose X, Facebook or Club to open a destination.')
    if (destination === 'x') {
      if (estimatedXLength(text) > LONGEST_X_POST) {
        throw new Error(
          'Shorten the X draft to 280 estimated characters before opening it. Your full supporter list remains available.',
        )
      }
      // The X draft travels in the address and is not copied, so this failure tells the creator to
      // copy it.
      await host.open(address).catch((cause: unknown) => {
        throw new Error('Your browser could not open. Copy the message and open X yourself.', { cause })
      })
      return 'X draft opened. Review and publish it there.'
    }
    // Copying comes first so that the draft survives a browser failure. If the copy itself fails,
    // no page is opened.
    await host.copy(text)
    await host.open(address).catch((cause: unknown) => {
      const words = 'The draft was copied, but your browser could not open. Open the destination yourself and paste it.'
      throw new Error(words, { cause })
    })
    return 'Draft copied and destination opened. Paste it into your chosen post, review and publish there.'
  }

  return async (value) => {
    // Kept from before the lookup, because the selection may change while it is awaited.
    const creator = host.creator()
    const request = record(value)
    if (!creator || !isAsked(request)) throw new Error('Choose a saved stream and sharing destination.')
    const { recapId, destination, action, text } = request
    const recap = await host.find(recapId)
    // A report that wasn't found yields `undefined`, which never equals the non-empty creator, so
    // it is refused here too.
    if (host.creator() !== creator || recap?.creatorId !== creator) {
      throw new Error('This stream is no longer available for the selected creator. Reopen its recap.')
    }
    const list = supporterList(recap)
    if (!list) throw new Error('No supporter entries were retained for this stream.')
    // Has to stay ahead of the message check, as this request may come without text.
    if (action === 'copy-list') {
      await host.copy(list)
      return { detail: 'Recorded supporter list copied. Nothing was posted.' }
    }
    // Trimming only detects blank text such as a space and a newline; the length counts the
    // untrimmed message, which is also what gets shared.
    if (typeof text !== 'string' || !text.trim() || text.length > LONGEST_THANKS) {
      throw new Error('Enter a message of up to 10,000 characters.')
    }
    if (action === 'open') return { detail: await open(destination, text) }
    // Only `copy-message` gets here, so X's shorter limit isn't applied, whatever the destination.
    await host.copy(text)
    return { detail: 'Thank-you draft copied. Review it before publishing.' }
  }
}
