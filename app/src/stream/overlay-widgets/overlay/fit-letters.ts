const MOST_PASSES = 4
const SMALLEST = 0.2

/**
 * Gives the place its letters. They shrink, and the whole content with them, until the panel is no higher than the box
 * that a creator has shaped, or else than `highest`.
 */
export function fitLetters(place: HTMLElement, panel: HTMLElement, usual: number, highest: number): void {
  let share = 1
  const write = () => {
    place.style.fontSize = `${usual * share}px`
  }
  write()
  for (let pass = 0; pass < MOST_PASSES && share > SMALLEST; pass += 1) {
    const room = place.classList.contains('customArea') ? place.clientHeight : highest
    const needed = panel.offsetHeight
    if (room <= 0 || needed <= room + 1) return
    share = Math.max(SMALLEST, (share * room) / needed)
    write()
  }
}
