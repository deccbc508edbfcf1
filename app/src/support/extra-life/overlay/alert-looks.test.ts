/*
 * Checks how an alert's card looks while a donation clip or a header is laid over it, and that its
 * markup is the same string again once the returned end function has run. The tests build a bare
 * card and compare its innerHTML before and after. For the clip they also set the video's position
 * and length by hand, so time moves only when a test writes currentTime and dispatches timeupdate.
 */
import { expect, test, vi } from 'vitest'
import { presentExtraLifePopup } from './alert-header.ts'
import { presentExtraLifeAnimation } from './donation-animation.ts'

/**
 * The platform line starts with an inline display of its own. An ending that merely cleared the
 * style would lose "flex" and fail the comparison.
 */
function createCard(): HTMLElement {
  const card = document.createElement('section')
  card.innerHTML = '<p id="platform" style="display: flex;"></p><h1 id="title"></h1><p id="message"></p>'
  document.body.append(card)
  return card
}

/** A video at this moment of its time. */
function createVideo(currentTime: number, duration: number): HTMLVideoElement {
  const video = document.createElement('video')
  // A media element's duration has only a getter, so that is spied on, while currentTime becomes a
  // plain writable value that needs no loaded media.
  vi.spyOn(video, 'duration', 'get').mockImplementation(() => duration)
  Object.defineProperty(video, 'currentTime', { value: currentTime, writable: true })
  return video
}

test('the donor stands in the clip’s artwork while it is whole, and the card is itself again afterwards', () => {
  const card = createCard()
  const before = card.innerHTML
  const video = createVideo(0.2, 5.022)
  // The title has 10 + 300 = 310 characters, beyond the 240 that a line keeps, and its tags must
  // come out as plain text.
  const title = `<b>Ada</b>${'a'.repeat(300)}`
  const end = presentExtraLifeAnimation(card, video, { id: 'donation-5', title, message: 'Thank you' })!
  const donor = card.querySelector<HTMLElement>('.donor')!
  // The artwork is whole from 0.75 s, inclusive, until 5.022 − 0.65 = 4.372 s, exclusive, hence
  // shown at 4.371 and hidden at 4.372.
  const seen = [0.2, 0.75, 4.371, 4.372].map((time) => {
    video.currentTime = time
    video.dispatchEvent(new Event('timeupdate'))
    return !donor.hidden
  })
  expect(seen).toEqual([false, true, true, false])
  expect(donor.textContent).toBe(title.slice(0, 240))
  expect(card.querySelector<HTMLElement>('#platform')!.style.display).toBe('none')
  end()
  expect(card.innerHTML).toBe(before)
})

// For 10 letters 260 / 10 = 26 is capped at 4; for 130 letters 260 / 130 = 2 stands as it is.
test.each([
  [10, '4'],
  [130, '2'],
])('a donor’s line of %i letters is %s % of the artwork high', (letters, share) => {
  const card = createCard()
  presentExtraLifeAnimation(card, createVideo(1, 5), { id: 'donation-5', title: 'a'.repeat(letters), message: '' })
  expect(card.querySelector<HTMLElement>('.donor')!.style.getPropertyValue('--share')).toBe(share)
})

test('other clips leave the card alone', () => {
  const card = createCard()
  const before = card.innerHTML
  for (const id of ['break-1', 'banner-dark', 'party']) {
    expect(presentExtraLifeAnimation(card, createVideo(1, 5), { id, title: '', message: '' })).toBeUndefined()
  }
  expect(card.innerHTML).toBe(before)
})

test.each([
  [{ eventType: 'gift', platform: 'TikTok' }, 'Platform gift'],
  [{ eventType: 'donation', platform: 'Extra Life', charityModuleRevision: '1' }, 'Extra Life donation'],
  [{ eventType: 'donation', platform: 'Charity', charityModuleRevision: '1' }, 'Charity donation'],
  [{ eventType: 'donation', platform: 'Extra Life', extraLifeMediaId: 'donation-5' }, undefined],
  [{ eventType: 'Super Chat' }, undefined],
])('the header of %o says %s', (event, label) => {
  const card = createCard()
  const before = card.innerHTML
  expect(presentExtraLifePopup(card, event, false)).toBeUndefined()
  const end = presentExtraLifePopup(card, event, true)
  expect(card.querySelector('.qivExtraLifePopupBrand')?.textContent).toBe(label)
  // The last two cases get no end function, and for them the card must have stayed untouched all
  // along.
  end?.()
  expect([card.innerHTML, card.dataset.extraLifePopup]).toEqual([before, undefined])
})
