/** Smaller than half, a name is no longer the largest thing on the card. */
const LEAST_SCALE = 0.5
/** Browsers draw letters in whole pixels, so that smaller ones can be a little wider than their share. */
const SPARE = 0.98

/**
 * Makes a long name smaller until it fits. One that is longer still gets a second line, and an ellipsis at its end. A name
 * that is large at first may become smaller than half before it is broken: `leastWhole`.
 */
export function fitName(name: HTMLElement, room: number, leastWhole = LEAST_SCALE): void {
  name.classList.remove('long')
  name.style.removeProperty('--scale')
  if (name.scrollWidth <= room) return
  const scale = (SPARE * room) / name.scrollWidth
  const isWhole = scale >= leastWhole
  name.style.setProperty('--scale', String(isWhole ? scale : LEAST_SCALE))
  name.classList.toggle('long', !isWhole)
}
