/*
 * Offers to add one sound for every alert while the saved rules have none. The book holds the
 * configuration: each change in it redraws the offer, and a press adds a file and then points the
 * general rule at it.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { createButton, createStatusLine, element, onceAtATime, show } from '../../../base/page-tools/window/index.ts'
import { quickStart } from '../alert-draft.ts'
import { generalAlertId, type LocalAlertConfig } from '../local-alert-config.ts'
import type { AlertBook } from './alert-book.ts'

/**
 * The rule for all platforms and all events, so that one sound covers each alert without its own.
 */
const everyAlert = { ruleId: generalAlertId('all'), platform: 'all', eventType: 'all', detail: '' }

/**
 * No rules at all count as silent. A single gift range with a sound is enough to count as not
 * silent, even if its rule has none.
 */
function isSilent({ rules }: LocalAlertConfig): boolean {
  return !rules.some(
    ({ soundAssetId, videoSoundEnabled, giftRanges }) =>
      soundAssetId || videoSoundEnabled || giftRanges?.some((range) => range.soundAssetId),
  )
}

/** A new setup plays no sounds: says so, and lets one press give them all the same. */
export function createSoundOffer(book: AlertBook): HTMLElement {
  const add = createButton('Add a sound', 'secondary', () => onceAtATime(add, addSound))
  const offer = element(
    'div',
    { class: 'actions' },
    element('p', { text: 'Your alerts play without a sound until you add one.' }),
    add,
  )
  // Stands outside `offer`, so the success message stays readable when the offer hides.
  const line = createStatusLine()

  async function addSound(): Promise<void> {
    line.say('')
    try {
      const sound = await book.addFile('sound')
      // Without a file there is nothing to save, and the line stays empty.
      if (!sound) return
      await book.edit(quickStart(everyAlert), { soundAssetId: sound.id })
      line.say(`“${sound.name}” now plays for every alert without its own.`, 'good')
    } catch (error) {
      line.say(friendlyBridgeError(error, 'Could not add this sound. Your saved alerts are unchanged.'), 'bad')
    }
  }

  function draw(): void {
    show(offer, book.connected && book.config !== undefined && isSilent(book.config))
  }
  book.changed.add(draw)
  draw()
  return element('div', { class: 'alertSoundOffer' }, offer, line.root)
}
