const MOST_PASSES = 4
const SMALLEST = 0.2

/**
 * Gives the place its letters. In a box that a creator has shaped they shrink, and the whole content with them, until the
 * panel is no higher than the box.
 */
export function fitLetters(place: HTMLElement, panel: HTMLElement, usual: number): void {
  let share = 1
  const write = () => {
    place.style.fontSize = `${usual * share}px`
  }
  write()
  if (!place.classList.contains('customArea')) return
  for (let pass = 0; pass < MOST_PASSES && share > SMALLEST; pass += 1) {
    const room = place.clientHeight
    const needed = panel.offsetHeight
    if (room <= 0 || needed <= room + 1) return
    share = Math.max(SMALLEST, (share * room) / needed)
    write()
  }
}
