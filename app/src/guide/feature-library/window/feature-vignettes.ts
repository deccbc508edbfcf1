/*
 * Draws small pictures of features at work, looked up by feature id. The table holds functions
 * instead of elements, so `createVignette` builds its pieces only for the id asked for, and then
 * wraps them in a container that screen readers skip. The helpers make chat lines, switch rows and
 * button shapes from plain elements, which take no focus.
 */
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import { createPackSample } from '../../../stream/design-packs/window/index.ts'

function createLine(name: string, words: string, platform?: PlatformId): HTMLElement {
  // Only a line with a platform carries a badge; the one by Robin under `sharing` has none.
  const badge =
    platform && element('span', { class: 'badge', 'data-platform': platform, text: platformNames[platform] })
  return element('p', {}, badge, ' ', element('b', { text: name }), ` ${words}`)
}

const createRow = (label: string, on: boolean) =>
  element('p', { class: 'vignetteSwitch', 'data-on': String(on) }, label, element('i'))
/**
 * A span, so that it can't be pressed. `data-next` is the text "true" for Live and "false" for the
 * others.
 */
const createPress = (label: string, next = false) =>
  element('span', { class: 'vignetteButton', 'data-next': String(next), text: label })
const createStream = () => element('img', { src: 'assets/first-page-landscape.webp', alt: '', decoding: 'async' })

/** What a feature's page looks like at work, for those that put nothing on stream themselves. */
const vignettes: Readonly<Record<string, () => HTMLElement[]>> = {
  'countdown-designs': () => [createPackSample()],
  studio: () => [createStream()],
  'chat-automation': () => [
    createLine('Ada', '!schedule', 'twitch'),
    createLine('Your Tavrin', 'Every Friday at eight.', 'twitch'),
    createLine('Kim', 'See you then!', 'kick'),
  ],
  'studio-controls': () => [
    element('div', { class: 'actions' }, createPress('Live', true), createPress('Be Right Back')),
    element('div', { class: 'actions' }, createPress('Ending'), createPress('Save a clip')),
  ],
  sharing: () => [createLine('Robin', 'We are live! Friday night with all of you.'), createStream()],
  'tavrin-automation': () => [
    createRow('Welcome raiders', true),
    createRow('Thank for gifts', true),
    createRow('Answer questions', false),
  ],
}

/** Nothing for a feature that has none. It is a picture: what looks like a button is none. */
export function createVignette(id: string): HTMLElement | undefined {
  // An id that the table lacks skips the call and gives undefined, which the `&&` below hands on
  // to the caller.
  const pieces = vignettes[id]?.()
  return pieces && element('div', { class: 'featureVignette', 'data-of': id, 'aria-hidden': 'true' }, ...pieces)
}
