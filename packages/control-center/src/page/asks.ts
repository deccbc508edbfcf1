export type Fields = Record<string, unknown>

/** Asks this page's own server for something. A refusal becomes an error with the server's sentence. */
export async function ask<Answer = Fields>(action: string, fields: Fields = {}): Promise<Answer> {
  const response = await fetch(`/page/${action}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(fields),
  })
  const answer = (await response.json()) as Answer & { error?: string }
  if (!response.ok) throw new Error(answer.error ?? 'That did not work. Try again.')
  return answer
}

export function element<Kind extends HTMLElement = HTMLElement>(id: string): Kind {
  return document.getElementById(id) as Kind
}

export const sentenceOf = (error: unknown): string =>
  error instanceof Error ? error.message : 'That did not work. Try again.'

/** Says how something went in the status line of the form or the panel around `place`. */
export function tell(place: Element, sentence: string, tone: '' | 'bad' = ''): void {
  const around = place.closest('form:has(.status), .panel')
  const line = around?.querySelector<HTMLElement>('.status')
  if (!line) return
  line.textContent = sentence
  line.dataset.tone = tone
}
