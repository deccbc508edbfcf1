/**
 * Whoever clicks a button twice means the button. The first click may have opened another page in its place, or keeps it
 * waiting: to the browser, the second one then selects the words that are there, often those of the whole page.
 */
export function selectNoTextByPressing(): void {
  let pressing = false
  document.addEventListener('mousedown', (event) => {
    if (event.detail > 1) {
      if (pressing) event.preventDefault()
      return
    }
    const pressed = (event.target as Element).closest('input, textarea, button, a, summary, label')
    pressing = pressed?.matches('button, a, summary, label') ?? false
  })
}
