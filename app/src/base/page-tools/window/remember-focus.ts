/** Remembers what has the focus now. The answer gives it back, also to a button that was drawn anew under its name. */
export function rememberFocus(): () => void {
  const opener = document.activeElement
  const name = opener?.getAttribute('aria-label')
  return () => {
    const again = name ? document.querySelector(`[aria-label="${CSS.escape(name)}"]`) : null
    const found = opener?.isConnected ? opener : again
    if (found instanceof HTMLElement) found.focus()
  }
}
