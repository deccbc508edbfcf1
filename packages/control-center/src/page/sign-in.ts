/*
 * Signs a visitor in, by a button for a known creator or by a typed name, and on the approval page
 * sends the chosen answer for the request named in the address. Both ways go through ask, and a
 * failure is told beside what was pressed.
 */
import { ask, element, sentenceOf, tell } from './asks.ts'

// The sign-in page and the approval page: both begin with who you are.

const form = element<HTMLFormElement>('signIn')

for (const button of document.querySelectorAll<HTMLButtonElement>('button[data-creator]')) {
  button.addEventListener('click', () => go(button, button.dataset.creator!))
}
form?.addEventListener('submit', (event) => {
  event.preventDefault()
  void go(form, new FormData(form).get('name') as string)
})

async function go(place: Element, name: string): Promise<void> {
  try {
    await ask('sign-in', { name })
    // Replacing the entry keeps the sign-in page out of the history. Without data-next the same
    // address is loaded again, now signed in.
    location.replace(form.dataset.next || location.href)
  } catch (error) {
    tell(place, sentenceOf(error), 'bad')
  }
}

for (const button of document.querySelectorAll<HTMLButtonElement>('button[data-answer]')) {
  button.addEventListener('click', () => answer(button))
}

async function answer(button: HTMLButtonElement): Promise<void> {
  const buttons = document.querySelectorAll<HTMLButtonElement>('button[data-answer]')
  // All answers are locked while one is under way, and only a failure unlocks them, so an accepted
  // answer stays final on this page.
  for (const each of buttons) each.disabled = true
  try {
    const { message } = await ask<{ message: string }>(button.dataset.answer!, {
      request: new URLSearchParams(location.search).get('request') ?? '',
      path: location.pathname + location.search,
    })
    tell(button, message)
  } catch (error) {
    for (const each of buttons) each.disabled = false
    tell(button, sentenceOf(error), 'bad')
  }
}
