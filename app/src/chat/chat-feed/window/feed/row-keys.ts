/**
 * Leads the keyboard through the rows: Enter goes from the list to its newest message, the arrow keys to the others,
 * Enter again to what can be done with one, Escape back, so that the chat goes on. So many tab stops would cut
 * everything behind the list off.
 */
export function walkRowsByKey(list: HTMLElement): void {
  list.setAttribute('aria-description', 'Enter leads to the newest message, the arrow keys to the others, Escape back.')

  function focusRow(row: Element | null | undefined): void {
    if (!(row instanceof HTMLElement)) return
    row.tabIndex = -1
    row.focus()
  }

  list.addEventListener('keydown', (event) => {
    const { target, key } = event
    const row = target as HTMLElement
    const isRow = row.parentElement === list
    if (key === 'Escape' && target !== list) list.focus({ preventScroll: true })
    if (target !== list && !isRow) return
    const older = list.dataset.newest === 'bottom' ? 'ArrowUp' : 'ArrowDown'
    if (key === 'Enter' && isRow) row.querySelector<HTMLElement>('.optionsToggle')?.click()
    else if (key === 'Enter') focusRow(list.firstElementChild)
    else if (isRow && key === older) focusRow(row.nextElementSibling)
    else if (isRow && /^Arrow(?:Up|Down)$/.test(key)) focusRow(row.previousElementSibling)
    else return
    event.preventDefault()
  })
}
